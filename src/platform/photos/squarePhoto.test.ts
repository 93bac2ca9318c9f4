/*
 * Checks that `areaDoRecorte` centres its square on either axis and that zoom 2 halves its side.
 */
import { expect, it } from 'vitest';
import { areaDoRecorte } from './squarePhoto.web';

it('cuts the square in the middle', () => {
  expect(areaDoRecorte(300, 100)).toEqual({ left: 100, top: 0, side: 100 });
  expect(areaDoRecorte(100, 100, 2)).toEqual({ left: 25, top: 25, side: 50 });
});
