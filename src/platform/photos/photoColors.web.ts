import { kept } from '../../base/promises';
import { colorize, type RgbaImage } from '../../media/colorPass';
import type { ColorEdit } from '../../media/filters';
import { readPixels, writePixels } from './canvas.web';

/** Caches the decoded pixels of photos, and applies colour filters to them. */
export function photoColors() {
  const photos = new Map<string, Promise<RgbaImage>>();
  return {
    keep: (uri: string, read: () => Promise<Blob>): Promise<unknown> =>
      kept(photos, uri, async () => readPixels(await read())),
    /** A JPEG in base64. */
    color: async (uri: string, edit: ColorEdit, quality: number): Promise<string> =>
      writePixels(colorize(await photos.get(uri)!, edit), quality),
    drop: (uri: string): unknown => photos.delete(uri),
  };
}
