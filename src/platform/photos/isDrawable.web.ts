import type * as native from './isDrawable';

/** A browser unpacks a picture whole. A file of 49 KB can hold 400 million pixels, which stop the page for a minute. */
const MAX_PIXELS = 50e6;
/** What moves is unpacked again for each of its frames. */
const MAX_MOVING_PIXELS = 4e6;
/** How the file of an animated GIF, PNG, WebP or AVIF begins. */
const MOVING = /^GIF|^.PNG.*acTL|^RIFF.*ANIM|ftypavis/s;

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
  if (width * height <= MAX_MOVING_PIXELS) return true;
  const file = await (await fetch(address)).blob();
  return !MOVING.test(await file.slice(0, 100_000).text()) && width * height <= MAX_PIXELS;
};
