/*
 * Keeps a sound in memory under a blob address, ignoring its name.
 */
import type * as native from './soundFiles';

export const writeCache: typeof native.writeCache = async (_name, bytes, type) =>
  URL.createObjectURL(new Blob([bytes as BlobPart], { type }));
