/*
 * Reads and writes JPEGs through `jpeg-js`: decoded pixels are copied into a clamped array, and a
 * quality of 0.7 becomes 70.
 */
import jpeg from 'jpeg-js';
import type { RgbaImage } from './colorPass';

export function decodeJpeg(bytes: Uint8Array): RgbaImage {
  const { width, height, data } = jpeg.decode(bytes, { useTArray: true });
  return { width, height, data: new Uint8ClampedArray(data) };
}

/** `quality` runs from 0 to 1. */
export const encodeJpeg = ({ width, height, data }: RgbaImage, quality: number): Buffer =>
  jpeg.encode({ width, height, data }, Math.round(quality * 100)).data;
