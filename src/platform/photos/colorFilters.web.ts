/*
 * Applies the colour filters in the browser itself, with no hidden page: `apply` has `photoColors`
 * keep the photo, colours it and saves a temporary file.
 */
import { blobAt, release, saveTemp } from '../files/tempFiles';
import type * as native from './colorFilters';
import { photoColors } from './photoColors.web';

export const openColorFilters: typeof native.openColorFilters = () => {
  const { keep, color, drop } = photoColors();
  return {
    async apply(uri, edit, quality) {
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
