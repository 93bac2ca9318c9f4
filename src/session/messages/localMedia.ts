import { ignore } from '../../base/ignore';
import { mediaType } from '../../media/mediaType';

/** Turns downloaded media into URLs for pictures and players: object URLs in a browser, files on a phone. */
export interface MediaStore {
  /** Whether `save` wants bytes in place of a blob. */
  bytes: boolean;
  save(data: Uint8Array | Blob, type: string, name?: string): Promise<string>;
  revoke(address: string): unknown;
}

export const UNKNOWN_TYPE = 'application/octet-stream';

/**
 * Types that a browser shows without running anything. An object URL belongs to the app's own origin, so a web page or
 * an SVG picture that was opened from one could run scripts as the user (XSS).
 */
const isInert = (type: string): boolean => /^((image|audio|video)\/[\w.-]+|application\/pdf)$/.test(mediaType(type));

/** Keeps media in memory. */
const browserLocalMedia: MediaStore = {
  bytes: false,
  save: async (data, type) =>
    URL.createObjectURL(new Blob([data as BlobPart], { type: isInert(type) ? type : UNKNOWN_TYPE })),
  revoke: (address) => URL.revokeObjectURL(address),
};

let store = browserLocalMedia;

/** Puts a store of the device in the place of the browser's. */
export function setLocalMedia(installed: MediaStore): void {
  store = installed;
}

/** Revokes the object URL, or deletes the file, of media that nobody shows any more. */
export const revokeLocalMedia = (address: string): void => ignore((async () => store.revoke(address))());

export const localMediaFromBytes = (bytes: Uint8Array, type = UNKNOWN_TYPE, name?: string): Promise<string> =>
  store.save(bytes, type, name);

export async function localMediaFromResponse(response: Response, type?: string, name?: string): Promise<string> {
  const data = store.bytes ? new Uint8Array(await response.arrayBuffer()) : await response.blob();
  return store.save(data, type || response.headers.get('content-type') || UNKNOWN_TYPE, name);
}
