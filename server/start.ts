import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Hono } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import { Clock } from './clock';
import { fillDemo } from './demo';
import { openNeighbours } from './demo/partners';
import { wakeFriends } from './demo/people';
import { staffAnswers } from './demo/safety';
import { homeserverApp } from './homeserver/app';
import { randomId } from './homeserver/events';
import { Homeserver } from './homeserver/homeserver';
import { openServiceAccounts } from './homeserver/identity';
import { ircRelay, type RelayOptions } from './irc/relay';
import { type Listening, listen } from './listen';
import { MEDIA_PATHS, type MediaServer, mediaServer } from './media/server';
import { type ProductOptions, productApp } from './product/app';
import { type MediaSettings, mediaRoomsOf } from './product/calls/mediaRooms';
import { answer } from './product/checks';
import { PUSH_GATEWAY } from './product/notify/pushes';
import type { Product, PushService } from './product/product';
import { Storage, type StorageOptions } from './storage';

export interface ServerOptions extends StorageOptions {
  /** 0 picks a free port. */
  port?: number;
  /** The folder of the exported web app. */
  page?: string;
  /** The app's origin, when it isn't `page` that is served. */
  appOrigin?: string;
  /** Fills servers that have nothing saved with the people, channels and talks of `demo.ts`. */
  demo?: boolean;
  /** Receives the codes that would go out by e-mail or SMS; the console by default. */
  log?: (line: string) => void;
  /** Delivers push messages to phones; without it they go nowhere. */
  push?: PushService;
  /** A LiveKit server in place of our own. */
  livekit?: MediaSettings;
  /** Enables the WebSocket relay to partner networks for browsers. The demo always has it. */
  relay?: RelayOptions;
}

export interface RunningProduct extends Listening {
  product: Product;
  media: MediaServer;
  clock: Clock;
}

export interface RunningServers extends RunningProduct {
  hs: Homeserver;
}

interface Data {
  homeserver?: object;
  product?: object;
}

const storageOf = ({ data, fresh }: StorageOptions) => (data ? new Storage<Data>(data, fresh) : undefined);

/** A file of the exported web app; every path without an ending is one of its screens. */
async function file(folder: string, path: string): Promise<Response> {
  const name = /\.\w+$/.test(path) ? path : 'index.html';
  const content = await readFile(join(folder, join('/', name))).catch(() => null);
  if (!content) return new Response(null, { status: 404 });
  const type = getMimeType(name) ?? 'application/octet-stream';
  // What has its hash in its name never changes, and a browser keeps it compiled.
  const keep = /[-.][\da-f]{32}\./.test(name) ? 'max-age=31536000, immutable' : 'no-cache';
  return new Response(content, { headers: { 'content-type': type, 'cache-control': keep } });
}

/** Listens with `app`, the product API and the media server at one address. */
async function listenWith(
  app: Hono,
  api: Pick<Hono, 'fetch'>,
  product: Product,
  { port, page, livekit, demo, relay }: ServerOptions,
) {
  const media = mediaServer();
  for (const path of ['/v1/*', PUSH_GATEWAY]) app.all(path, (c) => api.fetch(c.req.raw));
  for (const path of MEDIA_PATHS) app.all(path, (c) => media.app.fetch(c.req.raw));
  if (page) app.get('*', (c) => file(page, c.req.path));
  const sockets = { ...media.sockets, ...((relay || demo) && ircRelay(product, relay ?? {})) };
  const { url, stop } = await listen(app.fetch, port, sockets);
  mediaRoomsOf(product).use(livekit ?? { url, apiKey: media.apiKey, apiSecret: media.apiSecret });
  return {
    url,
    media,
    stop() {
      media.closeRooms();
      return stop();
    },
  };
}

/** The homeserver, the product API, the media server and the web app at one address. */
export async function startServers(options: ServerOptions = {}): Promise<RunningServers> {
  const { demo, log, push, appOrigin } = options;
  const storage = storageOf(options);
  const clock = new Clock();
  const hs = Object.assign(new Homeserver(clock, storage?.found?.homeserver), { appOrigin });
  const chat = homeserverApp(hs);
  const servicePassword = randomId();
  openServiceAccounts(hs, servicePassword);
  const { app: api, product } = await productApp({
    homeserver: 'http://homeserver',
    servicePassword,
    send: async (...request) => chat.fetch(new Request(...request)),
    log,
    push,
    clock,
    earlier: storage?.found?.product,
  });
  hs.ask = (question) => answer(product, question);

  const app = new Hono();
  for (const path of ['/_matrix/client/*', '/_matrix/media/*', '/.well-known/*'])
    app.all(path, (c) => chat.fetch(c.req.raw));
  const listening = await listenWith(app, api, product, options);
  const running = { ...listening, hs, product, clock };
  const closeNeighbours = demo ? await openNeighbours(product) : undefined;
  if (demo && !storage?.found) await fillDemo(running);
  const silence = demo ? wakeFriends(running) : undefined;
  if (demo) staffAnswers(product);
  const endSaving = storage?.keep(() => ({ homeserver: hs.data(), product: product.data() }));
  clock.start();
  const stop = async () => {
    await silence?.();
    await closeNeighbours?.();
    await clock.stop();
    await listening.stop();
    endSaving?.();
  };
  return { ...running, stop };
}

/** The product API and the media server beside an external homeserver, which has its own clock and asks nothing. */
export async function startProduct(
  options: Omit<ServerOptions, 'page' | 'demo'> & Pick<ProductOptions, 'homeserver' | 'servicePassword'>,
): Promise<RunningProduct> {
  const storage = storageOf(options);
  const clock = new Clock();
  const { app, product } = await productApp({ ...options, clock, earlier: storage?.found?.product });
  const listening = await listenWith(new Hono(), app, product, options);
  const endSaving = storage?.keep(() => ({ product: product.data() }));
  clock.start();
  const stop = async () => {
    await clock.stop();
    await listening.stop();
    endSaving?.();
  };
  return { ...listening, product, clock, stop };
}
