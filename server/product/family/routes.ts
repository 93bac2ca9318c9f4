/*
 * Mounts five groups of family routes at the root of one app, all built from the same product,
 * through which they share the family records.
 */
import { Hono } from 'hono';
import type { Product } from '../product';
import type { Env } from '../request';
import { decisions } from './decisions';
import { links } from './links';
import { overview } from './overview';
import { supervision } from './supervision';
import { usage } from './usage';

/** The family center. */
export function family(product: Product): Hono<Env> {
  const app = new Hono<Env>();
  for (const routes of [links, overview, decisions, usage, supervision]) app.route('/', routes(product));
  return app;
}
