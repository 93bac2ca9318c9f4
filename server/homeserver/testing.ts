import { type Listening, listen } from '../listen';
import { homeserverApp } from './app';
import { Homeserver } from './homeserver';

interface Options {
  /** 0 picks a free port. */
  port?: number;
  /** The state of an earlier run; a new and empty homeserver when absent. */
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
