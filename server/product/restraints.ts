import { Hono } from 'hono';
import { createMiddleware } from 'hono/factory';
import type { Answer } from '../question';
import { locked, refuseHeld } from './family/gate';
import type { Product } from './product';
import type { Env } from './request';
import { barred } from './safety/sanctions';

/** Why the account may not write to these people now; without `people`, to anybody. */
export const keptQuiet = (product: Product, userId: string, people?: string[]): Answer =>
  barred(product, userId, true) ?? locked(product, userId, people);

/** Routes that bring somebody's words to others without a Matrix event, so that the homeserver never asks. */
const SPEAKING = [
  '/v1/posts',
  '/v1/posts/:post/start',
  '/v1/posts/:post/live/requests',
  '/v1/posts/:post/story/answer',
  '/v1/users/:user/scraps',
  '/v1/channels',
  '/v1/channels/:room/pedidos',
  '/v1/channels/:room/webhooks',
  '/v1/channels/:room/agents',
  '/v1/apps/:app/rooms/:room/ativado',
];

/** Middleware that holds all areas' routes to sanctions and family rules: it refuses a request or passes it on. */
export function restraints(product: Product): Hono<Env> {
  const speaking = createMiddleware<Env>((c, next) => {
    refuseHeld(keptQuiet(product, c.var.me.userId));
    return next();
  });
  return new Hono<Env>()
    .use('/v1/oper/*', (c, next) => {
      refuseHeld(barred(product, c.var.me.userId, false));
      return next();
    })
    .on('POST', SPEAKING, speaking)
    .on('PUT', ['/v1/me/profile', '/v1/me/extras'], speaking);
}
