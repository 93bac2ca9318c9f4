import type * as native from './isDrawable';

/** A browser unpacks a picture whole. A file of 49 KB can hold 400 million pixels, which stop the page for a minute. */
const MAX_PIXELS = 50e6;
/** What moves is unpacked again for each of its frames. */
const MAX_MOVING_PIXELS = 4e6;
/** What an animated GIF, PNG, WebP or AVIF has in its file, a PNG or WebP also behind a long comment. */
const MOVING = /^GIF|^.PNG.*\0{3}.acTL|^RIFF.*ANIM..\0\0|^.{4}ftypavis/s;

/** The size that stands in a picture's head; the browser has not unpacked it yet. */
export async function pictureSize(src: string): Promise<{ width: number; height: number }> {
  const image = Object.assign(new Image(), { src });
  await new Promise((loaded) => {
    image.onload = image.onerror = loaded;
  });
  return { width: image.naturalWidth, height: image.naturalHeight };
}

const read = async (file: Blob): Promise<string> => new TextDecoder('latin1').decode(await file.arrayBuffer());

export const isDrawable: typeof native.isDrawable = async (address) => {
  const { width, height } = await pictureSize(address);
  if (width * height <= MAX_MOVING_PIXELS) return true;
  if (width * height > MAX_PIXELS) return false;
  const file = await (await fetch(address)).blob();
  const head = await read(file.slice(0, 12));
  // Only a PNG or WebP can tell further on that it moves, and a whole photo takes long to read.
  return !MOVING.test(/^.PNG|^RIFF/.test(head) ? await read(file) : head);
};
