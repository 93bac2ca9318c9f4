import type * as native from './pixels';

const surface = (width: number, height: number) =>
  new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;

export const readPixels: typeof native.readPixels = async (uri) => {
  const picture = await createImageBitmap(await (await fetch(uri)).blob());
  const { width, height } = picture;
  const context = surface(width, height);
  context.drawImage(picture, 0, 0);
  picture.close();
  return context.getImageData(0, 0, width, height);
};

export const writePixels: typeof native.writePixels = async ({ width, height, data }, quality) => {
  const context = surface(width, height);
  context.putImageData(new ImageData(new Uint8ClampedArray(data), width, height), 0, 0);
  return URL.createObjectURL(await context.canvas.convertToBlob({ type: 'image/jpeg', quality }));
};
