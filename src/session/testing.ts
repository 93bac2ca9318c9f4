import '../crypto/testEngine';
import { afterAll, beforeAll } from 'vitest';
import { homeserver, person, type TestHomeserver } from '../../server/testing';
import { ProductApi } from '../api/ProductApi';
import { localpart } from '../text/nick';
import { ChatSession } from './ChatSession';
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

/** A product API that knows these operations; to all else it answers nothing. */
export const productWith = (operations: object): ProductApi =>
  Object.create(
    new ProductApi(
      'https://api.test',
      () => 'token',
      async () => Response.json({}),
    ),
    Object.getOwnPropertyDescriptors(operations),
  );

/** Waits until `check` gives something, and returns it. */
export async function until<T>(check: () => T | Promise<T>, limitMs = 10_000): Promise<NonNullable<T>> {
  const end = Date.now() + limitMs;
  for (;;) {
    const result = await check();
    if (result) return result as NonNullable<T>;
    if (Date.now() > end) throw new Error(`waited in vain for ${check}`);
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
}

/** Cuts a session's connection, as far as new requests go; what it gives back mends it. */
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

/** A plain conversation that is no channel. */
export async function group(founder: ChatSession, ...others: ChatSession[]): Promise<string> {
  const { room_id: roomId } = await founder.client.createRoom({ preset: 'public_chat' as never });
  for (const { client } of others) await client.joinRoom(roomId);
  await until(() => founder.client.getRoom(roomId)?.getJoinedMemberCount() === others.length + 1);
  return roomId;
}

/** Sends a message with these words, and gives its id. */
export async function say({ client }: ChatSession, roomId: string, body: string): Promise<string> {
  const { event_id } = await client.sendMessage(roomId, { msgtype: 'm.text', body } as never);
  return event_id;
}

/** Sends messages with these words all at once, in no certain order and past the client. */
export const flood = ({ creds }: ChatSession, roomId: string, words: string[]) =>
  Promise.all(
    words.map((body, i) =>
      fetch(`${creds.baseUrl}/_matrix/client/v3/rooms/${roomId}/send/m.room.message/${i}${Math.random()}`, {
        method: 'PUT',
        headers: { authorization: `Bearer ${creds.accessToken}` },
        body: JSON.stringify({ msgtype: 'm.text', body }),
      }),
    ),
  );

/** So many different words. */
export const numbered = (word: string, count: number) => Array.from({ length: count }, (_, i) => `${word} ${i}`);

/** The texts that people wrote, as a session shows them. */
export const said = (session: ChatSession, roomId: string): string[] =>
  session.timeline(roomId).flatMap(({ kind, body }) => (kind === 'text' ? body : []));

/** The encrypted direct conversation of two people who are friends. */
export async function friendsTalk(ana: ChatSession, bia: ChatSession): Promise<string> {
  await Promise.all([ana.setFriend(bia.userId, true), bia.setFriend(ana.userId, true)]);
  const roomId = await ana.openDm(bia.userId);
  await until(() => bia.client.getRoom(roomId));
  await bia.acceptInvites();
  await until(() => ana.client.getRoom(roomId)?.getMember(bia.userId)?.membership === 'join');
  return roomId;
}
