/*
 * Feeds randomly damaged copies of valid contents to the parsers of TV, radio, programmes and
 * clips, and to the functions that word a change. A parser must return either nothing or a record
 * that fits the one read from the intact sample.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { damaged, misfit } from '../community/damaged.testing';
import { clipContent, parseClipMark } from '../text/clips';
import { gradeChangeText, parseGrade } from './programme';
import { parseRadioState, radioChangeText } from './radio';
import { parseTvState, tvChangeText } from './tv';

const tv = {
  provider: 'youtube',
  kind: 'live_channel',
  id: `UC${'y'.repeat(22)}`,
  url: 'https://youtu.be',
  title: 'Jogo',
  channel_name: 'Canal',
  next: { title: 'Final', at: 9 },
};
const radio = { mount: '/r', name: 'Rádio', dj: 'Ana' };
const show = { id: 'a', kind: 'tv', title: 'Jornal', day: 1, start: 60, minutes: 60, host: 'Ana' };

// Each row holds a name, an intact sample, its parser and its change text; clips have no such
// text, so theirs is always null.
it.each<[string, unknown, (content: unknown) => unknown, (before: unknown, after: unknown) => string | null]>([
  ['TV', tv, parseTvState, tvChangeText],
  ['radio', radio, parseRadioState, radioChangeText],
  ['programmes', { programs: [show, show] }, parseGrade, gradeChangeText],
  ['clip', clipContent('gol', 30, 9), parseClipMark, () => null],
])('reads any content as a whole record of the %s or none', async (_, sample, read, changeText) => {
  const whole = read(sample);
  expect(whole).toBeTruthy();
  await fc.assert(
    fc.property(damaged(sample), damaged(sample), (before, after) => {
      const parsed = read(after);
      if (parsed) expect(misfit(parsed, whole)).toBe('');
      // The change text gets the raw contents, even those the parser rejects, and must not print a
      // missing or mistyped field.
      expect(changeText(before, after) ?? '').not.toMatch(/undefined|NaN|\[object/);
    }),
  );
});
