/*
 * Times a first sync of the same busy account twice, with a bare Matrix client and with the app's
 * `ChatSession`, and reports the ratio. Both talk to a local server that replays one stored
 * answer, so the difference lies in what the client side does with it. `medians` alternates the
 * two, and each run makes a new client and stops it afterwards.
 */
import { createClient, SyncState } from 'matrix-js-sdk';
import { homeserverApp } from '../server/homeserver/app';
import { listen } from '../server/listen';
import { ChatSession } from '../src/session/ChatSession';
import { matrixLogger } from '../src/session/connection/matrixLogger';
import { busyHomeserver, MESSAGES, synced } from './accounts';
import type { Figure } from './figure';
import { medians } from './medians';

const ROUNDS = 31;

/** What the app's session costs over the Matrix library in a first sync, with the list of rooms read at its end. */
export async function firstSync(): Promise<Figure[]> {
  const { hs, ana } = busyHomeserver();
  const app = homeserverApp(hs);
  let answer = '';
  const server = await listen(async (request) => {
    // A sync without `since` is a client's first. Later syncs and other requests go through to the
    // homeserver.
    if (!request.url.includes('/sync?') || request.url.includes('since=')) return app.fetch(request);
    // Cached, since the homeserver's own work isn't measured.
    answer ||= await (await app.fetch(request)).text();
    return new Response(answer, { headers: { 'content-type': 'application/json' } });
  });
  const creds = { ...ana.creds, baseUrl: server.url };
  const { library, session } = await medians(ROUNDS, {
    async library() {
      const start = performance.now();
      const client = createClient({ ...creds, logger: matrixLogger });
      // Listens before the start, or the state could pass unseen and the wait never end.
      const prepared = synced(client, SyncState.Prepared);
      await client.startClient({ initialSyncLimit: MESSAGES, lazyLoadMembers: true });
      await prepared;
      client.getRooms();
      // The clock stops before the client does, so that shutting down isn't counted.
      const ms = performance.now() - start;
      client.stopClient();
      return ms;
    },
    async session() {
      const start = performance.now();
      const session = new ChatSession(creds);
      const prepared = synced(session.client, SyncState.Prepared);
      await session.start();
      await prepared;
      session.rooms();
      const ms = performance.now() - start;
      session.stop();
      return ms;
    },
  });
  await server.stop();
  // 220 ms against 200 ms would give 1.1, which holds.
  return [['first sync with the list of rooms, against the Matrix library alone', session / library, 1.15]];
}
