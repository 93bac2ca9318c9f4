/*
 * Pins down the age rules at their edges: which birth dates are accepted, on which day a band
 * changes, and which channels a band and age open. A fixed `today` of 1 March 2026 keeps the
 * results independent of the real date.
 */
import { expect, it } from 'vitest';
import { type AgeBand, ageOn, bandFor, birthDateError, canEnterMinAge, maxChannelAge } from './age';

/**
 * Noon local time, as `ageOn` reads the local day; `Date` counts months from 0.
 */
const on = (year: number, month: number, day: number) => new Date(year, month - 1, day, 12).getTime();
const today = on(2026, 3, 1);

it.each([
  ['  ', 'Informe sua data de nascimento.'],
  ['2001-2-03', 'Data inválida.'],
  ['2001-02-29', 'Data inválida.'],
  ['2001-04-31', 'Data inválida.'],
  ['2001-13-01', 'Data inválida.'],
  ['2001-00-10', 'Data inválida.'],
  ['1899-12-31', 'Confira o ano.'],
  ['2026-03-02', 'A data não pode estar no futuro.'],
  ['2027-01-01', 'A data não pode estar no futuro.'],
  ['2026-03-01', ''],
  [' 2004-02-29 ', ''],
])('the birth date "%s": "%s"', (date, error) => {
  expect(birthDateError(date, today)).toBe(error);
  expect(bandFor(date, today) === null).toBe(error !== '');
});

it('counts a year on the birthday itself, and on 1 March for those born on 29 February', () => {
  expect(bandFor('2013-03-02', today)).toBe('under13');
  expect(bandFor('2013-03-01', today)).toBe('13-17');
  expect(bandFor('2008-03-01', today)).toBe('18+');
  // 2026 has no 29 February. On the 28th the day is still short of 29, giving 2026 - 2008 - 1 =
  // 17; in March the month alone decides, giving 18.
  expect([on(2026, 2, 28), today].map((now) => ageOn('2008-02-29', now))).toEqual([17, 18]);
});

// Up to a minimum of 13 only "under13" is refused. Above it, a missing age in the band "13-17"
// counts as 0.
it.each<[AgeBand, number | undefined, number, boolean]>([
  ['unknown', undefined, 13, true],
  ['under13', 12, 0, false],
  ['unknown', undefined, 14, false],
  ['13-17', 15, 16, false],
  ['13-17', 16, 16, true],
  ['13-17', undefined, 14, false],
  ['18+', undefined, 99, true],
])('band %s, age %s, channel from %i: %s', (band, age, minAge, enters) => {
  expect(canEnterMinAge(band, age, minAge)).toBe(enters);
});

it('tells up to which minimum age an account sees channels', () => {
  expect([{ band: '13-17', age: 16 } as const, { band: '13-17' } as const, null].map(maxChannelAge)).toEqual([
    16, 13, 13,
  ]);
  expect(maxChannelAge({ band: '18+' })).toBeGreaterThan(99);
});
