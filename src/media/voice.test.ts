/*
 * Checks the conversions between microphone levels and drawn bars, with edge values for each.
 */
import { expect, it } from 'vitest';
import { cardBars, dbToLevel, downsample, liveLevels } from './voice';

it('turns decibels into levels', () => {
  expect([undefined, Number.NEGATIVE_INFINITY, -160, -25, 0, 3].map(dbToLevel)).toEqual([0, 0, 0, 0.5, 1, 1]);
});

it('keeps a short recording as it is and takes the means of a long one', () => {
  expect(downsample([0.1, 0.2], 64)).toEqual([0.1, 0.2]);
  // The buckets are the indexes 0 to 1 and 2 to 4, whose means are 0.5 and 3: uneven lengths lose
  // no value.
  expect(downsample([0, 1, 2, 3, 4], 2)).toEqual([0.5, 3]);
  expect(downsample(Array(200).fill(0.5), 64)).toEqual(Array(64).fill(0.5));
});

it('draws the waveform of a message, however it was written', () => {
  expect(cardBars()).toEqual(Array(16).fill(6));
  // Each value fills 8 of the 16 bars. Relative to the peak 1024, they give 6 + 0 and 6 + 14.
  expect(cardBars([0, 1024])).toEqual([...Array(8).fill(6), ...Array(8).fill(20)]);
  // The peak is at least 1, so a negative value gives a negative height, which is raised to 4.
  expect(cardBars([-5000]).every((height) => height === 4)).toBe(true);
});

it('moves a live wave in from the right', () => {
  expect(liveLevels([0.5, 1])).toEqual([...Array(38).fill(0), 0.5, 1]);
  // Of the values 0 to 40 the last 40 remain, so the first one shown is 1.
  expect(liveLevels([...Array(41).keys()])[0]).toBe(1);
});
