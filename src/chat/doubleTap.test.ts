/*
 * Feeds a series of taps through `isDoubleTap`, which remembers the last one between calls, so
 * their order matters.
 */
import { expect, it } from 'vitest';
import { isDoubleTap } from './doubleTap';

it('pairs two quick taps on one line, each tap once', () => {
  const taps = [
    ['a', 0],
    ['a', 349],
    ['a', 400],
    ['a', 750],
    ['b', 760],
    ['a', 770],
  ] as const;
  // The tap at 349 completes a pair and clears the memory, so 400 starts afresh. At 750 the gap is
  // exactly 350, which is too long, and the tap on "b" separates the last two on "a".
  expect(taps.map(([line, at]) => isDoubleTap(line, at))).toEqual([false, true, false, false, false, false]);
});
