/*
 * Times `applyColor` on a synthetic image against a plain loop over as many bytes. The figures are
 * ratios, so they depend less on the speed of the machine than milliseconds would.
 */
import { applyColor } from '../src/media/colorPass';
import { effectiveParams, NO_ADJUST } from '../src/media/filters';
import type { Figure } from './figure';
import { medians } from './medians';

const [WIDTH, HEIGHT] = [2048, 1536];

function copy(from: Uint8ClampedArray, to: Uint8ClampedArray): void {
  for (let at = 0; at < from.length; at++) to[at] = from[at]!;
}

/** The colour pass over an exported photo, against a plain loop that copies the same bytes. */
export async function photo(): Promise<Figure[]> {
  // A fixed pattern, so that each run works on the same varied bytes: byte 37 becomes 1 + 60 + 2 =
  // 63.
  const original = new Uint8ClampedArray(WIDTH * HEIGHT * 4).map(
    (_, at) => ((at >> 5) + (at % 4) * 60 + (at % 7)) % 256,
  );
  const pixels = original.slice();
  const timed = (work: () => void) => async () => {
    // All three kinds of work share this buffer, so it is reset each time, before the clock
    // starts.
    pixels.set(original);
    const start = performance.now();
    work();
    return performance.now() - start;
  };
  const pass = (filter: string, grain: number) =>
    timed(() =>
      applyColor(pixels, WIDTH, HEIGHT, effectiveParams({ filter, filterAmount: 1, adjust: { ...NO_ADJUST, grain } })),
    );
  const { plain, warm, drama } = await medians(9, {
    plain: timed(() => copy(original, pixels)),
    warm: pass('warm', 0),
    drama: pass('drama', 50),
  });
  return [
    ['the filter "warm", against copying the pixels', warm / plain, 7],
    ['the filter "drama" with grain, against copying the pixels', drama / plain, 28],
  ];
}
