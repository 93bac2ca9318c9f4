/*
 * Keeps pictures as blobs in the browser behind object URLs: a URL holds its blob until `release`
 * revokes it or the page goes, and fetching it gives the content back.
 */
import { fromBase64 } from '../crypto/base64';
import type * as native from './tempFiles';

export const saveTemp: typeof native.saveTemp = async (picture) => {
  const bytes = typeof picture === 'string' ? fromBase64(picture) : picture;
  return URL.createObjectURL(new Blob([bytes as BlobPart], { type: 'image/jpeg' }));
};

export const bytesAt: typeof native.bytesAt = async (uri) => new Uint8Array(await (await fetch(uri)).arrayBuffer());

export const blobAt: typeof native.blobAt = async (uri) => (await fetch(uri)).blob();

export const release: typeof native.release = (uri) => {
  if (uri) URL.revokeObjectURL(uri);
};
