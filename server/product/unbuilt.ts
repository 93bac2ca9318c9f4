/*
 * Answers for parts of the product API that have no implementation here, from two tables. Reads in
 * the first table get a fixed, mostly empty reply of the shape given there, so a screen can show
 * that there is nothing; the operations in the second are refused. The same address can stand in
 * both: GET /v1/nicks gives an empty list, while POST /v1/nicks is refused.
 */
import { Hono } from 'hono';
import { type Env, Refusal } from './request';

/** What the app may ask already: there is nothing yet. */
const EMPTY = {
  '/v1/network': {},
  '/v1/nicks': { nicks: [] },
  '/v1/me/follow-policy': { who: 'todos' },
  '/v1/users/hidden': { users: [] },
  '/v1/presence/apps': { apps: {} },

  '/v1/feed/sugestoes': {},
  '/v1/noticias': { noticias: [] },
  '/v1/me/scheduled-repeats': { repeats: [] },

  '/v1/channels/live': { channels: [] },
  '/v1/channels/:room/registry': {},
  '/v1/channels/:room/social': {},
  '/v1/permissions/catalog': {},
  '/v1/channels/:room/roles': { native: [], roles: [] },
  '/v1/channels/:room/roles/audit': { entries: [] },
  '/v1/channels/:room/members/:user/roles': { roles: [] },
  '/v1/agents/catalog': { agents: [] },
  '/v1/me/agents': { groups: [] },

  '/v1/me/surfaces': {},
  '/v1/apps/:app/deliveries': { deliveries: [] },
  '/v1/apps/:app/rooms/:room/state': {},
  '/v1/apps/:app/rooms/:room/scores': {},
  '/v1/tv/youtube/:source/highlights': { highlights: [] },
  '/v1/radio/now': {},
  '/v1/rooms/:room/radio': {},

  '/v1/developer/status': {},
};

/** What nobody can do yet, by method. */
const REFUSED = {
  PUT: [
    '/v1/me/follow-policy',
    '/v1/channels/:room/roles/:role',
    '/v1/channels/:room/roles-settings',
    '/v1/channels/:room/members/:user/roles',
    '/v1/apps/:app',
    '/v1/apps/:app/rooms/:room/state',
  ],
  POST: [
    '/v1/nicks',
    '/v1/inbox',
    '/v1/me/scheduled-repeats',
    '/v1/channels/:room/deletion',
    '/v1/channels/:room/events/:event/announce',
    '/v1/channels/:room/approvals/:approval',
    '/v1/channels/:room/roles',
    '/v1/channels/:room/webhooks/:webhook/regenerate',
    '/v1/channels/:room/agents/:agent/link',
    '/v1/apps',
    '/v1/apps/preview',
    '/v1/apps/:app/frame',
    '/v1/apps/:app/invoke',
    '/v1/apps/:app/bot/send',
    '/v1/apps/:app/store',
    '/v1/apps/:app/emit',
    '/v1/apps/:app/secret',
    '/v1/apps/:app/deliveries/:delivery/retry',
    '/v1/apps/:app/webhook/test',
    '/v1/apps/:app/rooms/:room/rounds',
    '/v1/apps/:app/rooms/:room/rounds/:round/close',
    '/v1/rooms/:room/radio/listening',
    '/v1/rooms/:room/radio/requests',
    '/v1/developer/apply',
  ],
  DELETE: [
    '/v1/nicks/:nick',
    '/v1/me/scheduled-repeats/:repeat',
    '/v1/channels/:room/pedidos',
    '/v1/channels/:room/roles/:role',
    '/v1/apps/:app',
    '/v1/apps/:app/rooms/:room/scores',
    '/v1/rooms/:room/radio/listening',
    '/v1/rooms/:room/radio/requests/:request',
  ],
  GET: ['/v1/channels/:room/approvals/:approval'],
  PATCH: ['/v1/channels/:room/webhooks/:webhook'],
};

/** Lets the app run before everything that it can ask is built: all that is missing stands here. */
export function unbuilt(): Hono<Env> {
  // Hono lets the handler that was registered first answer, so real routes mounted before this app
  // take precedence over its entries.
  const app = new Hono<Env>();
  // The replies are constants: the values of `:room`, `:app` and the like are not looked at, so an
  // unknown channel gets the same empty reply as a known one.
  for (const [path, reply] of Object.entries(EMPTY)) app.get(path, (c) => c.json(reply));
  for (const [method, paths] of Object.entries(REFUSED))
    app.on(method, paths, () => {
      // Thrown, not returned: this app has no error handler of its own, so the app that mounts it
      // must turn the refusal into a reply.
      throw new Refusal(404, 'este servidor ainda não faz isso');
    });
  return app;
}
