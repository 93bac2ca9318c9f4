import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Hono } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import { fillDemo } from './demo';
import { homeserverApp } from './homeserver/app';
import { randomId } from './homeserver/events';
import { Homeserver } from './homeserver/homeserver';
import { createAccount, SERVICE_NAMES } from './homeserver/identity';
import { type Listening, listen } from './listen';
import { productApp } from './product/app';
import type { Product } from './product/product';

export interface ServerOptions {
  /** 0 takes a free one. */
  port?: number;
  /** The folder of the exported web app. */
  page?: string;
  /** Fills the servers with the people, channels and talks of `demo.ts`. */
  demo?: boolean;
  /** Gets the codes that would go out by e-mail or phone; the console without it. */
  log?: (line: string) => void;
}

export interface RunningServers extends Listening {
  hs: Homeserver;
  product: Product;
}

/** A file of the exported web app; every path without an ending is one of its screens. */
async function file(folder: string, path: string): Promise<Response> {
  const name = /\.\w+$/.test(path) ? path : 'index.html';
  const content = await readFile(join(folder, join('/', name))).catch(() => null);
  const type = getMimeType(name) ?? 'application/octet-stream';
  return content ? new Response(content, { headers: { 'content-type': type } }) : new Response(null, { status: 404 });
}

/** The homeserver, the product API and the web app at one address. */
export async function startServers({ port, page, demo, log }: ServerOptions = {}): Promise<RunningServers> {
  const hs = new Homeserver();
  const chat = homeserverApp(hs);
  const servicePassword = randomId();
  for (const name of SERVICE_NAMES) createAccount(hs, name, servicePassword);
  const { app: api, product } = await productApp({
    homeserver: 'http://homeserver',
    servicePassword,
    send: async (...request) => chat.fetch(new Request(...request)),
    log,
  });

  const app = new Hono().all('/v1/*', (c) => api.fetch(c.req.raw));
  for (const path of ['/_matrix/*', '/.well-known/*']) app.all(path, (c) => chat.fetch(c.req.raw));
  if (page) app.get('*', (c) => file(page, c.req.path));

  const listening = await listen(app.fetch, port);
  const endDemo = demo ? await fillDemo({ hs, product, url: listening.url }) : undefined;
  const stop = async () => {
    await endDemo?.();
    await listening.stop();
  };
  return { ...listening, stop, hs, product };
}
