import type { Context } from 'hono';
import { createMiddleware } from 'hono/factory';
import { isRecord, type Json } from '../../src/base/json';
import { type Account, type Device, type Homeserver, MatrixError } from './homeserver';

export type Env = { Variables: { account: Account; device: Device } };

/** Authenticates requests by access token; handlers find the account and the device in `c.var`. */
export const signedIn = (hs: Homeserver) =>
  createMiddleware<Env>(async (c, next) => {
    const token = c.req.header('authorization')?.match(/^Bearer (.+)$/i)?.[1] ?? c.req.query('access_token');
    if (!token) throw new MatrixError(401, 'M_MISSING_TOKEN', 'Missing access token');
    const session = hs.tokens.get(token);
    if (!session) throw new MatrixError(401, 'M_UNKNOWN_TOKEN', 'Unknown access token', { soft_logout: false });
    session.device.lastSeen = hs.clock.now();
    c.set('account', session.account);
    c.set('device', session.device);
    await next();
  });

/** The JSON object of the request; no body at all counts as the empty one. */
export async function body(c: Context): Promise<Json> {
  const raw = await c.req.text();
  let value: unknown;
  try {
    value = raw.trim() ? JSON.parse(raw) : {};
  } catch {
    throw new MatrixError(400, 'M_NOT_JSON', 'Content not JSON.');
  }
  if (!isRecord(value)) throw new MatrixError(400, 'M_BAD_JSON', 'Content must be a JSON object.');
  return value;
}
