/*
 * Checks short Portuguese counts, above all where rounding reaches the next unit.
 */
import { expect, it } from 'vitest';
import { shortCount, shortCounted } from './numbers';

// 999,500 must change to "mi", since rounding to thousands would give "1000 mil".
it.each([
  [999, '999'],
  [1000, '1 mil'],
  [1250, '1,3 mil'],
  [9950, '10 mil'],
  [10_500, '11 mil'],
  [999_499, '999 mil'],
  [999_500, '1 mi'],
  [1_050_000, '1,1 mi'],
  [12_345_678, '12,3 mi'],
])('writes %d short', (count, short) => {
  expect(shortCount(count)).toBe(short);
});

it('counts things', () => {
  expect(['1', '2', '1,5 mil', '1 mi'].map((count) => shortCounted(count, 'voto'))).toEqual([
    '1 voto',
    '2 votos',
    '1,5 mil votos',
    '1 mi de votos',
  ]);
});
