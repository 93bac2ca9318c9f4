import type { RgbaImage } from './colorPass';
import { encodeJpeg } from './jpeg';

const COLORS = {
  red: [220, 40, 40],
  green: [40, 180, 60],
  blue: [40, 70, 220],
  yellow: [240, 220, 50],
  white: [255, 255, 255],
  black: [10, 10, 10],
};

/** The name of the nearest of `COLORS`. */
export const colorName = (pixel: ArrayLike<number>): string =>
  Object.entries(COLORS)
    .map(([name, color]) => ({ name, away: Math.hypot(...color.map((channel, at) => channel - pixel[at]!)) }))
    .sort((a, b) => a.away - b.away)[0]!.name;

/** Red and green above, blue and yellow below. */
export function fourCorners(width: number, height: number): RgbaImage {
  const data = new Uint8ClampedArray(width * height * 4).fill(255);
  const quarters = Object.values(COLORS);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      data.set(quarters[(x < width / 2 ? 0 : 1) + (y < height / 2 ? 0 : 2)]!, (y * width + x) * 4);
    }
  }
  return { width, height, data };
}

export const PLACE = 'GPS 23.5505S 46.6333W';

/** A JPEG with a camera's Exif data: its GPS position and its orientation (6 is a quarter turn to the right). */
export function cameraJpeg(image: RgbaImage, orientation = 1): Buffer<ArrayBuffer> {
  const entry = `\x12\x01\x03\0\x01\0\0\0${String.fromCharCode(orientation)}\0\0\0`;
  const exif = `Exif\0\0II*\0\x08\0\0\0\x01\0${entry}\0\0\0\0${PLACE}`;
  const segment = `\xff\xe1\0${String.fromCharCode(exif.length + 2)}${exif}`;
  const plain = encodeJpeg(image, 0.9);
  return Buffer.concat([plain.subarray(0, 2), Buffer.from(segment, 'latin1'), plain.subarray(2)]);
}
