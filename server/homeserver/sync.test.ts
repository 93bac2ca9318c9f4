/*
 * Runs real matrix-js-sdk clients against a homeserver and checks what reaches them through sync.
 * The tests share the server that `beforeAll` starts, except the restart test, which runs its own,
 * and each makes its own people and rooms. A plain `createClient` only sends requests, while a
 * client from `start` also syncs, so expectations read its local copy of the room. As that copy
 * lags behind the server, checks on it are mostly wrapped in `soon`.
 */
import {
  createClient,
  Direction,
  EventType,
  type ISyncResponse,
  type MatrixClient,
  Method,
  Preset,
  ReceiptType,
  RoomMemberEvent,
} from 'matrix-js-sdk';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { client } from '../client';
import { homeserver, person, type TestHomeserver } from '../testing';
import { startHomeserver } from './testing';

let hs: TestHomeserver;
const started: { stop(): void }[] = [];
beforeAll(async () => {
  hs = await homeserver();
});
// The clients stop first, as one that still syncs would go on asking a server that has ended.
afterAll(async () => {
  for (const one of started) one.stop();
  await hs.stop();
});

/**
 * Repeats a check every 20 ms until it no longer throws, and fails with its last error after 15
 * seconds.
 */
const soon = (check: () => unknown) => vi.waitFor(check, { timeout: 15_000, interval: 20 });

/**
 * Has the signature of `client`, but remembers the result in `started`, so that a test that fails
 * midway leaves no syncing client behind.
 */
const start: typeof client = async (who, options) => {
  const matrix = await client(who, options);
  started.push(matrix);
  return matrix;
};

/**
 * Message texts in timeline order. Events without a `body`, such as state events, drop out, and a
 * room the client does not know yet gives an empty list, so `soon` can poll it.
 */
const bodies = (matrix: MatrixClient, roomId: string): string[] =>
  (matrix.getRoom(roomId)?.getLiveTimeline().getEvents() ?? []).flatMap((event) => event.getContent().body ?? []);

it('shows a gap after an absence, and gives back what is missing without a hole or a double', async () => {
  const [ana, caio] = [createClient(await person(hs, 'ana')), createClient(await person(hs, 'caio'))];
  let online = true;
  const bia = await start(await person(hs, 'bia'), {
    lazyLoadMembers: true,
    // Only `/sync` fails while offline; other requests still go through. A `TypeError` is what
    // `fetch` itself rejects with when the network fails.
    fetchFn: (url, init) =>
      online || !String(url).includes('/sync') ? fetch(url, init) : Promise.reject(new TypeError('offline')),
  });
  const { room_id: roomId } = await ana.createRoom({ preset: Preset.PublicChat });
  for (const one of [caio, bia]) await one.joinRoom(roomId);
  await ana.sendTextMessage(roomId, 'm0');
  await soon(() => expect(bodies(bia, roomId)).toEqual(['m0']));
  const room = bia.getRoom(roomId)!;
  // Caio writes nothing, so with lazy loading Bia might not know him. Loading the members first
  // gives her a "join" that becomes stale if the gap hides his leaving.
  await room.loadMembersIfNeeded();
  const isCaioIn = () => room.getMember(caio.getSafeUserId())?.membership === 'join';
  expect(isCaioIn()).toBe(true);

  online = false;
  // He leaves before the 29 messages m1 to m29, which push his leave event out of the short
  // timeline of the next sync. It can then reach Bia only as state.
  await caio.leave(roomId);
  const said = Array.from({ length: 30 }, (_, index) => `m${index}`);
  for (const body of said.slice(1)) await ana.sendTextMessage(roomId, body);
  online = true;
  // Skips the pause that the client makes between attempts after failed syncs.
  bia.retryImmediately();
  await soon(() => expect(bodies(bia, roomId).at(-1)).toBe('m29'));
  // Proves that there was a gap: m9 lies well before the newest few messages, so it may come only
  // by scrolling back.
  expect(bodies(bia, roomId)).not.toContain('m9');
  expect(isCaioIn()).toBe(false);

  // Goes back in pages of 7 until no token is left, which is the start of the room. The exact
  // comparison with `said` then shows a message that is lost or doubled where pages and timeline
  // meet.
  while (room.getLiveTimeline().getPaginationToken(Direction.Backward)) await bia.scrollback(room, 7);
  expect(bodies(bia, roomId)).toEqual(said);
});

it.skipIf(process.env.HOMESERVER)('goes on with its clients after a restart on the same port', async () => {
  const first = await startHomeserver();
  const who = await person(first, 'ana');
  const ana = await start(who);
  const { room_id: roomId } = await ana.createRoom({});
  await soon(() => expect(ana.getRoom(roomId)).toBeTruthy());
  await first.stop();
  // The same port keeps the address that the client already has, and passing `first.hs` on keeps
  // the account, its session and the room.
  const second = await startHomeserver({ port: Number(new URL(first.url).port), hs: first.hs });
  // Node 22 may first try a connection that the restart ended.
  await soon(() => createClient(who).sendTextMessage(roomId, 'de volta'));
  ana.retryImmediately();
  await soon(() => expect(bodies(ana, roomId)).toEqual(['de volta']));
  ana.stop();
  await second.stop();
});

it('names only those who wrote, until all members are asked for', async () => {
  const [ana, bia, caio] = [await person(hs, 'ana'), await person(hs, 'bia'), await person(hs, 'caio')];
  // The name matters: a room without one would send heroes along with their member events, and
  // Caio would be known from the start.
  const { room_id: roomId } = await createClient(ana).createRoom({ preset: Preset.PublicChat, name: 'Sala' });
  for (const one of [bia, caio]) await createClient(one).joinRoom(roomId);
  for (const body of ['um', 'dois', 'três']) await createClient(ana).sendTextMessage(roomId, body);

  // With a limit of 2 the timeline holds "dois" and "três", both from Ana. So her member event
  // comes along, Caio's does not, and the count of 3 can come only from the summary.
  const room = (await start(bia, { lazyLoadMembers: true, initialSyncLimit: 2 })).getRoom(roomId)!;
  expect([ana, caio].map(({ userId }) => room.getMember(userId)?.membership)).toEqual(['join', undefined]);
  expect(room.getJoinedMemberCount()).toBe(3);
  await room.loadMembersIfNeeded();
  expect(room.getMember(caio.userId)?.membership).toBe('join');
});

it('still tells somebody who starts afresh that, and why, they were removed', async () => {
  const [ana, bia] = [createClient(await person(hs, 'ana')), await person(hs, 'bia')];
  const { room_id: roomId } = await ana.createRoom({ preset: Preset.PublicChat });
  await createClient(bia).joinRoom(roomId);
  // Ana is the sender of this leave event. Had Bia left by herself, a first sync would not mention
  // the room unless its filter asked for left rooms.
  await ana.kick(roomId, bia.userId, 'tchau');
  const room = (await start(bia)).getRoom(roomId);
  expect(room?.getMember(bia.userId)?.events.member?.getContent()).toMatchObject({
    membership: 'leave',
    reason: 'tchau',
  });
});

it('tells others who types and has read, but keeps private receipts', async () => {
  const [ana, bia] = [await start(await person(hs, 'ana')), await start(await person(hs, 'bia'))];
  const { room_id: roomId } = await ana.createRoom({ preset: Preset.PublicChat });
  await bia.joinRoom(roomId);
  const { event_id: first } = await ana.sendTextMessage(roomId, 'um');
  const { event_id: second } = await ana.sendTextMessage(roomId, 'dois');
  await soon(() => expect(bodies(bia, roomId)).toEqual(['um', 'dois']));
  const typing: boolean[] = [];
  ana.on(RoomMemberEvent.Typing, (_event, member) => typing.push(member.typing));
  // `true` leaves out the receipts that the client makes up by itself, so only what the server
  // sent counts.
  const read = (matrix: MatrixClient) => matrix.getRoom(roomId)!.getEventReadUpTo(bia.getSafeUserId(), true);
  const events = bia.getRoom(roomId)!.getLiveTimeline().getEvents();
  const receipt = (eventId: string, type: ReceiptType) =>
    bia.sendReadReceipt(events.find((event) => event.getId() === eventId)!, type, true);

  await receipt(first, ReceiptType.Read);
  await soon(() => expect(read(ana)).toBe(first));
  const news = (query = {}) => ana.http.authedRequest<ISyncResponse>(Method.Get, '/sync', query);
  // The token is taken after the public receipt and before the private one, so the next answer
  // could contain nothing in this room but the private receipt. Without a timeout that answer
  // comes at once, even when empty.
  const { next_batch: since } = await news();
  await receipt(second, ReceiptType.ReadPrivate);
  expect((await news({ since })).rooms?.join ?? {}).toEqual({});
  await bia.sendTyping(roomId, true, 5_000);
  await soon(() => expect(typing).toEqual([true]));
  await bia.sendTyping(roomId, false, 0);
  await soon(() => expect(typing).toEqual([true, false]));
  // Checked last on purpose: the typing notices came by later syncs, so a private receipt passed
  // on to Ana would have arrived by now.
  expect(read(ana)).toBe(first);
});

it('keeps somebody busy while they sync, and shows it to those who share a room', async () => {
  const [ana, bia] = [await start(await person(hs, 'ana')), await start(await person(hs, 'bia'))];
  const { room_id: roomId } = await ana.createRoom({ preset: Preset.PublicChat });
  await bia.joinRoom(roomId);
  const status = `/presence/${encodeURIComponent(ana.getSafeUserId())}/status`;
  await ana.http.authedRequest(Method.Put, status, undefined, { presence: 'org.matrix.msc3026.busy' });
  // The message ends the sync that may already be waiting, and Ana's client begins another after
  // the status was set. That request must not turn "busy" back into "online".
  await ana.sendTextMessage(roomId, 'a sync of her own comes after this');
  await soon(() => expect(bodies(ana, roomId)).toHaveLength(1));
  await soon(() => expect(bia.getUser(ana.getSafeUserId())?.presence).toBe('org.matrix.msc3026.busy'));
});

it('brings account data and tags to the other devices', async () => {
  const who = await person(hs);
  // Both clients use one login, so what one of them sets can reach the other only through its own
  // sync.
  const [one, other] = [await start(who), await start(who)];
  const { room_id: roomId } = await one.createRoom({});
  await soon(() => expect(other.getRoom(roomId)).toBeTruthy());
  await one.setRoomTag(roomId, 'm.favourite', { order: 0.5 });
  await one.setAccountData(EventType.Direct, { [who.userId]: [roomId] });
  await soon(() => expect(other.getRoom(roomId)?.tags).toEqual({ 'm.favourite': { order: 0.5 } }));
  await soon(() => expect(other.getAccountData(EventType.Direct)?.getContent()).toEqual({ [who.userId]: [roomId] }));
});
