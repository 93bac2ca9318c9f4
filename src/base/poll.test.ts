/*
 * Runs two polls against one pretended server under fake timers, and compares the seconds at which
 * each asked it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { poll, retryPolls } from './poll';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('retries what failed soon, then less often, and at once when the server is back', async () => {
  const began = Date.now();
  let isAway = true;
  /** Polls the server, and gives the seconds at which it was asked. */
  const asked = (ms: number, fail: () => unknown) => {
    const at: number[] = [];
    const end = poll(ms, () => {
      at.push((Date.now() - began) / 1000);
      return isAway ? fail() : undefined;
    });
    return { at, end };
  };
  const often = asked(30_000, () => false);
  const seldom = asked(60_000, () => Promise.reject(new Error('502')));
  await vi.advanceTimersByTimeAsync(70_000);
  // The waits double from 2 to 16 seconds; the next, 32, is cut to this poll's own 30.
  expect(often.at).toEqual([0, 2, 6, 14, 30, 60]);
  expect(seldom.at).toEqual([0, 2, 6, 14, 30, 62]);

  isAway = false;
  await vi.advanceTimersByTimeAsync(25_000);
  // The first poll succeeds at 90 after failing, which wakes the other one, due only at 122.
  expect([often.at.slice(6), seldom.at.slice(6)]).toEqual([[90], [90]]);

  isAway = true;
  await vi.advanceTimersByTimeAsync(87_000);
  // Both ask at once, at 182, while `isAway` is still true. That fails, but the count of failures
  // began anew, so they return after 2 seconds.
  retryPolls();
  isAway = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(often.at.slice(7)).toEqual([120, 122, 126, 134, 150, 180, 182, 184]);
  expect(seldom.at.slice(7)).toEqual([150, 152, 156, 164, 180, 182, 184]);

  often.end();
  seldom.end();
  expect(vi.getTimerCount()).toBe(0);
});
