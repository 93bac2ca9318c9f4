/*
 * Checks the countdown to a channel's deletion, the typed confirmation and the text for the record
 * of people.
 */
import { expect, it } from 'vitest';
import {
  DELETION_WINDOW_MS,
  deletionConfirmMatches,
  deletionCountdown,
  deletionStatusLine,
  peakText,
} from './channelDeletion';

const HOUR = 3_600_000;
const MINUTE = 60_000;

it('counts down the 72 hours of a channel', () => {
  const times = [0, MINUTE - 1, MINUTE, 60 * MINUTE, 125 * MINUTE, DELETION_WINDOW_MS];
  expect(times.map(deletionCountdown)).toEqual([
    'prazo encerrado',
    'menos de 1 min',
    '1 min',
    '1 h 00 min',
    '2 h 05 min',
    '72 h 00 min',
  ]);
  // The deadline comes from the request: 72 h after 0, less the hour gone by, leaves 71 h.
  expect(deletionStatusLine({ pending: true, requested_at: 0 }, HOUR)).toMatch(/Faltam 71 h 00 min\.$/);
  // With neither date the end falls back to the present, so nothing is left.
  expect(deletionStatusLine({ pending: true }, HOUR)).toMatch(/o prazo de 72 h acabou/);
  expect(deletionStatusLine({ pending: false, deadline: 2 * HOUR }, HOUR)).toBe('');
});

// Only a leading "#" goes, after the trim, so "# geral" keeps its space and fails. An empty result
// never confirms.
it.each([
  [' #Geral ', 'geral', true],
  ['# geral', 'geral', false],
  ['#', '#', false],
  ['', '', false],
])('takes %j as the confirmation for %j: %j', (typed, name, matches) => {
  expect(deletionConfirmMatches(typed, name)).toBe(matches);
});

it('names the record of people', () => {
  expect([peakText(0), peakText(1), peakText(2, new Date(2026, 2, 5, 12).getTime())]).toEqual([
    'Ainda sem registro',
    '1 pessoa ao mesmo tempo',
    '2 pessoas ao mesmo tempo em 05/03/2026',
  ]);
});
