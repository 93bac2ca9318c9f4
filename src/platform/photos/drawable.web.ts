import { queue } from '../../base/promises';
import { scansIn } from '../../media/photoTags';
import { bytesAt } from '../files/tempFiles';
import { bitmapAt, saveCanvas, whiteCanvas } from './canvas.web';
import type * as native from './drawable';

/** A browser unpacks a picture whole, and a larger one stops the page. */
const MAX_PIXELS = 50e6;
/** What moves is unpacked again for each of its frames. A 4K screen has 8.3 million pixels. */
const MAX_MOVING_PIXELS = 9e6;
/** Phones take photos of 200 million. A file of 49 KB can hold twice that. */
const MAX_COPIED_PIXELS = 210e6;
const COPY_PIXELS = 4e6;
/** A JPEG is unpacked again for each of its scans. Cameras make one, programs up to so many. */
const USUAL_SCANS = 12;

const latin1 = new TextDecoder('latin1');

/** Whether it is an animated GIF, WebP, AVIF or PNG. */
function moves(picture: Uint8Array): boolean {
  const head = latin1.decode(picture.subarray(0, 16));
  if (/^RIFF.{8}VP8X/s.test(head)) return (picture[20]! & 2) > 0;
  // Only a PNG can tell further on that it moves, and a whole photo takes long to read.
  return /^GIF|^.{4}ftypavis/s.test(head) || (/^.PNG/.test(head) && /\0{3}.acTL/s.test(latin1.decode(picture)));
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

/** Makes a smaller, still copy beside the page. */
async function copyOf(address: string, resizeWidth: number): Promise<string> {
  // Any better quality stops the page for a second.
  const copy = await bitmapAt(address, { resizeWidth, resizeQuality: 'low' });
  const context = whiteCanvas(copy.width, copy.height);
  context.drawImage(copy, 0, 0);
  copy.close();
  return saveCanvas(context, 0.85);
}

export const drawable: typeof native.drawable = async (address) => {
  const { width, height } = await pictureSize(address);
  const picture = await bytesAt(address);
  const unpacked = width * height * Math.max(1, scansIn(picture) / USUAL_SCANS);
  if (unpacked <= MAX_MOVING_PIXELS || (unpacked <= MAX_PIXELS && !moves(picture))) return address;
  if (unpacked > MAX_COPIED_PIXELS) return undefined;
  const scale = Math.min(1, Math.sqrt(COPY_PIXELS / (width * height)));
  // It fails too when the address was released meanwhile, so that nobody waits for what is no longer shown.
  return copying(() => copyOf(address, Math.round(width * scale))).catch(() => undefined);
};
