import { pause } from '../base/promises';
import '../crypto/engine.testing';
import { afterAll, beforeAll, onTestFinished } from 'vitest';
import { homeserver, person, type TestHomeserver } from '../../server/testing';
import { ProductApi } from '../api/ProductApi';
import type { FriendsState } from '../api/people';
import { localpart } from '../text/nick';
import { ChatSession } from './ChatSession';
import type { FriendsSource } from './people/friends';
import type { Credentials } from './records';

let server: TestHomeserver;
const sessions: ChatSession[] = [];

beforeAll(async () => {
  server = await homeserver();
});
afterAll(async () => {
  for (const session of sessions) session.stop();
  await server.stop();
});

/** The homeserver of this test file. */
export const testServer = (): TestHomeserver => server;

/** A running session of somebody new, or of the person given; it ends with the test file. */
export async function signIn(name?: string | Credentials, entries?: string[]): Promise<ChatSession> {
  const creds = typeof name === 'object' ? name : await person(server, name);
  const session = new ChatSession(creds, entries);
  sessions.push(session);
  await session.start();
  await until(() => session.getStatus() === 'syncing');
  return session;
}

/** Running sessions of new people, one for each name. */
export const signInAll = <const Names extends string[]>(...names: Names) =>
  Promise.all(names.map((name) => signIn(name))) as Promise<unknown> as Promise<{ [At in keyof Names]: ChatSession }>;

export const nick = ({ userId }: ChatSession): string => localpart(userId);

/** A fake product API with these operations; every other request gets an empty answer. */
export const productWith = (operations: object): ProductApi =>
  Object.create(
    new ProductApi(
      'https://api.test',
      () => 'token',
      async () => Response.json({}),
    ),
    Object.getOwnPropertyDescriptors(operations),
  );

/** Polls `check` until it gives something, and returns that. */
export async function until<T>(check: () => T | Promise<T>, limitMs = 30_000): Promise<NonNullable<T>> {
  const end = Date.now() + limitMs;
  for (;;) {
    const result = await check();
    if (result) return result as NonNullable<T>;
    if (Date.now() > end) throw new Error(`waited in vain for ${check}`);
    await pause(10);
  }
}

/** Takes a session offline: its new requests fail. Returns what brings it back. */
export function goAway(session: ChatSession): () => void {
  const { fetch } = globalThis;
  const token = `Bearer ${session.creds.accessToken}`;
  globalThis.fetch = async (request, init) => {
    if (new Headers(init?.headers).get('authorization') === token) throw new TypeError('fetch failed');
    return fetch(request, init);
  };
  return () => {
    globalThis.fetch = fetch;
    session.resume();
  };
}

/** Intercepts a session's requests until the test ends; `send` passes one on to the server. */
export function intercept(
  { creds }: Pick<ChatSession, 'creds'>,
  answer: (address: string, send: () => Promise<Response>) => Promise<Response>,
): void {
  const { fetch } = globalThis;
  onTestFinished(() => void Object.assign(globalThis, { fetch }));
  globalThis.fetch = (request, init) => {
    const isOwn = new Headers(init?.headers).get('authorization') === `Bearer ${creds.accessToken}`;
    return isOwn ? answer(String(request), () => fetch(request, init)) : fetch(request, init);
  };
}

/** Has the homeserver answer the session's pending long poll, so that the next sync begins. */
export async function syncAnew({ client }: ChatSession): Promise<void> {
  await client.setAccountDataRaw('test.sync' as never, { id: client.makeTxnId() } as never);
}

/** Stalls a session's sync while all other requests get through. Returns what lets it go on. */
export async function stallSync(session: ChatSession): Promise<() => void> {
  const { promise: gate, resolve: open } = Promise.withResolvers<void>();
  let isHeld = false;
  onTestFinished(() => open());
  intercept(session, async (address, send) => {
    if (!address.includes('/sync')) return send();
    isHeld = true;
    return gate.then(send);
  });
  await syncAnew(session);
  await until(() => isHeld);
  return open;
}

/** A public channel that `founder` made, with the others in it; `levels` are their power levels. */
export async function channel(founder: ChatSession, others: ChatSession[], levels: number[] = []): Promise<string> {
  const users = Object.fromEntries(others.map(({ userId }, i) => [userId, levels[i] ?? 0]));
  const { room_id: roomId } = await founder.client.createRoom({
    preset: 'public_chat' as never,
    room_version: '11',
    room_alias_name: `${nick(founder)}-${roomCount++}`,
    power_level_content_override: {
      users: { ...users, [founder.userId]: 100 },
      events: { 'm.room.power_levels': 50 },
    },
  });
  for (const other of others) await other.joinRoomId(roomId);
  const isComplete = (session: ChatSession) => session.members(roomId).length === others.length + 1;
  await until(() => [founder, ...others].every(isComplete));
  return roomId;
}
let roomCount = 0;

/** A group: a room without an alias. */
export async function group(founder: ChatSession, ...others: ChatSession[]): Promise<string> {
  const { room_id: roomId } = await founder.client.createRoom({ preset: 'public_chat' as never });
  for (const { client } of others) await client.joinRoom(roomId);
  // The library never matches the local echo of what is sent before the sync has brought the room.
  const isComplete = ({ client }: ChatSession) => client.getRoom(roomId)?.getJoinedMemberCount() === others.length + 1;
  await until(() => [founder, ...others].every(isComplete));
  return roomId;
}

/** Sends a plain message, without what the app does to typed lines, and gives its id. */
export async function say({ client }: ChatSession, roomId: string, body: string, more: object = {}): Promise<string> {
  const { event_id } = await client.sendMessage(roomId, { msgtype: 'm.text', body, ...more } as never);
  return event_id;
}

/** A fake source of friendships: these people, and every request is taken. */
export const friendships = (people: Partial<Record<keyof FriendsState, ChatSession[]>> = {}): FriendsSource => {
  const entries = (sessions: ChatSession[] = []) => sessions.map(({ userId }, at) => ({ user: userId, at }));
  const { friends, incoming, outgoing } = people;
  return {
    friends: async () => ({ friends: entries(friends), incoming: entries(incoming), outgoing: entries(outgoing) }),
    requestFriend: async () => ({}),
    removeFriend: async () => ({}),
  } as FriendsSource;
};

/**
 * Sends many messages in batches, straight to the server and in no certain order. Each batch waits until the reader's
 * sync has brought the one before.
 */
export async function flood(sender: ChatSession, roomId: string, words: string[], reader = sender): Promise<void> {
  const { client, creds } = sender;
  for (let i = 0; i < words.length; i += 30) {
    const sending = words.slice(i, i + 30).map(async (body) => {
      const path = `/_matrix/client/v3/rooms/${roomId}/send/m.room.message/${client.makeTxnId()}`;
      const headers = { authorization: `Bearer ${creds.accessToken}` };
      const content = JSON.stringify({ msgtype: 'm.text', body });
      const answer = await fetch(creds.baseUrl + path, { method: 'PUT', headers, body: content });
      return ((await answer.json()) as { event_id: string }).event_id;
    });
    const ids = await Promise.all(sending);
    await until(() => ids.every((id) => reader.client.getRoom(roomId)!.findEventById(id)));
  }
}

/** So many different words. */
export const numbered = (word: string, count: number) => Array.from({ length: count }, (_, i) => `${word} ${i}`);

/** The texts that people wrote, as a session shows them. */
export const said = (session: ChatSession, roomId: string): string[] =>
  session.timeline(roomId).flatMap(({ kind, body }) => (kind === 'text' ? body : []));

/** The texts of all lines, the app's own included. */
export const bodies = (session: ChatSession, roomId: string): string[] =>
  session.timeline(roomId).map(({ body }) => body);

/** The encrypted direct conversation of two people who are friends. */
export async function friendsTalk(ana: ChatSession, bia: ChatSession): Promise<string> {
  await Promise.all([ana.setFriend(bia.userId, true), bia.setFriend(ana.userId, true)]);
  const roomId = await ana.openDm(bia.userId);
  await until(() => bia.client.getRoom(roomId));
  await bia.acceptInvites();
  await until(() => ana.client.getRoom(roomId)?.getMember(bia.userId)?.membership === 'join');
  return roomId;
}

/** Takes the invitation to a room, as the app does by itself. */
export async function follow(session: ChatSession, roomId: string): Promise<void> {
  await until(() => session.client.getRoom(roomId));
  await session.acceptInvites();
  await until(() => session.room(roomId));
}
