import { type Listening, listen } from '../listen';
import { homeserverApp } from './app';
import { Homeserver } from './homeserver';

interface Options {
  /** 0 takes a free one. */
  port?: number;
  /** What an earlier run left, to go on with; a new and empty homeserver without it. */
  hs?: Homeserver;
}

export async function startHomeserver({
  port,
  hs = new Homeserver(),
}: Options = {}): Promise<Listening & { hs: Homeserver }> {
  const { url, stop } = await listen(homeserverApp(hs).fetch, port);
  hs.clock.start();
  return { hs, url, stop: () => hs.clock.stop().then(stop) };
}
