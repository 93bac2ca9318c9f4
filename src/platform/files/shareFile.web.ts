/*
 * Wraps the JSON text in a blob and passes its object URL to `openFile`, whatever its length.
 */
import { openFile } from './openFile.web';
import type * as native from './shareFile';

/** A browser downloads the file. */
export const shareFile: typeof native.shareFile = (name, json) => {
  const type = 'application/json';
  return openFile(URL.createObjectURL(new Blob([json], { type })), type, name);
};
