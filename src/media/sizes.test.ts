/*
 * Checks the reserved picture sizes and the written sizes and lengths, mostly at their limits.
 */
import { expect, it } from 'vitest';
import { clock, fmtDur, fmtSize, thumbSize } from './sizes';

it.each([
  [{ w: 1000, h: 500 }, [230, 115]],
  [{ w: 100, h: 1000 }, [100, 300]],
  [{ w: 1000, h: 10 }, [230, 60]],
  [{ w: 8, h: 8 }, [60, 60]],
  [{}, [230, 161]],
  [{ w: -4, h: Number.NaN }, [230, 161]],
])('keeps a place for a picture of %o', (media, [width, height]) => {
  // 1000 × 500 is narrowed to 230, so the height is 230 × 500 / 1000 = 115. Missing, negative or
  // NaN sides give the default place, 230 × 161.
  expect(thumbSize(media)).toEqual({ width, height });
});

it('writes sizes and lengths', () => {
  expect([undefined, 0, 1023, 1536, 1.5 * 1024 * 1024].map(fmtSize)).toEqual(['', '0 B', '1023 B', '2 KB', '1,5 MB']);
  // 64,600 ms rounds to 65 seconds, whereas `clock` itself rounds down: 7.9 gives 0:07.
  expect([0, 64_600, 65_000].map(fmtDur)).toEqual(['0:00', '1:05', '1:05']);
  expect([-1, 7.9, 65].map(clock)).toEqual(['0:00', '0:07', '1:05']);
});
