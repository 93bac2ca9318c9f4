/*
 * Checks how a conversation's lines are sorted into the gallery's tabs and then laid out in rows
 * under day names. Lines go in oldest first, `galleryOf` turns them round, and `galleryRows`
 * groups one tab's entries by local day. The helpers build lines with just the fields that these
 * steps read.
 */
import { expect, it } from 'vitest';
import type { ChatLine } from '../session/records';
import { galleryOf, galleryRows } from './gallery';

/**
 * A time without a zone is parsed as local, and days are counted locally, so noon keeps each photo
 * on its day wherever the test runs.
 */
const at = (day: string) => new Date(`${day}T12:00`).getTime();
const NOW = at('2026-03-20');
/**
 * Each line needs an id of its own, because the keys of the rows are built from ids.
 */
let ids = 0;
const line = (more: Partial<ChatLine>) => {
  ids += 1;
  return { id: `$${ids}`, ts: NOW, body: '', kind: 'text', ...more } as ChatLine;
};
const file = (mimetype: string, name?: string, more: Partial<ChatLine> = {}) =>
  line({ kind: 'file', media: { url: 'mxc://a/b', duration: 0, mimetype, name }, ...more });
const photo = (day: string) => file('image/png', 'a.png', { kind: 'image', ts: at(day) });

// The file name decides when the type is too general, as for "FILME.MOV", and the body serves as
// the name when there is none. Formatting marks are stripped before links are looked for. Removed
// lines and voice messages land in no tab.
it.each([
  [file('image/gif'), 'fotos'],
  [file('application/octet-stream', 'FILME.MOV'), 'videos'],
  [file('', undefined, { body: 'clipe.webm' }), 'videos'],
  [file('audio/mpeg', 'som.mp3'), 'arquivos'],
  [line({ body: '\x02https://vorla.app\x02' }), 'links'],
  [line({ body: 'nada' }), undefined],
  [file('image/png', 'a.png', { kind: 'image', removed: true }), undefined],
  [file('audio/ogg', 'voz', { kind: 'audio' }), undefined],
])('sorts %o into %s', (shared, tab) => {
  const found = Object.entries(galleryOf([shared])).filter(([, lines]) => lines.length);
  expect(found.map(([name]) => name)).toEqual(tab ? [tab] : []);
});

it('puts photos in rows of three that never span two days', () => {
  // The five photos of 19 March fill rows of 3 and 2. The second row stays short, since the next
  // photo belongs to another day.
  const days = ['2025-12-31', '2026-03-18', '2026-03-18', ...Array(5).fill('2026-03-19')];
  const lines = days.map(photo);
  const rows = galleryRows(galleryOf(lines), 'fotos', NOW);
  expect(rows.map((row) => ('day' in row ? row.day : row.shared.length))).toEqual([
    'Quinta-feira, 19 de março',
    3,
    2,
    'Quarta-feira, 18 de março',
    2,
    'Quarta-feira, 31 de dezembro de 2025',
    1,
  ]);
  const later = galleryRows(galleryOf([...lines, photo('2026-03-20')]), 'fotos', NOW);
  // A newer day adds its name and one row on top. Everything below must stay equal, keys included,
  // so that React keeps the pictures already shown.
  expect(later.slice(2)).toEqual(rows);
});

it('lists every link of a line under one day', () => {
  const links = galleryOf([line({ body: 'https://a.br e [b](https://b.br)' })]);
  const rows = galleryRows(links, 'links', NOW);
  expect(rows.flatMap((row) => ('day' in row ? 'day' : row.shared.map(({ text }) => text)))).toEqual([
    'day',
    'https://a.br',
    'b',
  ]);
  // Both links share one line id, so their keys also carry the index; with the day's key that
  // makes three.
  expect(new Set(rows.map(({ key }) => key)).size).toBe(3);
});
