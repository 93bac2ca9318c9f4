import type { Context } from 'hono';
import { createMiddleware } from 'hono/factory';
import { path } from '../../src/api/operation';
import { type Json, number, parseJson, record, text } from '../../src/base/json';
import { MatrixRefusal } from './matrix';
import type { Account, Product } from './product';

export type Env = { Variables: { me: Account; token: string; device: string } };

/** A refusal as the app reads it: its words, and what else the program may read. */
export class Refusal extends Error {
  readonly status: number;
  readonly more: { code?: string; retry_after?: number; tries_left?: number };

  constructor(status: number, error: string, more: Refusal['more'] = {}) {
    super(error);
    this.status = status;
    this.more = more;
  }
}

/** For how long the homeserver is not asked again whose token it is. */
const OWNER_KEPT_MS = 30_000;

/** Lets only people through whom the homeserver knows by their token. */
export const signedIn = (product: Product) => {
  const owners = new Map<string, { userId: string; device: string; until: number }>();
  return createMiddleware<Env>(async (c, next) => {
    const token = c.req.header('authorization')?.match(/^Bearer (.+)$/i)?.[1];
    if (!token) throw new Refusal(401, 'entre na sua conta');
    let owner = owners.get(token);
    if (!owner || owner.until < product.clock.now()) {
      owners.delete(token);
      const { user_id, device_id } = await product.matrix(token, 'GET', '/account/whoami');
      owner = { userId: text(user_id), device: text(device_id), until: product.clock.now() + OWNER_KEPT_MS };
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

/** The account that the address names; refused when the homeserver has none under that id. */
export async function knownAccount(product: Product, userId: string): Promise<Account> {
  const known = product.accounts.get(userId);
  if (known) return known;
  await product.matrix(product.services.chanserv.token, 'GET', path`/profile/${userId}`).catch((error) => {
    if (error instanceof MatrixRefusal) throw new Refusal(404, `${userId.replace(/^@|:.*/g, '')} não tem conta aqui`);
    throw error;
  });
  return product.account(userId);
}

export const OPERATOR = 50;

/** The caller's level in the room; refused to those who are not in it or stand below `needed`. */
export async function levelIn(product: Product, c: Context<Env>, room: string, needed = 0): Promise<number> {
  const { me, token } = c.var;
  const state = (type: string, key = '') => product.matrix(token, 'GET', path`/rooms/${room}/state/${type}/${key}`);
  const [member, levels] = await Promise.all([state('m.room.member', me.userId), state('m.room.power_levels')]).catch(
    (error) => {
      if (error instanceof MatrixRefusal && error.status < 429) throw new Refusal(403, 'você não está neste canal');
      throw error;
    },
  );
  const level = number(record(levels.users)[me.userId], number(levels.users_default));
  if (member.membership !== 'join') throw new Refusal(403, 'você não está neste canal');
  if (level < needed) throw new Refusal(403, 'você não tem cargo para isso neste canal');
  return level;
}
