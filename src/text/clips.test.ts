/*
 * Checks how a typed clip command is split into length and title, and that the title and time
 * window can be read back from the message content.
 */
import { expect, it } from 'vitest';
import { clipBody, clipContent, clipWindow, parseClip, parseClipMark } from './clips';

// A leading number that can't be a length is refused if it has an `s` or stands alone; otherwise
// it belongs to the title, as in `2 a 0 pro Bahia`. Eighty emoji pass because code points are
// counted, not UTF-16 units.
it.each([
  ['45 Golaço do Zé', { seconds: 45, title: 'Golaço do Zé' }],
  ['45s', { seconds: 45, title: 'lance do jogo' }],
  ['  45 s  virada ', { seconds: 45, title: 'virada' }],
  ['', { seconds: 30, title: 'lance do jogo' }],
  ['2026 começou', { seconds: 30, title: '2026 começou' }],
  ['10segundos', { seconds: 30, title: '10segundos' }],
  ['4', { error: 'clip: de 5 a 120 segundos' }],
  ['121s gol', { error: 'clip: de 5 a 120 segundos' }],
  ['2 a 0 pro Bahia', { seconds: 30, title: '2 a 0 pro Bahia' }],
  ['🎉'.repeat(80), { seconds: 30, title: '🎉'.repeat(80) }],
  ['a'.repeat(81), { error: 'título do clipe: até 80 letras' }],
])('reads the clip command %j', (typed, clip) => {
  expect(parseClip(typed)).toEqual(clip);
});

it('finds the title and the time window again in what it sends', () => {
  const content = clipContent('gol', 30, 100_000);
  expect(clipBody(content.body as string)).toBe('gol');
  // 100,000 ms minus 30 seconds gives 70,000.
  expect(clipWindow(parseClipMark(content)!)).toEqual({ from: 70_000, to: 100_000 });
  expect(parseClipMark(clipContent('gol', 121, 100_000))).toBeNull();
});
