/*
 * Joins the safety route groups into one Hono app and closes the rest of the staff prefixes. Hono
 * runs handlers in registration order, so the catch-all stands last and meets just what no group
 * answered.
 */
import { Hono } from 'hono';
import type { Product } from '../product';
import { type Env, Refusal } from '../request';
import { NOT_SERVED } from '../uncalled';
import { operCommands } from './operCommands';
import { reports } from './reports';
import { sanctions } from './sanctions';
import { STAFF_ONLY, staffAudit, staffOf } from './staff';
import { tickets } from './tickets';
import { watch } from './watch';

/** Reports, sanctions and tickets. The staff's other operations, which no screen calls, are refused. */
export function safety(product: Product): Hono<Env> {
  const app = new Hono<Env>();
  for (const routes of [reports, sanctions, tickets, watch, operCommands, staffAudit]) app.route('/', routes(product));
  return app.on(['GET', 'POST', 'PUT', 'DELETE'], ['/v1/oper/*', '/v1/console/*'], (c) => {
    // Staff learn that the operation is not served, others that it is for staff.
    throw new Refusal(403, staffOf(product).has(c.var.me.userId) ? NOT_SERVED : STAFF_ONLY);
  });
}
