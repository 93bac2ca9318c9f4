import { Hono } from 'hono';
import type { Homeserver } from './homeserver';
import type { Env } from './session';

/** Server discovery (`.well-known`) for an app that knows only the server's name, or one of its addresses. */
export function discovery(_hs: Homeserver): Hono<Env> {
  return new Hono<Env>().get('/.well-known/matrix/client', (c) => {
    const address = new URL(c.req.url).origin;
    return c.json({ 'm.homeserver': { base_url: address }, 'app.quindaro.entradas': [address] });
  });
}
