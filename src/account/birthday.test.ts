/*
 * Covers how birth dates are shown to friends, counted down to and read from free typing.
 */
import { expect, it } from 'vitest';
import { birthdayFromDate, birthdayWhen, normalizeBirthInput } from './birthday';

// Day and month are only checked against 1–31 and 1–12, so 31 February passes.
it.each([
  ['2001-02-31', '31 de fevereiro'],
  ['2001-12-05', '5 de dezembro'],
  ['2001-13-05', ''],
  ['2001-12-00', ''],
  ['12-05', ''],
])('shows friends %s as "%s"', (date, shown) => {
  expect(birthdayFromDate(date)).toBe(shown);
});

it('says when a birthday comes', () => {
  expect([-2, 0, 1, 7].map(birthdayWhen)).toEqual(['hoje', 'hoje', 'amanhã', 'em 7 dias']);
});

// Eight digits without separators are read year first, so "07032001" becomes "0703-20-01". A
// two-digit year fits neither form and stays as typed.
it.each([
  [' 7/3/2001 ', '2001-03-07'],
  ['07.03-2001', '2001-03-07'],
  ['20010307', '2001-03-07'],
  ['2001 03 07', '2001-03-07'],
  ['07032001', '0703-20-01'],
  ['7/3/01', '7/3/01'],
])('reads the birth date %s as %s', (typed, date) => {
  expect(normalizeBirthInput(typed)).toBe(date);
});
