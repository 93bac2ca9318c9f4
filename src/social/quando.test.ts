/*
 * Checks that typed moments survive parsing and writing, and that impossible ones give null.
 */
import { expect, test } from 'vitest';
import { formatQuando, parseQuando, quandoEm } from './quando';

const NOW = new Date(2027, 5, 1, 10, 0, 30).getTime();

// A day without a year stays today even if its hour has passed; 29/2 waits for a leap year.
test.each([
  ['25/12/2027 20:00', '25/12/2027 20:00'],
  [' 5/1  9:05 ', '05/01/2028 09:05'],
  ['1/6 9:05', '01/06/2027 09:05'],
  ['29/2 10:00', '29/02/2028 10:00'],
  ['29/02/2028 10:00', '29/02/2028 10:00'],
])('"%s" is %s', (typed, written) => expect(formatQuando(parseQuando(typed, NOW)!)).toBe(written));

test.each([
  ...['31/04/2027 10:00', '29/02/2027 10:00', '1/13 10:00', '1/1/27 10:00', '1/1/0099 10:00'],
  ...['1/1 10:0', '1/1 24:00', '1/1 10:60', '1/1T10:00', '1/1 10:00:00', ''],
])('"%s" is no moment', (typed) => expect(parseQuando(typed, NOW)).toBeNull());

test('a shortcut ends on a whole minute', () => {
  // 11:00:30 rounds up to 11:01, but exactly 11:00 stays.
  expect([NOW, NOW - 30_000].map((now) => formatQuando(quandoEm(3_600_000, now)))).toEqual([
    '01/06/2027 11:01',
    '01/06/2027 11:00',
  ]);
});
