import { SyncState } from 'matrix-js-sdk';
import { startHomeserver } from '../server/homeserver/start';
import { ChatSession } from '../src/session/ChatSession';
import { busyHomeserver, synced } from './accounts';
import { medians } from './medians';

const LINES = 400;
const ROUNDS = 15;

/** What a change costs whoever reads the list of rooms and the open conversation again, against reading them first. */
export async function reading(): Promise<Record<string, number>> {
  const { hs, ana, bia, rooms, say } = busyHomeserver();
  const [open = '', other = ''] = rooms;
  for (let n = 0; n < LINES; n += 1) say(open, `mais ${n}`);
  const { url, stop } = await startHomeserver({ hs });
  const put = (path: string, content: object) =>
    fetch(`${url}/_matrix/client/v3/${path}`, {
      method: 'PUT',
      headers: { authorization: `Bearer ${bia.creds.accessToken}` },
      body: JSON.stringify(content),
    });

  let session: ChatSession;
  let flag = false;
  const read = () => {
    const start = performance.now();
    session.rooms();
    session.timeline(open);
    return performance.now() - start;
  };
  const after = async (change: () => unknown) => {
    const arrived = synced(session.client);
    await change();
    await arrived;
    return read();
  };
  const measured = await medians(ROUNDS, {
    async first() {
      session?.stop();
      session = new ChatSession({ ...ana.creds, baseUrl: url });
      const prepared = synced(session.client, SyncState.Prepared);
      await session.start();
      await prepared;
      const timeline = session.client.getRoom(open)!.getLiveTimeline();
      await session.client.paginateEventTimeline(timeline, { backwards: true, limit: LINES });
      return read();
    },
    message: () => after(() => say(open, 'nova')),
    typing: () => {
      flag = !flag;
      return after(() => put(`rooms/${other}/typing/${bia.creds.userId}`, { typing: flag, timeout: 30_000 }));
    },
    presence: () =>
      after(() => put(`presence/${bia.creds.userId}/status`, { presence: flag ? 'online' : 'unavailable' })),
  });
  session!.stop();
  await stop();
  console.info(measured);
  return {
    'reading again after a message, against reading first': measured.message / measured.first,
    'reading again after somebody types elsewhere': measured.typing / measured.first,
    'reading again after a presence': measured.presence / measured.first,
  };
}
