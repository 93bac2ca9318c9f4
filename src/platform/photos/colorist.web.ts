/*
 * Colours photos through `photoColors`: `color` first has the photo kept, then saves the result as
 * a temporary file, and `release` drops both photo and address.
 */
import { blobAt, release, saveTemp } from '../files/tempFiles';
import type * as native from './colorist';
import { photoColors } from './photoColors.web';

export const openColorist: typeof native.openColorist = () => {
  const { keep, color, drop } = photoColors();
  return {
    async color(uri, edit, quality) {
      await keep(uri, () => blobAt(uri));
      return saveTemp(await color(uri, edit, quality));
    },
    release(uri) {
      drop(uri);
      release(uri);
    },
    close() {},
  };
};
