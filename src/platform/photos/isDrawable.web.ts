import type * as native from './isDrawable';

/** A browser unpacks a picture whole. A file of 49 KB can hold 400 million pixels, which stop the page for a minute. */
const MAX_PIXELS = 50e6;
/** A GIF is unpacked again for each of its frames. */
const MAX_GIF_PIXELS = 4e6;

/** The size that stands in a picture's head; the browser has not unpacked it yet. */
export async function pictureSize(src: string): Promise<{ width: number; height: number }> {
  const image = Object.assign(new Image(), { src });
  await new Promise((loaded) => {
    image.onload = image.onerror = loaded;
  });
  return { width: image.naturalWidth, height: image.naturalHeight };
}

export const isDrawable: typeof native.isDrawable = async (address) => {
  const { width, height } = await pictureSize(address);
  if (width * height <= MAX_GIF_PIXELS) return true;
  const file = await (await fetch(address)).blob();
  const isGif = (await file.slice(0, 3).text()) === 'GIF';
  return !isGif && width * height <= MAX_PIXELS;
};
