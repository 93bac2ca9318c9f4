/*
 * Offers a fixed collection of drawn GIFs: one app searches it page by page, the other serves the
 * pictures. The collection is put together once, when the module loads, from titles, colours and
 * shapes. A search only returns addresses made from the ids; a picture is painted when its address
 * is first requested and then kept in memory.
 */
import { Hono } from 'hono';
import type { GifPage } from '../../../src/api/gifs';
import { fold } from '../../../src/base/strings';
import { type Env, Refusal } from '../request';
import { MOTIONS, paintGif } from './gifPictures';

/**
 * Each motion needs four titles, since `GIFS` reads one for each of its four rounds.
 */
const TITLES: Record<keyof typeof MOTIONS, string[]> = {
  heart: ['Coração batendo', 'Te amo de coração', 'Saudade de você', 'Obrigada, de coração'],
  ball: ['Bola quicando', 'É gol!', 'Pulando de alegria', 'Bora jogar?'],
  sun: ['Bom dia!', 'Sol de verão', 'Sextou!', 'Parabéns pra você'],
  sea: ['Ondas do mar', 'Partiu praia', 'Férias, enfim', 'Calma, respira'],
  rain: ['Dia de chuva', 'Chorando aqui', 'Segunda-feira', 'Chuva de bênçãos'],
  smile: ['Piscadinha', 'Rindo à toa', 'Oi, sumido', 'Combinado!'],
  star: ['Você é uma estrela', 'Boa noite', 'Arrasou!', 'Boa sorte'],
  spiral: ['Hipnotizado', 'Que confusão', 'Pensando…', 'Preciso de café'],
};

/**
 * Seven pairs for eight motions, so a motion changes colours from round to round: the hearts at
 * places 0 and 8 get pairs 0 and 1.
 */
const COLORS = [
  ['7a1136', 'ff8fa3'],
  ['0f5132', 'd9f99d'],
  ['e8590c', 'ffe066'],
  ['bde7ff', '0b5cad'],
  ['2b2d5c', 'c7d2fe'],
  ['4f2d9c', 'ffc800'],
  ['0b3c49', '5eead4'],
] as const;

const SHAPES = [
  { w: 240, h: 240 },
  { w: 320, h: 180 },
  { w: 200, h: 280 },
  { w: 280, h: 210 },
  { w: 180, h: 240 },
];

/** In the order in which they are trending. */
const GIFS = [0, 1, 2, 3]
  .flatMap((round) => Object.entries(TITLES).map(([name, titles]) => ({ name, round, title: titles[round]! })))
  .map(({ name, round, title }, place) => ({
    id: `${name}${round}`,
    title,
    motion: MOTIONS[name as keyof typeof MOTIONS],
    colors: COLORS[place % COLORS.length]!,
    ...SHAPES[place % SHAPES.length]!,
  }));

const PAGE = 12;
const PREVIEW_SCALE = 0.6;
const FILES = '/v1/gifs/media';

/** The search. A GIF's address names a provider's host, as the app demands; its path is answered by `gifFiles`. */
export const gifs = () =>
  new Hono<Env>().get('/v1/gifs', (c) => {
    const { q = '', pos = '' } = c.req.query();
    // An empty position passes and becomes 0, the first page.
    if (!/^\d*$/.test(pos)) throw new Refusal(400, 'página inválida');
    // Words may stand in any order and match inside longer ones. An empty search yields one empty
    // word, which every title contains, so it lists everything.
    const words = fold(q).split(/\s+/);
    const found = GIFS.filter(({ title }) => words.every((word) => fold(title).includes(word)));
    // For all 32 GIFs the next positions are 12 and 24; the third page ends the list, as 36 is
    // past it.
    const end = Number(pos) + PAGE;
    return c.json({
      results: found.slice(Number(pos), end).map(({ id, title, w, h }) => ({
        id,
        title,
        w,
        h,
        url: `https://media.giphy.com${FILES}/${id}/full.gif`,
        preview: new URL(`${FILES}/${id}/preview.gif`, c.req.url).href,
      })),
      next: end < found.length ? String(end) : undefined,
    } satisfies GifPage);
  });

/**
 * Holds at most two pictures for each GIF, since an unknown id is refused before anything is
 * painted.
 */
const painted = new Map<string, Buffer<ArrayBuffer>>();

/** Stands in for the provider's own host, so it needs no sign-in. */
export const gifFiles = () =>
  new Hono().get(`${FILES}/:id/:file{(?:full|preview)\\.gif}`, (c) => {
    const { id, file } = c.req.param();
    const gif = GIFS.find((one) => one.id === id);
    if (!gif) throw new Refusal(404, 'GIF desconhecido');
    const scale = file === 'full.gif' ? 1 : PREVIEW_SCALE;
    const key = `${id} ${file}`;
    if (!painted.has(key)) painted.set(key, paintGif({ ...gif, w: gif.w * scale, h: gif.h * scale }));
    return c.body(painted.get(key)!, 200, { 'content-type': 'image/gif', 'cache-control': 'max-age=86400' });
  });
