import { queue } from '../../base/promises';
import { scansIn } from '../../media/photoTags';
import { saveCanvas, whiteCanvas } from './canvas.web';
import type * as native from './drawable';

/** A browser unpacks a picture whole, and a larger one stops the page. */
const MAX_PIXELS = 50e6;
/** What moves is unpacked again for each of its frames. A 4K screen has 8.3 million pixels. */
const MAX_MOVING_PIXELS = 9e6;
/** Phones take photos of 200 million. A file of 49 KB can hold twice that. */
const MAX_COPIED_PIXELS = 210e6;
const COPY_PIXELS = 4e6;
/** A JPEG is unpacked again for each of its scans. Cameras make one, programs some ten. */
const MAX_SCANS = 100;
/** What an animated GIF, PNG, WebP or AVIF has in its file, a PNG or WebP also behind a long comment. */
const MOVING = /^GIF|^.PNG.*\0{3}.acTL|^RIFF.*ANIM..\0\0|^.{4}ftypavis/s;

const latin1 = new TextDecoder('latin1');

function moves(picture: Uint8Array): boolean {
  const head = latin1.decode(picture.subarray(0, 12));
  // Only a PNG or WebP can tell further on that it moves, and a whole photo takes long to read.
  return MOVING.test(/^.PNG|^RIFF/.test(head) ? latin1.decode(picture) : head);
}

/** The size that stands in a picture's head; the browser has not unpacked it yet. */
export async function pictureSize(src: string): Promise<{ width: number; height: number }> {
  const image = Object.assign(new Image(), { src });
  await new Promise((loaded) => {
    image.onload = image.onerror = loaded;
  });
  return { width: image.naturalWidth, height: image.naturalHeight };
}

/** Copying takes up to 1 GB, so one picture goes after the other. */
const copying = queue();

/** A smaller, still copy, made beside the page. */
async function copyOf(picture: Blob, resizeWidth: number): Promise<string> {
  // Any better quality stops the page for a second.
  const copy = await createImageBitmap(picture, { resizeWidth, resizeQuality: 'low' });
  const context = whiteCanvas(copy.width, copy.height);
  context.drawImage(copy, 0, 0);
  copy.close();
  return saveCanvas(context, 0.85);
}

export const drawable: typeof native.drawable = async (address) => {
  const { width, height } = await pictureSize(address);
  const pixels = width * height;
  if (pixels > MAX_COPIED_PIXELS) return undefined;
  const picture = await (await fetch(address)).blob();
  const bytes = new Uint8Array(await picture.arrayBuffer());
  if (scansIn(bytes) > MAX_SCANS) return undefined;
  if (pixels <= MAX_MOVING_PIXELS || (pixels <= MAX_PIXELS && !moves(bytes))) return address;
  return copying(() => copyOf(picture, Math.round(width * Math.sqrt(COPY_PIXELS / pixels)))).catch(() => undefined);
};
