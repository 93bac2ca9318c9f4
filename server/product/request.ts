import type { Context } from 'hono';
import { createMiddleware } from 'hono/factory';
import { path } from '../../src/api/operation';
import { type Json, number, parseJson, record, text } from '../../src/base/json';
import { MatrixRefusal } from './matrix';
import type { Account, Product } from './product';

export type Env = { Variables: { me: Account; token: string; device: string } };

/** An error response of the product API. The app shows the message to the user; `more` is for its code. */
export class Refusal extends Error {
  readonly status: number;
  readonly more: { code?: string; retry_after?: number; tries_left?: number };

  constructor(status: number, error: string, more: Refusal['more'] = {}) {
    super(error);
    this.status = status;
    this.more = more;
  }
}

/** Whether a request was refused. A rate limit or a server error is no answer: the same request may succeed later. */
export const isNo = (error: unknown): boolean =>
  (error instanceof Refusal || error instanceof MatrixRefusal) && error.status < 429;

/** How long the owner of an access token is cached before the homeserver is asked again. */
const OWNER_KEPT_MS = 30_000;

/** Authenticates requests by their Matrix access token, which the homeserver verifies. */
export const signedIn = (product: Product) => {
  const owners = new Map<string, { userId: string; device: string; until: number }>();
  return createMiddleware<Env>(async (c, next) => {
    const token = c.req.header('authorization')?.match(/^Bearer (.+)$/i)?.[1];
    if (!token) throw new Refusal(401, 'entre na sua conta');
    let owner = owners.get(token);
    if (!owner || owner.until < product.clock.now()) {
      const { user_id, device_id } = await product.matrix(token, 'GET', '/account/whoami');
      const now = product.clock.now();
      for (const [known, { until }] of owners) if (until < now) owners.delete(known);
      owner = { userId: text(user_id), device: text(device_id), until: now + OWNER_KEPT_MS };
      owners.set(token, owner);
    }
    c.set('token', token);
    c.set('device', owner.device);
    c.set('me', product.account(owner.userId));
    await next();
  });
};

/** The JSON object that the request brings; empty for anything else. */
export const body = async (c: Context): Promise<Json> => record(parseJson(await c.req.text()));

/** The account with this user id; refuses the request when the homeserver has none. */
export async function knownAccount(product: Product, userId: string): Promise<Account> {
  const known = product.accounts.get(userId);
  if (known) return known;
  await product.matrix(product.services.chanserv.token, 'GET', path`/profile/${userId}`).catch((error) => {
    if (isNo(error)) throw new Refusal(404, `${userId.replace(/^@|:.*/g, '')} não tem conta aqui`);
    throw error;
  });
  return product.account(userId);
}

/** The requester's power level in the room; refuses those who are not in it or stand below `needed`. */
export async function levelIn(product: Product, c: Context<Env>, room: string, needed = 0): Promise<number> {
  const { me, token } = c.var;
  const state = (type: string, key = '') => product.matrix(token, 'GET', path`/rooms/${room}/state/${type}/${key}`);
  const [member, levels] = await Promise.all([state('m.room.member', me.userId), state('m.room.power_levels')]).catch(
    (error) => {
      // The session may have been ended meanwhile.
      if (isNo(error) && error.status !== 401) throw new Refusal(403, 'você não está neste canal');
      throw error;
    },
  );
  const level = number(record(levels.users)[me.userId], number(levels.users_default));
  if (member.membership !== 'join') throw new Refusal(403, 'você não está neste canal');
  if (level < needed) throw new Refusal(403, 'você não tem cargo para isso neste canal');
  return level;
}
