/*
 * Checks that `timeLeft` rounds down, shows at least one minute and names no more than two units.
 */
import { expect, it } from 'vitest';
import { DAY, HOUR, MINUTE, timeLeft } from './calendar';

it.each([
  [MINUTE / 2, '1 min'],
  [HOUR - 1, '59 min'],
  [90 * MINUTE, '1 h 30 min'],
  [2 * HOUR, '2 h'],
  [2 * DAY - 1, '1 dia 23 h'],
  [31 * DAY, '1 mês'],
  [364 * DAY, '11 meses'],
  [800 * DAY, '2 anos'],
])('%d ms are %s', (ms, expected) => {
  expect(timeLeft(ms)).toBe(expected);
});
