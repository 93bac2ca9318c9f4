import type { RgbaImage } from '../media/colorPass';
import { decodeJpeg, encodeJpeg } from '../media/jpeg';
import { bytesAt, saveTemp } from './tempFiles';

/** Decodes the JPEG at that address. */
export const readPixels = async (uri: string): Promise<RgbaImage> => decodeJpeg(await bytesAt(uri));

/** Encodes a temporary JPEG and tells its address. */
export const writePixels = async (image: RgbaImage, quality: number): Promise<string> =>
  saveTemp(encodeJpeg(image, quality));
