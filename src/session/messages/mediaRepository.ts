import { MediaPrefix, Method } from 'matrix-js-sdk';
import { OFFLINE_ERROR } from '../../base/failures';
import { mediaType } from '../../media/mediaType';
import type { ChatSession } from '../ChatSession';

interface Wanted {
  mxc: string;
  /** Asks for a thumbnail that fills this size in place of the whole file. */
  size?: { w: number; h: number };
  /** The file's MIME type, where its message tells it. */
  type?: string;
  /** The error text for an `mxc` that is no valid address. */
  invalid: string;
  refused: (status: number) => string;
}

/** Homeservers usually prepare no larger crops, and answer a request for one with the tiny ones that they have. */
const CROP_MAX = 96;

const isPage = (type: unknown): boolean => mediaType(type) === 'text/html';

export async function fetchMedia(
  { client, connection }: ChatSession,
  { mxc, size, type, invalid, refused }: Wanted,
): Promise<Response> {
  const method = size && (Math.max(size.w, size.h) > CROP_MAX ? 'scale' : 'crop');
  const address = client.mxcUrlToHttp(mxc, size?.w, size?.h, method, false, true, true);
  if (!address) throw new Error(invalid);
  const headers = { authorization: `Bearer ${client.getAccessToken()}` };
  const response = await connection.buscar(address, { headers });
  const { ok, status } = response;
  if (!ok) throw Object.assign(new Error(refused(status)), { status });
  // A proxy's notice, or a captive portal's sign-in page, in the place of the file.
  if (isPage(response.headers.get('content-type')) && !isPage(type)) throw new Error(OFFLINE_ERROR);
  return response;
}

/**
 * Uploads a file to the homeserver. In a browser the library's own upload uses `XMLHttpRequest`, and so bypasses the
 * session's HTTP function with its failover to other addresses.
 */
export async function uploadMedia(
  { client }: ChatSession,
  data: Blob | Uint8Array,
  type: string,
  name: string,
): Promise<string> {
  const options = { prefix: MediaPrefix.V3, headers: { 'Content-Type': type } };
  const query = { filename: name };
  const { content_uri } = await client.http.authedRequest<{ content_uri: string }>(
    Method.Post,
    '/upload',
    query,
    data,
    options,
  );
  return content_uri;
}
