/*
 * Holds the limits, choices and wording of stories, notes and lives, with functions that judge a
 * draft, clean its stickers and label what shows. Each error function returns the first problem it
 * meets, or an empty string. `storyError` looks at the whole story and then hands over to
 * `storyStickerError`. Cleaning is separate and reports nothing: it cuts, clamps or drops. A poll
 * lives in its sticker's text as lines, question first, which `storyPollText` writes and
 * `storyPollOptions` reads, so truncation must keep the line breaks.
 */
import { DAY, MINUTE } from '../base/calendar';
import { clamp } from '../base/numbers';
import { cut, letters } from '../base/strings';
import type { SocialPost, StoryOverlay } from './posts';

/** The order matters: callers pick a colour by its index. */
export const STORY_COLORS = ['#111111', '#ffffff', '#ffc800', '#e5484d', '#4f5bd5', '#2f855a'] as const;

/**
 * `css` is a whole `font` shorthand, so it sets style, weight, size and family together. `as
 * const` keeps the ids literal for `StoryFont`.
 */
export const STORY_FONTS = [
  { id: 'moderna', label: 'Moderna', css: "600 1em 'Inter', system-ui, sans-serif" },
  { id: 'classica', label: 'Clássica', css: "italic 500 1em Georgia, 'Times New Roman', serif" },
  { id: 'maquina', label: 'Máquina', css: "500 1em 'JetBrains Mono', ui-monospace, monospace" },
  { id: 'neon', label: 'Neon', css: "700 1em 'Space Grotesk', system-ui, sans-serif" },
] as const;

export type StoryFont = (typeof STORY_FONTS)[number]['id'];

/** For a story without a photo or video. */
export const STORY_BACKGROUNDS = [
  'linear-gradient(160deg,#1d1b3a,#4f5bd5)',
  'linear-gradient(160deg,#ff7a59,#ce1750)',
  'linear-gradient(160deg,#0d7a6c,#0b3d38)',
  'linear-gradient(160deg,#ffc800,#ff7a00)',
  '#111111',
] as const;

/** A background as one colour: the last of a gradient. */
export const bgColor = (value: string): string => value.match(/#[\da-f]{3,8}/gi)?.at(-1) ?? '#111111';

export const STORY_SLIDER_EMOJIS = ['😍', '🔥', '😂', '😮', '👍', '💯', '🥰', '😎'] as const;
/**
 * The order decides which doubled sticker is reported first. Each type but the poll needs a word
 * in `STICKER_KINDS`.
 */
export const STORY_UNIQUE_STICKERS = ['poll', 'question', 'countdown', 'slider'] as const;
export const STORY_OVERLAYS_MAX = 30;
export const STORY_ANSWER_MAX = 200;
/** Dormant: nothing limits a story's video. */
export const STORY_MAX_VIDEO_S = 60;
/** The width of a GIF sticker at scale 1, as a fraction of the story's width. */
export const STORY_GIF_WIDTH = 0.42;
export const STICKER_TEXT_MAX = 80;

interface StoryDraft {
  body: string;
  media?: unknown;
  /**
   * `drawing`, like `media`, is only tested for being there, so its shape does not matter here.
   */
  story?: { overlays?: StoryOverlay[]; bg?: string; drawing?: unknown };
}

export function storyError({ body, media, story = {} }: StoryDraft, now = Date.now()): string {
  const { overlays = [], bg, drawing } = story;
  if (!(media || bg || body.trim() || overlays.length || drawing)) return 'o story precisa de foto, vídeo ou texto';
  if (overlays.length > STORY_OVERLAYS_MAX) return `até ${STORY_OVERLAYS_MAX} itens no story`;
  return storyStickerError(overlays, now);
}

const STICKER_KINDS = { question: 'pergunta', countdown: 'contagem', slider: 'controle deslizante' };

export function storyStickerError(overlays: Pick<StoryOverlay, 'type' | 'text' | 'at'>[], now = Date.now()): string {
  const ofType = (wanted: StoryOverlay['type']) => overlays.filter(({ type }) => type === wanted);
  const doubled = STORY_UNIQUE_STICKERS.find((type) => ofType(type).length > 1);
  if (doubled === 'poll') return 'uma enquete por story';
  if (doubled) return `uma figurinha de ${STICKER_KINDS[doubled]} por story`;
  if (ofType('question').some(({ text }) => !text.trim())) return 'escreva a pergunta da caixa de perguntas';
  // Duplicates were refused above, so the first countdown is the only one.
  const [countdown] = ofType('countdown');
  if (!countdown) return '';
  const { text, at } = countdown;
  if (!text.trim()) return 'dê um título para a contagem regressiva';
  // `!(at > now)` also refuses NaN, which `at <= now` would let through.
  if (typeof at !== 'number' || !(at > now)) return 'a contagem regressiva precisa terminar no futuro';
  return at > now + 365 * DAY ? 'a contagem regressiva vai até 1 ano à frente' : '';
}

const isUploaded = (media: unknown) => typeof media === 'string' && media.startsWith('mxc://') && media.length <= 255;

/** Truncates a sticker's text. A poll gives up the end of its question, never an answer. */
function stickerText({ type, text }: StoryOverlay): string {
  if (type !== 'poll') return cut(text, type === 'text' ? 200 : STICKER_TEXT_MAX);
  const [question = '', ...rest] = text.split('\n');
  // Each answer carries its line break, so that the length below counts the breaks too. 'Primeira'
  // and 'Não' take 9 + 4 = 13, which leaves 67 of 80 for the question.
  const answers = rest.map((answer) => `\n${answer}`).join('');
  // `Math.max` keeps the question's share from going negative, and the outer cut holds the limit
  // when the answers alone exceed it.
  return cut(cut(question, Math.max(0, STICKER_TEXT_MAX - answers.length)) + answers, STICKER_TEXT_MAX);
}

function cleanOverlay(overlay: StoryOverlay): StoryOverlay {
  // Taken out of `rest` so that only a GIF gets them back below.
  const { media, w, h, ...rest } = overlay;
  const { type, x, y, rot, scale, at, emoji } = rest;
  // A countdown without a finite time gets 0, which reads as over. The slider's emojis are split
  // by code point, since slicing the string itself could halve one.
  return {
    ...rest,
    x: clamp(x, 0, 1),
    y: clamp(y, 0, 1),
    rot: clamp(rot, -180, 180),
    scale: clamp(scale, 0.5, 3),
    text: stickerText(overlay),
    ...(type === 'countdown' && { at: Number.isFinite(at) ? at : 0 }),
    ...(type === 'slider' && { emoji: [...(emoji || STORY_SLIDER_EMOJIS[0])].slice(0, 2).join('') }),
    ...(type === 'gif' && { media, w: Math.round(clamp(w, 1, 4096)), h: Math.round(clamp(h, 1, 4096)) }),
  };
}

/**
 * The cut comes before the filter, so a dropped GIF still uses up one of the 30 places.
 */
export const cleanOverlays = (overlays: StoryOverlay[]): StoryOverlay[] =>
  overlays
    .slice(0, STORY_OVERLAYS_MAX)
    .filter(({ type, media }) => type !== 'gif' || isUploaded(media))
    .map(cleanOverlay);

export function countdownLabel(at: number, now = Date.now()): string {
  if (at <= now) return 'acabou';
  const left = Math.floor((at - now) / MINUTE);
  // 1565 minutes give 1 day, then 125 left over for 2 hours, then 5 minutes; the label reads '1 d
  // 2 h'.
  const [days, hours, minutes] = [Math.floor(left / 1440), Math.floor((left % 1440) / 60), left % 60];
  if (days) return hours ? `${days} d ${hours} h` : `${days} d`;
  if (hours) return minutes ? `${hours} h ${minutes} min` : `${hours} h`;
  // Under a minute `minutes` is 0, but the countdown is not over yet.
  return `${Math.max(1, minutes)} min`;
}

export function storyAnswerError(text: string): string {
  if (!text.trim()) return 'escreva a resposta';
  // Counted without the surrounding spaces.
  return letters(text.trim()) > STORY_ANSWER_MAX ? `resposta: até ${STORY_ANSWER_MAX} letras` : '';
}

/**
 * Square when a side is missing or 0, which also avoids dividing by zero.
 */
export const storyGifRatio = ({ w, h }: Pick<StoryOverlay, 'w' | 'h'>): number => (w && h ? w / h : 1);

/**
 * The defaults stand in for `undefined` only; an empty answer would stay empty.
 */
export const storyPollText = (question: string, first = 'Sim', second = 'Não'): string =>
  [question, first, second].join('\n');

type WithOverlays = { overlays: StoryOverlay[] } | undefined;

export function storyPollOptions(story: WithOverlays): [string, string] | null {
  const poll = story?.overlays.find(({ type }) => type === 'poll');
  if (!poll) return null;
  const [, first, second] = poll.text.split('\n');
  // Blank or missing lines get the same words as in `storyPollText`, so a poll has two answers
  // even if its text was cut short.
  return [first?.trim() || 'Sim', second?.trim() || 'Não'];
}

/** Dormant: a sticker with a mention is only a label. */
export const storyMentions = (story: WithOverlays): string[] => [
  ...new Set(story?.overlays.flatMap(({ type, user }) => (type === 'mention' && user ? [user] : []))),
];

export const NOTE_MAX = 60;

export const NOTE_ACTIVITIES = [
  { id: 'jogando', emoji: '🎮', label: 'Jogando' },
  { id: 'ouvindo', emoji: '🎧', label: 'Ouvindo' },
  { id: 'estudando', emoji: '📚', label: 'Estudando' },
  { id: 'comendo', emoji: '🍕', label: 'Comendo' },
  { id: 'ausente', emoji: '💤', label: 'Ausente' },
  { id: 'comemorando', emoji: '🎉', label: 'Comemorando' },
] as const;

export const NOTE_EXPIRY = [
  { hours: 1, label: '1 hora' },
  { hours: 4, label: '4 horas' },
  { hours: 8, label: '8 horas' },
  { hours: 24, label: '24 horas' },
] as const;

export const noteEmoji = (id?: string): string => NOTE_ACTIVITIES.find((activity) => activity.id === id)?.emoji ?? '';

/**
 * An activity is enough without text.
 */
export function noteError(text: string, activity?: string | null): string {
  if (!text.trim() && !activity) return 'escreva o status ou escolha uma atividade';
  return letters(text.trim()) > NOTE_MAX ? `status: até ${NOTE_MAX} letras` : '';
}

/**
 * The trim removes the space left over when there is no emoji or no body.
 */
export const noteText = ({ body, note }: Pick<SocialPost, 'body' | 'note'>): string =>
  `${noteEmoji(note?.activity)} ${body}${note?.music ? ` ♫ ${note.music}` : ''}`.trim();

export const LIVE_TITLE_MAX = 120;
export const LIVE_GUESTS_MAX = 3;

/** Dormant: a live begins with the camera. */
export const LIVE_SOURCES = [
  { id: 'camera', label: 'Câmera' },
  { id: 'screen', label: 'Tela' },
  { id: 'game', label: 'Janela do jogo' },
  { id: 'external', label: 'Programa externo' },
] as const;

/** A live without `starts` begins at once. */
export function liveError(live: { body: string; guests: unknown[]; starts?: number }, now = Date.now()): string {
  const { body, guests, starts } = live;
  if (!body.trim()) return 'dê um título para a live';
  if (letters(body.trim()) > LIVE_TITLE_MAX) return `título da live: até ${LIVE_TITLE_MAX} letras`;
  if (guests.length > LIVE_GUESTS_MAX) return `até ${LIVE_GUESTS_MAX} convidados na tela`;
  // Compared with `undefined` and not by truthiness, so that 0 is judged as a time and refused.
  // Both limits are included.
  const isInRange = starts === undefined || (starts >= now + 5 * MINUTE && starts <= now + 30 * DAY);
  return isInRange ? '' : 'agende de 5 minutos a 30 dias à frente';
}
