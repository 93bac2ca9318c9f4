import { MediaPrefix, Method } from 'matrix-js-sdk';
import { OFFLINE_ERROR } from '../../base/failures';
import { mediaType } from '../../media/mediaType';
import type { ChatSession } from '../ChatSession';

interface Wanted {
  mxc: string;
  /** Asks for a picture that fills this size in place of the whole file. */
  size?: { w: number; h: number };
  /** Of the file, where its message tells. */
  type?: string;
  /** What an address says that leads nowhere. */
  invalid: string;
  refused: (status: number) => string;
}

/** Homeservers usually keep no larger cut-outs, and answer a wish for one with the tiny ones that they have. */
const CROP_MAX = 96;

const isPage = (type: unknown): boolean => mediaType(type) === 'text/html';

/** Fetches a file from the homeserver. */
export async function fetchMedia(
  { client, connection }: ChatSession,
  { mxc, size, type, invalid, refused }: Wanted,
): Promise<Response> {
  const method = size && (Math.max(size.w, size.h) > CROP_MAX ? 'scale' : 'crop');
  const address = client.mxcUrlToHttp(mxc, size?.w, size?.h, method, false, true, true);
  if (!address) throw new Error(invalid);
  const headers = { authorization: `Bearer ${client.getAccessToken()}` };
  const response = await connection.buscar(address, { headers });
  if (!response.ok) throw new Error(refused(response.status));
  // A proxy's notice or a hotel's sign-in page in the place of the file.
  if (isPage(response.headers.get('content-type')) && !isPage(type)) throw new Error(OFFLINE_ERROR);
  return response;
}

/** Leaves a file with the homeserver. The library's own upload goes past the session's HTTP function in a browser. */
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
