import type * as native from './openFile';

/** A browser downloads the file. Opened as a page it would belong to the app's own origin and could act as the user. */
export const openFile: typeof native.openFile = async (href, _mimeType, download) => {
  Object.assign(document.createElement('a'), { href, download }).click();
  // The download has its own hold on the file once it has begun.
  setTimeout(() => URL.revokeObjectURL(href), 60_000);
};
