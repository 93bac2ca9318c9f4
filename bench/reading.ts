/*
 * Compares a first reading of the room list and a timeline with readings after a small change.
 * `first` starts a new session against a local homeserver, and the other measurements reuse that
 * session, each making a change through the server and waiting until the client knows of it. Only
 * `read` is timed, not the network or the waiting. Each figure is a ratio of medians, and the
 * lower it is, the more the cache has spared.
 */
import { SyncState } from 'matrix-js-sdk';
import { startHomeserver } from '../server/homeserver/testing';
import { pause } from '../src/base/promises';
import { ChatSession } from '../src/session/ChatSession';
import { busyHomeserver, synced } from './accounts';
import type { Figure } from './figure';
import { median, medians } from './medians';

const LINES = 400;
const ROUNDS = 15;
/** Changes in each round: one reading takes a fraction of a millisecond, too short to be timed alone. */
const CHANGES = 9;

/**
 * Reading the list of rooms and the open conversation again after a change, when the rest comes from the cache, against
 * reading them for the first time.
 */
export async function reading(): Promise<Figure[]> {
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

  // Replaced by `first` in each round and shared by the other measurements, so `first` has to run
  // before them.
  let session: ChatSession;
  const read = () => {
    const start = performance.now();
    session.rooms();
    session.timeline(open);
    return performance.now() - start;
  };
  /** `change` resolves to what tells whether the change has arrived. */
  const after = (change: () => Promise<() => boolean>) => async () => {
    // The median of nine single readings stands for the round, so one slow reading doesn't distort
    // it.
    const times: number[] = [];
    while (times.length < CHANGES) {
      const isHere = await change();
      while (!isHere()) await pause(1);
      times.push(read());
    }
    return median(times);
  };
  const { userId } = bia.creds;
  const measured = await medians(ROUNDS, {
    async first() {
      session?.stop();
      session = new ChatSession({ ...ana.creds, baseUrl: url });
      const prepared = synced(session.client, SyncState.Prepared);
      await session.start();
      await prepared;
      // Loads older lines into the timeline before the reading, so that it covers a long
      // conversation and not just what the first sync brought.
      const timeline = session.client.getRoom(open)!.getLiveTimeline();
      await session.client.paginateEventTimeline(timeline, { backwards: true, limit: LINES });
      return read();
    },
    message: after(async () => {
      const lines = () => session.client.getRoom(open)!.getLiveTimeline().getEvents().length;
      // Counted before the message is sent: counted later, the message could already be included,
      // and the wait would never end.
      const before = lines();
      say(open, 'nova');
      return () => lines() > before;
    }),
    typing: after(async () => {
      const bias = session.client.getRoom(other)!.getMember(userId)!;
      // Flips the present state, since sending the same state again would give no change to wait
      // for. It happens in the other room, so the open timeline has no new line.
      const typing = !bias.typing;
      await put(`rooms/${other}/typing/${userId}`, { typing, timeout: 30_000 });
      return () => bias.typing === typing;
    }),
    presence: after(async () => {
      const known = () => session.client.getUser(userId)!.presence;
      const presence = known() === 'online' ? 'unavailable' : 'online';
      await put(`presence/${userId}/status`, { presence });
      return () => known() === presence;
    }),
  });
  // The client stops before its server does, so that it doesn't go on syncing with a server that
  // is gone.
  session!.stop();
  await stop();
  return [
    ['reading again after a message, against reading first', measured.message / measured.first, 0.05],
    ['reading again after somebody types elsewhere', measured.typing / measured.first, 0.01],
    ['reading again after a presence', measured.presence / measured.first, 0.01],
  ];
}
