import { clamp } from '../base/numbers';
import { type ColorEdit, type ColorParams, effectiveParams, hasColorWork } from './filters';

/** Four bytes a pixel, rows from the top. */
export interface RgbaImage {
  width: number;
  height: number;
  data: Uint8ClampedArray<ArrayBuffer>;
}

const smoothstep = (t: number): number => (t <= 0 ? 0 : t >= 1 ? 1 : t * t * (3 - 2 * t));

/** A lookup table: what each of the 256 levels of a colour channel becomes. */
export function toneLut({ exposure, brightness, contrast, highlights, shadows, fade }: ColorParams): Uint8Array {
  const gain = 2 ** ((exposure / 100) * 1.2);
  const stretch = 1 + (contrast / 100) * 0.9;
  return Uint8Array.from({ length: 256 }, (_, level) => {
    const v = ((level / 255) * gain + (brightness / 100) * 0.3 - 0.5) * stretch + 0.5;
    const pushed =
      v + (highlights / 100) * 0.25 * smoothstep((v - 0.5) * 2) + (shadows / 100) * 0.25 * smoothstep((0.5 - v) * 2);
    return Math.round(clamp(pushed * (1 - (fade / 100) * 0.3) + (fade / 100) * 0.12, 0, 1) * 255);
  });
}

/** Sharpens by a convolution with the four neighbours, which leaves out the border. */
function sharpen(pixels: Uint8ClampedArray, width: number, height: number, amount: number): void {
  const before = pixels.slice();
  const row = width * 4;
  for (let y = 1; y < height - 1; y++) {
    for (let pixel = y * row + 4, end = (y + 1) * row - 4; pixel < end; pixel += 4) {
      for (let at = pixel; at < pixel + 3; at++) {
        const own = before[at]!;
        const edge = 4 * own - before[at - 4]! - before[at + 4]! - before[at - row]! - before[at + row]!;
        // Rounds halves up; the clamped array by itself would round them to the even number.
        pixels[at] = (own + edge * amount * 0.8 + 0.5) | 0;
      }
    }
  }
}

/**
 * Changes the colours in place, always to the same bytes: the grain has a fixed seed. A hot loop, which runs three
 * million times for one photo: it allocates nothing and skips every step that would change nothing.
 */
export function applyColor(pixels: Uint8ClampedArray, width: number, height: number, params: ColorParams): void {
  if (!hasColorWork(params)) return;
  if (params.sharpen > 0) sharpen(pixels, width, height, params.sharpen / 100);

  const { mono, sepia } = params;
  const lut = toneLut(params);
  const saturation = 1 + params.saturation / 100;
  const [warmth, tint] = [params.warmth / 100, params.tint / 100];
  const shiftR = warmth * 28 + tint * 10;
  const shiftG = -tint * 22;
  const shiftB = -warmth * 28 + tint * 10;
  const vignette = params.vignette / 100;
  const grain = (params.grain / 100) * 38;
  const reach = Math.hypot(width / 2, height / 2) || 1;
  let seed = 1234567;

  for (let y = 0, at = 0; y < height; y++) {
    const dy = y - height / 2;
    for (let x = 0; x < width; x++, at += 4) {
      let r = lut[pixels[at]!]!;
      let g = lut[pixels[at + 1]!]!;
      let b = lut[pixels[at + 2]!]!;
      const luma = 0.2126 * r + 0.7152 * g + 0.0722 * b;
      if (mono > 0) {
        r += (luma - r) * mono;
        g += (luma - g) * mono;
        b += (luma - b) * mono;
      }
      if (saturation !== 1) {
        r = luma + (r - luma) * saturation;
        g = luma + (g - luma) * saturation;
        b = luma + (b - luma) * saturation;
      }
      if (sepia > 0) {
        r += (luma * 1.07 + 18 - r) * sepia;
        g += (luma * 0.9 + 6 - g) * sepia;
        b += (luma * 0.7 - b) * sepia;
      }
      r += shiftR;
      g += shiftG;
      b += shiftB;
      if (vignette > 0) {
        const dx = x - width / 2;
        const kept = 1 - vignette * smoothstep((Math.sqrt(dx * dx + dy * dy) / reach - 0.35) / 0.65) * 0.85;
        r *= kept;
        g *= kept;
        b *= kept;
      }
      if (grain > 0) {
        seed = (Math.imul(seed, 1664525) + 1013904223) | 0;
        const noise = ((seed >>> 0) / 4294967296 - 0.5) * grain;
        r += noise;
        g += noise;
        b += noise;
      }
      pixels[at] = r;
      pixels[at + 1] = g;
      pixels[at + 2] = b;
    }
  }
}

/** A copy of the picture with the edit's filter and adjustments. */
export function colorize({ width, height, data }: RgbaImage, edit: ColorEdit): RgbaImage {
  const copy = new Uint8ClampedArray(data);
  applyColor(copy, width, height, effectiveParams(edit));
  return { width, height, data: copy };
}
