/*
 * Turns a picture into raw pixels and back by way of a canvas.
 */
import { bitmapAt, newCanvas, saveCanvas } from './canvas.web';
import type * as native from './pixels';

export const readPixels: typeof native.readPixels = async (uri) => {
  const picture = await bitmapAt(uri);
  const { width, height } = picture;
  const context = newCanvas(width, height);
  context.drawImage(picture, 0, 0);
  picture.close();
  return context.getImageData(0, 0, width, height);
};

export const writePixels: typeof native.writePixels = async ({ width, height, data }, quality) => {
  const context = newCanvas(width, height);
  // `ImageData` takes a clamped array, and throws unless it holds four bytes for each pixel of
  // this width and height.
  context.putImageData(new ImageData(new Uint8ClampedArray(data), width, height), 0, 0);
  return saveCanvas(context, quality);
};
