// Dormant, but for the tests: a phone's photos are coloured in a hidden page.
import jpeg from 'jpeg-js';
import { clamp } from '../base/numbers';
import { colorize, type RgbaImage } from './colorPass';
import { type Adjust, type ColorEdit, needsColor } from './filters';

export function decodeJpeg(bytes: Uint8Array): RgbaImage {
  const { width, height, data } = jpeg.decode(bytes, { useTArray: true, maxMemoryUsageInMB: 512 });
  return { width, height, data: new Uint8ClampedArray(data) };
}

/** `quality` runs from 0 to 1. */
export function encodeJpeg({ width, height, data }: RgbaImage, quality: number): Uint8Array {
  // The encoder hands its bytes to Node's `Buffer.from`, which a phone lacks: it is lent one for the call.
  const scope = globalThis as { Buffer?: unknown };
  const own = scope.Buffer;
  scope.Buffer ??= { from: (bytes: number[]) => Uint8Array.from(bytes) };
  try {
    return jpeg.encode({ width, height, data }, clamp(Math.round(quality * 100), 1, 100)).data;
  } finally {
    scope.Buffer = own;
  }
}

export const colorizeJpeg = (bytes: Uint8Array, edit: ColorEdit, quality: number): Uint8Array =>
  needsColor(edit) ? encodeJpeg(colorize(decodeJpeg(bytes), edit), quality) : bytes;

export const thumbBytes = (image: RgbaImage, filter: string, adjust: Adjust, quality = 0.7): Uint8Array =>
  encodeJpeg(colorize(image, { filter, filterAmount: 1, adjust }), quality);
