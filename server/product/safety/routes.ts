import { Hono } from 'hono';
import type { Product } from '../product';
import { type Env, Refusal } from '../request';
import { reports } from './reports';
import { sanctions } from './sanctions';
import { STAFF_ONLY, staffAudit, staffOf } from './staff';
import { tickets } from './tickets';
import { watch } from './watch';

/** What goes on between people and the staff. The staff's other operations are refused to everybody. */
export function safety(product: Product): Hono<Env> {
  const app = new Hono<Env>();
  for (const routes of [reports, sanctions, tickets, watch, staffAudit]) app.route('/', routes(product));
  return app.on(['GET', 'POST', 'PUT', 'DELETE'], ['/v1/oper/*', '/v1/console/*'], (c) => {
    throw new Refusal(403, staffOf(product).has(c.var.me.userId) ? 'este servidor não faz isso' : STAFF_ONLY);
  });
}
