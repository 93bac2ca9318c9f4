import { fromBase64 } from '../../base/bytes';
import type * as native from './tempFiles';

/** The chosen files by object URL: `fetch` would copy them, and lose their names. */
const chosen = new Map<string, Blob>();

/** An address for a file that the user chose, until `release` frees it. */
export function addressOf(file: Blob): string {
  const uri = URL.createObjectURL(file);
  chosen.set(uri, file);
  return uri;
}

export const saveTemp: typeof native.saveTemp = async (picture) => {
  const bytes = typeof picture === 'string' ? fromBase64(picture) : picture;
  return URL.createObjectURL(new Blob([bytes as BlobPart], { type: 'image/jpeg' }));
};

export const bytesAt: typeof native.bytesAt = async (uri) => new Uint8Array(await (await fetch(uri)).arrayBuffer());

export const blobAt: typeof native.blobAt = async (uri) => chosen.get(uri) ?? (await fetch(uri)).blob();

export const release: typeof native.release = (uri) => {
  if (!uri) return;
  URL.revokeObjectURL(uri);
  chosen.delete(uri);
};
