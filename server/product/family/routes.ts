import { Hono } from 'hono';
import { path } from '../../../src/api/operation';
import { record } from '../../../src/base/json';
import type { Product } from '../product';
import type { Env } from '../request';
import { barred } from '../safety/sanctions';
import { decisions } from './decisions';
import { locked, reaching, refuseHeld } from './gate';
import { links } from './links';
import { overview } from './overview';
import { supervision } from './supervision';
import { usage } from './usage';

/** The family center. It stands before the routes of calls, whose tokens pass its gate first. */
export function family(product: Product): Hono<Env> {
  const app = new Hono<Env>();
  for (const routes of [links, overview, decisions, usage, supervision]) app.route('/', routes(product));
  return app.post('/v1/calls/:room/token', async (c, next) => {
    const { me, token } = c.var;
    const room = c.req.param('room');
    refuseHeld(barred(product, me.userId, true));
    if (product.channels.has(room)) refuseHeld(locked(product, me.userId));
    else {
      // Who is not in the room is for the calls to refuse.
      const members = await product.matrix(token, 'GET', path`/rooms/${room}/joined_members`).catch(() => undefined);
      const people = Object.keys(record(members?.joined));
      refuseHeld(locked(product, me.userId, people) ?? reaching(product, 'call', me.userId, people));
    }
    await next();
  });
}
