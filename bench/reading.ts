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
  let isOn = false;
  const read = () => {
    const start = performance.now();
    session.rooms();
    session.timeline(open);
    return performance.now() - start;
  };
  const after = async (change: () => unknown, isHere: () => boolean) => {
    session.rooms();
    session.timeline(open);
    await change();
    while (!isHere()) await new Promise((resolve) => setTimeout(resolve, 1));
    return read();
  };
  const { userId } = bia.creds;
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
    message() {
      const { length } = session.client.getRoom(open)!.getLiveTimeline().getEvents();
      const isHere = () => session.client.getRoom(open)!.getLiveTimeline().getEvents().length > length;
      return after(() => say(open, 'nova'), isHere);
    },
    typing() {
      isOn = !isOn;
      const type = () => put(`rooms/${other}/typing/${userId}`, { typing: isOn, timeout: 30_000 });
      return after(type, () => session.client.getRoom(other)!.getMember(userId)!.typing === isOn);
    },
    presence() {
      const presence = isOn ? 'online' : 'unavailable';
      return after(
        () => put(`presence/${userId}/status`, { presence }),
        () => session.client.getUser(userId)!.presence === presence,
      );
    },
  });
  session!.stop();
  await stop();
  return {
    'reading again after a message, against reading first': measured.message / measured.first,
    'reading again after somebody types elsewhere': measured.typing / measured.first,
    'reading again after a presence': measured.presence / measured.first,
  };
}
