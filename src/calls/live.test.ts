/*
 * Pins the helpers of a live's screen to worked values: capped lists, expiring chat lines, the
 * order of seats, the grid, and labels. Times are passed in as numbers, so no test has to wait.
 */
import { expect, it } from 'vitest';
import { liveScheduled, liveStartsLabel } from '../social/posts';
import { appendChat, displayConstraints, liveCountdown, stageLayout, stageTiles, videoQualityLabel } from './live';
import { addFlutuante, chatVisivel, marcarVistas, proximaExpiracao } from './liveView';

const lines = (count: number, from = 0) => Array.from({ length: count }, (_, place) => ({ id: `${from + place}` }));
const ids = (list: { id: string }[]) => list.map(({ id }) => id).join();

it('keeps each chat line once, and the newest lines and reactions', () => {
  const full = lines(200);
  // A known id returns the very same array; a new one at the limit of 200 pushes out the oldest,
  // leaving 1 to 200.
  expect(appendChat(full, { id: '7' })).toBe(full);
  expect(appendChat(full, { id: '200' })).toEqual(lines(200, 1));
  expect(addFlutuante(lines(30), { id: '30' })).toEqual(lines(30, 1));
});

it('shows five lines, each for twelve seconds from when it first showed', () => {
  const seen = new Map<string, number>();
  marcarVistas(lines(4), seen, 0);
  const stamped = marcarVistas(lines(6), seen, 5000);
  expect([11_999, 12_000, 17_000].map((now) => ids(chatVisivel(stamped, now)))).toEqual(['1,2,3,4,5', '4,5', '']);
  expect([5000, 12_000, 17_000].map((now) => proximaExpiracao(stamped, now))).toEqual([7000, 5000, null]);
  // These are ids 6 to 400. The size would be 401 if the six earlier lines stayed in the map.
  marcarVistas(lines(395, 6), seen, 6000);
  expect(seen.size).toBe(395);
});

it('seats the author, then the user, then who else sends something', () => {
  const people = [...'abcdef'].map((identity) => ({
    identity,
    name: identity,
    local: identity === 'e',
    mic: 'acde'.includes(identity),
  }));
  const seated = (author?: string) => stageTiles(people, author).map(({ identity }) => identity);
  // Without an author the local user `e` leads. As author, `f` gets a seat without sending
  // anything, and `d` falls to the limit of four.
  expect([seated(), seated('f')]).toEqual([[...'eacd'], [...'feac']]);
});

// The digits of a cell are column, row and row span, so "112" is a tile two rows high. Fractions
// round down, negatives count as 0, and NaN finds no entry and falls back to the full stage.
it.each([
  [-1, '1x1 '],
  [2.7, '2x1 111 211'],
  [3, '2x2 112 211 221'],
  [9, '2x2 111 211 121 221'],
  [Number.NaN, '2x2 111 211 121 221'],
])('lays %d tiles out as %s', (count, layout) => {
  const { cols, rows, cells } = stageLayout(count);
  expect(`${cols}x${rows} ${cells.map(({ col, row, rowSpan }) => `${col}${row}${rowSpan}`).join(' ')}`).toBe(layout);
});

it('tells the time of a live, and the quality of its picture', () => {
  const now = new Date(2025, 2, 5, 23, 0).getTime();
  // 90,060 s are 25 h 1 min, and from a day on the minutes are dropped; 0.9 s rounds down to 0,
  // which reads "agora".
  const countdowns = [90_060, 3725, 65, 0.9].map((seconds) => liveCountdown(now + seconds * 1000, now));
  expect(countdowns).toEqual(['1 d 1 h', '1 h 02 min', '1 min 05 s', 'agora']);
  const starts = [0.5, 2, 44.5].map((hours) => liveStartsLabel(now + hours * 3_600_000, now));
  expect(starts).toEqual(['hoje, 23:30', 'amanhã, 01:00', 'sex. 07/03, 19:30']);
  expect([5, 7].map((hours) => liveScheduled({ starts: now - hours * 3_600_000 }, now))).toEqual([true, false]);
  expect([{ width: 1280, height: 720, frameRate: 29.97 }, { width: 1 }].map(videoQualityLabel)).toEqual([
    '720p · 30 fps',
    '',
  ]);
  expect(displayConstraints('game').video).toMatchObject({ displaySurface: 'window', frameRate: { ideal: 60 } });
});
