import type { RgbaImage } from '../../media/colorPass';
import { saveTemp } from '../files/tempFiles';

export const newCanvas = (width: number, height: number): CanvasRenderingContext2D =>
  Object.assign(document.createElement('canvas'), { width, height }).getContext('2d', { willReadFrequently: true })!;

/** For a JPEG, which has no transparency: on its black, most drawings without a background would be gone. */
export function whiteCanvas(width: number, height: number): CanvasRenderingContext2D {
  const context = newCanvas(width, height);
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  return context;
}

/** The decoded picture, with its Exif orientation applied. */
export const bitmapAt = async (uri: string, options?: ImageBitmapOptions): Promise<ImageBitmap> =>
  createImageBitmap(await (await fetch(uri)).blob(), options);

/** A JPEG in base64. `toBlob` would wait until the page is idle, for up to a second. */
const encoded = ({ canvas }: CanvasRenderingContext2D, quality: number): string =>
  canvas.toDataURL('image/jpeg', quality).split(',')[1]!;

/** Makes a temporary JPEG. */
export const saveCanvas = (context: CanvasRenderingContext2D, quality: number): Promise<string> =>
  saveTemp(encoded(context, quality));

export async function readPixels(file: Blob): Promise<RgbaImage> {
  const picture = await createImageBitmap(file);
  const { width, height } = picture;
  const context = newCanvas(width, height);
  context.drawImage(picture, 0, 0);
  picture.close();
  return context.getImageData(0, 0, width, height);
}

/** Gives a JPEG in base64. */
export function writePixels({ width, height, data }: RgbaImage, quality: number): string {
  const context = newCanvas(width, height);
  context.putImageData(new ImageData(data, width, height), 0, 0);
  return encoded(context, quality);
}
