/*
 * Checks the colour work from the sum of filter and adjustments, through the tone table and single
 * pixels, to whole JPEG files. The pixel values can be exact even for grain, which starts from a
 * fixed seed.
 */
import { expect, it, vi } from 'vitest';
import { applyColor, toneLut } from './colorPass';
import { type ColorParams, effectiveParams, filterLabel, NO_ADJUST } from './filters';
import { colorizeJpeg, decodeJpeg, encodeJpeg, thumbBytes } from './jpeg';
import { fourCorners } from './photo.testing';

const params = (some: Partial<ColorParams>): ColorParams => ({ ...NO_ADJUST, mono: 0, sepia: 0, ...some });

it('adds a filter at its strength to the own adjustments', () => {
  expect(
    effectiveParams({ filter: 'vintage', filterAmount: 0.5, adjust: { ...NO_ADJUST, warmth: 10, fade: 95 } }),
  ).toEqual(params({ warmth: 22.5, fade: 100, saturation: -7.5, vignette: 15, grain: 12.5 }));
  expect(['mono', 'lomo'].map(filterLabel)).toEqual(['P&B', 'Original']);
});

// With `fade` at 100, level 0 ends at 0.12 × 255, so 31, and 255 at 0.82 × 255, so 209. `exposure`
// multiplies by about 2.3: 110 becomes 253, and 111 hits the top.
it.each([
  [{ fade: 100 }, { 0: 31, 128: 120, 255: 209 }],
  [{ shadows: 100 }, { 0: 64, 64: 96, 128: 128 }],
  [{ contrast: 100 }, { 64: 7, 128: 128, 192: 250 }],
  [{ exposure: 100 }, { 110: 253, 111: 255 }],
])('bends the tones for %j', (some, levels) => expect({ ...toneLut(params(some)) }).toMatchObject(levels));

it.each([
  [{ sepia: 1 }, [155, 121, 90], [160, 126, 93]],
  [{ warmth: 50, tint: -50 }, [137, 139, 109], [142, 144, 114]],
  [{ sharpen: 100 }, [128, 128, 128], [149, 149, 149]],
  [{ vignette: 100 }, [19, 19, 19], [133, 133, 133]],
  [{ grain: 100 }, [135, 135, 135], undefined],
])('colours the first and the middle pixel of a grey picture for %j', (some, first, middle) => {
  // Bytes 16 to 18 are the colours of the middle pixel, the only one with four neighbours to
  // sharpen: 133 + 20 × 0.8 gives 149. The fill also sets alpha to 128, which must stay.
  const pixels = new Uint8ClampedArray(3 * 3 * 4).fill(128).fill(133, 16, 19);
  applyColor(pixels, 3, 3, params(some));
  expect([...pixels.subarray(0, 4)]).toEqual([...first, 128]);
  if (middle) expect([...pixels.subarray(16, 20)]).toEqual([...middle, 128]);
});

it('colours JPEG files, also where there is no Buffer', () => {
  const image = fourCorners(32, 16);
  vi.stubGlobal('Buffer', undefined);
  const bytes = encodeJpeg(image, 0.9);
  // Read while the stub holds but asserted after it is lifted, so that `expect` itself runs with a
  // `Buffer`.
  const lent = globalThis.Buffer;
  vi.unstubAllGlobals();
  expect(lent).toBeUndefined();
  // At strength 0 the very same array comes back, not a new encoding.
  expect(colorizeJpeg(bytes, { filter: 'mono', filterAmount: 0, adjust: NO_ADJUST }, 0.9)).toBe(bytes);
  for (const grey of [
    colorizeJpeg(bytes, { filter: 'mono', filterAmount: 1, adjust: NO_ADJUST }, 0.9),
    thumbBytes(image, 'mono', NO_ADJUST),
  ]) {
    expect(new Set(decodeJpeg(grey).data.subarray(0, 3)).size).toBe(1);
  }
  expect(image).toEqual(fourCorners(32, 16));
});
