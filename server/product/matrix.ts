import { isRecord, type Json, parseJson, record, text } from '../../src/base/json';

/** An error response of the homeserver. */
export class MatrixRefusal extends Error {
  readonly status: number;
  readonly errcode: string;

  constructor(status: number, reply: Json) {
    super(text(reply.error) || `erro ${status}`);
    this.status = status;
    this.errcode = text(reply.errcode);
  }
}

/** Timeout of a request. While the homeserver is silent, the app that asked waits, and so do all timers. */
const REQUEST_MS = 15_000;

/** Sends a request to the homeserver with this access token; `path` begins after "/_matrix/client/v3". */
export type Matrix = (token: string, method: string, path: string, body?: Json) => Promise<Json>;

export const matrixAt =
  (homeserver: string, send: typeof fetch = fetch): Matrix =>
  async (token, method, path, body) => {
    const response = await send(`${homeserver}/_matrix/client/v3${path}`, {
      method,
      headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
      body: body && JSON.stringify(body),
      signal: AbortSignal.timeout(REQUEST_MS),
    });
    const reply = parseJson(await response.text());
    if (!response.ok) throw new MatrixRefusal(response.status, record(reply));
    return isRecord(reply) ? reply : {};
  };
