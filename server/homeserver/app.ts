/*
 * Assembles the homeserver's web application from its route modules, all working on the same
 * Homeserver. A request passes the CORS middleware and then the first matching route. Handlers
 * report failures by throwing, and the error handler here turns them into Matrix error answers.
 */
import { Hono } from 'hono';
import { cors } from 'hono/cors';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { accountData } from './accountData';
import { accounts } from './accounts';
import { delayed } from './delayed';
import { directory } from './directory';
import { discovery } from './discovery';
import { type Homeserver, MatrixError } from './homeserver';
import { keys } from './keys';
import { media } from './media';
import { membership } from './membership';
import { presence } from './presence';
import { profiles } from './profiles';
import { push } from './push';
import { receipts } from './receipts';
import { roomEvents } from './roomEvents';
import type { Env } from './session';
import { sync } from './sync';
import { versions } from './versions';

/** Each returns its routes with their full paths; of two that match a request, the earlier one answers. */
const ROUTES: ((hs: Homeserver) => Hono<Env>)[] = [
  versions,
  discovery,
  accounts,
  sync,
  membership,
  delayed,
  roomEvents,
  receipts,
  accountData,
  push,
  keys,
  media,
  profiles,
  presence,
  directory,
];

export function homeserverApp(hs: Homeserver): Hono<Env> {
  const app = new Hono<Env>();
  // Registered before the routes, since Hono runs handlers in the order of registration. Browsers
  // may keep a preflight answer for 86400 seconds, one day.
  app.use(cors({ origin: '*', maxAge: 86400 }));
  for (const routes of ROUTES) app.route('/', routes(hs));
  app.notFound((c) => c.json({ errcode: 'M_UNRECOGNIZED', error: 'Unrecognized request' }, 404));
  // A MatrixError brings its own status and body. Anything else is logged, and the client learns
  // only that the server failed.
  app.onError((error, c) => {
    if (error instanceof MatrixError) return c.json(error.body, error.status as ContentfulStatusCode);
    console.error(error);
    return c.json({ errcode: 'M_UNKNOWN', error: 'Internal server error' }, 500);
  });
  return app;
}
