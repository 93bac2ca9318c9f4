/*
 * Checks in fake time that `advance` halts at each due timer, awaits it, and goes on although
 * another job rejects whenever it runs.
 */
import { expect, it, vi } from 'vitest';
import { pause } from '../src/base/promises';
import { Clock } from './clock';

const HOUR = 3_600_000;

it('runs each timer on the way at its own time, those that timers cause too, past one that fails', async () => {
  const failures = vi.spyOn(console, 'error').mockImplementation(() => {});
  const clock = new Clock();
  const start = clock.now();
  const hours: number[] = [];
  let next = start + HOUR;
  const round = async () => {
    await pause(120);
    hours.push(Math.floor((clock.now() - start) / HOUR));
    next = clock.now() + HOUR;
  };
  clock.timers(() => [{ at: start, run: () => Promise.reject(new Error('sempre')) }]);
  clock.timers(() => [{ at: next, run: round }]);
  clock.start();
  // The rounds fall due after about 1, 2 and 3 hours; a fourth would lie beyond 3.5.
  await clock.advance(3.5 * HOUR);
  await clock.stop();
  expect(hours).toEqual([1, 2, 3]);
  expect((clock.now() - start) / HOUR).toBeCloseTo(3.5);
  expect(failures).toHaveBeenCalled();
});
