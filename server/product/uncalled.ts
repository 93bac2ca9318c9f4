/*
 * Refuses a fixed list of operations with status 501 and one shared text. Each entry is a method
 * with a path, so the same path under a method that isn't listed passes through to whatever else
 * the server has. None of the handlers reads the request or touches any state.
 */
import { Hono } from 'hono';
import { type Env, Refusal } from './request';

/** By method. The list of hidden accounts is asked for by a global operator's menu, which never opens. */
const UNCALLED = {
  GET: [
    '/v1/me',
    '/v1/network',
    '/v1/nicks',
    '/v1/me/follow-policy',
    '/v1/users/hidden',
    '/v1/feed/sugestoes',
    '/v1/noticias',
    '/v1/me/scheduled-repeats',
    '/v1/channels/live',
    '/v1/channels/:room/registry',
    '/v1/channels/:room/social',
    '/v1/permissions/catalog',
    '/v1/channels/:room/roles',
    '/v1/channels/:room/roles/audit',
    '/v1/channels/:room/members/:user/roles',
    '/v1/agents/catalog',
    '/v1/me/agents',
    '/v1/me/surfaces',
    '/v1/apps/:app/deliveries',
    '/v1/apps/:app/rooms/:room/state',
    '/v1/apps/:app/rooms/:room/scores',
    '/v1/tv/youtube/:source/highlights',
    '/v1/radio/now',
    '/v1/rooms/:room/radio',
    '/v1/developer/status',
    '/v1/channels/:room/approvals/:approval',
  ],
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
    '/v1/inbox/:notice',
    '/v1/me/scheduled-repeats/:repeat',
    '/v1/channels/:room/pedidos',
    '/v1/channels/:room/roles/:role',
    '/v1/apps/:app',
    '/v1/apps/:app/rooms/:room/scores',
    '/v1/rooms/:room/radio/listening',
    '/v1/rooms/:room/radio/requests/:request',
  ],
  PATCH: ['/v1/channels/:room/webhooks/:webhook'],
};

/**
 * Exported, so that other code can tell this refusal from others by its exact words.
 */
export const NOT_SERVED = 'este servidor não faz isso';

/** The operations of the API's client that no screen calls. They are refused by name, unlike a wrong address. */
export function uncalled(): Hono<Env> {
  const app = new Hono<Env>();
  // `on` takes the whole list of paths for a method. A parameter such as `:room` stands for one
  // segment, so "/v1/channels/live" and "/v1/channels/:room/roles" don't get in each other's way.
  for (const [method, paths] of Object.entries(UNCALLED))
    app.on(method, paths, () => {
      // 501 says that the address is known but not served, where an address that nothing matches
      // would end in a 404. The error leaves this app unhandled, for the app that mounts it to
      // answer.
      throw new Refusal(501, NOT_SERVED);
    });
  return app;
}
