import { fromBase64 } from '../crypto/base64';
import { saveTemp } from './tempFiles';

export const newCanvas = (width: number, height: number): CanvasRenderingContext2D =>
  Object.assign(document.createElement('canvas'), { width, height }).getContext('2d', { willReadFrequently: true })!;

/** The picture at that address, the right way up. */
export const bitmapAt = async (uri: string): Promise<ImageBitmap> => createImageBitmap(await (await fetch(uri)).blob());

/** Makes a temporary JPEG. `toBlob` would wait until the page is idle, for up to a second. */
export const saveCanvas = ({ canvas }: CanvasRenderingContext2D, quality: number): Promise<string> =>
  saveTemp(fromBase64(canvas.toDataURL('image/jpeg', quality).split(',')[1]!));
