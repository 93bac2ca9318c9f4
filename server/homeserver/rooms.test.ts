/*
 * Runs a real client library against a test homeserver to check the rules of rooms: who may do
 * what, what stays visible, and how aliases, the directory and paging behave. The server and the
 * three clients are made once and shared by all tests, so most tests get a room of their own from
 * `shared` and leave the others alone. Refusals are checked by the error code that the client's
 * promise rejects with.
 */
import { createClient, EventType, type MatrixClient, Method, Preset, Visibility } from 'matrix-js-sdk';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { homeserver, person, type TestHomeserver } from '../testing';

let hs: TestHomeserver;
/** Ana creates the rooms; Bia joins them; Caio stays outside. */
let ana: MatrixClient;
let bia: MatrixClient;
let caio: MatrixClient;
beforeAll(async () => {
  hs = await homeserver();
  // `Promise.all` keeps the order of the names, which is what lets the result be taken apart into
  // the three clients.
  [ana, bia, caio] = (await Promise.all(
    ['ana', 'bia', 'caio'].map(async (name) => createClient(await person(hs, name))),
  )) as [MatrixClient, MatrixClient, MatrixClient];
});
afterAll(() => hs.stop());

const id = (matrix: MatrixClient): string => matrix.getSafeUserId();

/**
 * Ana founds the room with level 100 and Bia joins with the default 0. The public preset is what
 * lets Bia in without an invitation; `options` can override it.
 */
async function shared(options = {}): Promise<string> {
  const { room_id: roomId } = await ana.createRoom({ preset: Preset.PublicChat, name: 'Sala', ...options });
  await bia.joinRoom(roomId);
  return roomId;
}

/**
 * The casts admit event types that the library's typings don't know, such as `x.y` below.
 */
const state = (matrix: MatrixClient, roomId: string, type: string, content: object, key = '') =>
  matrix.sendStateEvent(roomId, type as never, content as never, key);

const levels = (matrix: MatrixClient, roomId: string) =>
  matrix.getStateEvent(roomId, EventType.RoomPowerLevels, '') as Promise<{ users: Record<string, number> }>;

/**
 * Returns the newest events first, each as its message body or, lacking one, its type. A deleted
 * message has lost its body and so shows up as its type.
 */
const history = async (matrix: MatrixClient, roomId: string, filter?: object): Promise<string[]> => {
  const query = { dir: 'b', limit: '100', ...(filter && { filter: JSON.stringify(filter) }) };
  const path = `/rooms/${encodeURIComponent(roomId)}/messages`;
  const { chunk } = await matrix.http.authedRequest<{ chunk: { type: string; content: { body?: string } }[] }>(
    Method.Get,
    path,
    query,
  );
  return chunk.map(({ type, content }) => content.body ?? type);
};

// Each row acts in a fresh room where Ana has level 100, Bia has 0 and Caio is no member. The
// second column is the code expected, which tells a lack of permission from a membership that
// doesn't fit the request.
it.each<[string, string, (roomId: string) => Promise<unknown>]>([
  ['an outsider writes', 'M_FORBIDDEN', (room) => caio.sendTextMessage(room, 'oi')],
  ['an outsider reads', 'M_FORBIDDEN', (room) => history(caio, room)],
  ['an outsider invites', 'M_FORBIDDEN', (room) => caio.invite(room, id(caio))],
  ['a member changes the topic', 'M_FORBIDDEN', (room) => bia.setRoomTopic(room, 'meu')],
  ['a member removes the founder', 'M_FORBIDDEN', (room) => bia.kick(room, id(ana))],
  ['a member bans', 'M_FORBIDDEN', (room) => bia.ban(room, id(caio))],
  ['one is made to join', 'M_FORBIDDEN', (room) => state(ana, room, 'm.room.member', { membership: 'join' }, id(caio))],
  ['a banned one is invited', 'M_BAD_STATE', (room) => ana.ban(room, id(bia)).then(() => ana.invite(room, id(bia)))],
  ['a member promotes herself', 'M_FORBIDDEN', (room) => bia.setPowerLevel(room, id(bia), 50)],
  ['a member writes state in the name of another', 'M_FORBIDDEN', (room) => state(ana, room, 'x.y', {}, id(bia))],
  ['somebody who is in is invited', 'M_FORBIDDEN', (room) => ana.invite(room, id(bia))],
  ['somebody who was not banned is unbanned', 'M_BAD_STATE', (room) => ana.unban(room, id(bia))],
  [
    'a level is no whole number',
    'M_BAD_JSON',
    (room) => state(ana, room, 'm.room.power_levels', { users_default: '5' }),
  ],
  [
    'a name leads elsewhere',
    'M_BAD_ALIAS',
    (room) => state(ana, room, 'm.room.canonical_alias', { alias: '#nada:localhost' }),
  ],
  ['a room is forgotten while in it', 'M_UNKNOWN', (room) => bia.forget(room)],
  ['a message is too long', 'M_TOO_LARGE', (room) => ana.sendTextMessage(room, 'x'.repeat(70_000))],
])('refuses when %s', async (_title, errcode, act) => {
  await expect(act(await shared())).rejects.toMatchObject({ errcode });
});

it('goes on syncing for an outsider who forgets a room', async () => {
  // A timeout of 0 makes the server answer at once instead of waiting for news.
  const sync = (since = '') =>
    caio.http.authedRequest<{ next_batch: string }>(Method.Get, '/sync', { timeout: '0', since });
  const { next_batch } = await sync();
  // Caio was never in this room, so forgetting it must leave nothing behind that upsets the sync
  // from his earlier token.
  await caio.forget(await shared());
  expect(await sync(next_batch)).toHaveProperty('next_batch');
});

it('lets nobody hand out or take away as much power as they have', async () => {
  const roomId = await shared();
  await caio.joinRoom(roomId);
  const before = await levels(ana, roomId);
  // Emptying `events` removes the level of 100 that new rooms ask for changing power levels. The
  // `state_default` of 50 then applies, so Bia gets past that check and her refusals come from the
  // values she writes.
  const write = (matrix: MatrixClient, users: Record<string, number>) =>
    state(matrix, roomId, EventType.RoomPowerLevels, { ...before, events: {}, state_default: 50, users });
  const [a, b, c] = [id(ana), id(bia), id(caio)];
  await write(ana, { [a]: 100, [b]: 50, [c]: 50 });
  // Bia has 50 and may not raise anybody to 51.
  await expect(write(bia, { [a]: 100, [b]: 50, [c]: 51 })).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
  // Caio's 50 equals her own level, so she may not lower it either.
  await expect(write(bia, { [a]: 100, [b]: 50, [c]: 0 })).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
  // Leaving Ana out would drop her from 100 to the default, which counts as taking power away.
  await expect(write(bia, { [b]: 50, [c]: 50 })).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
  // Lowering oneself is allowed, even though lowering an equal is not.
  await write(bia, { [a]: 100, [b]: 0, [c]: 50 });
  expect((await levels(ana, roomId)).users[b]).toBe(0);
});

it('keeps creators above all in rooms of version 12', async () => {
  const { room_id: roomId } = await ana.createRoom({
    preset: Preset.TrustedPrivateChat,
    room_version: '12',
    invite: [id(bia)],
  });
  await bia.joinRoom(roomId);
  // In this version the creators' power doesn't come from the levels, so the list of users starts
  // empty. The trusted preset made the invited Bia a creator as well.
  expect((await levels(ana, roomId)).users).toEqual({});
  // Naming the room takes level 50, which Bia has only by being a creator, since the levels don't
  // mention her.
  await bia.setRoomName(roomId, 'nossa');
  // Creators are equals, so not even the founder can remove another one.
  await expect(ana.kick(roomId, id(bia))).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
});

it('empties a deleted message for everybody, and lets only its author or a moderator delete it', async () => {
  const roomId = await shared();
  const { event_id: hers } = await ana.sendTextMessage(roomId, 'segredo');
  // Bia has level 0 and deleting the messages of others takes 50; her own message below needs no
  // such level.
  await expect(bia.redactEvent(roomId, hers)).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
  const { event_id: mine } = await bia.sendTextMessage(roomId, 'engano');
  const { event_id: by } = await bia.redactEvent(roomId, mine, undefined, { reason: 'errei' });
  // The event stays in place with empty content and carries the redaction, including who asked for
  // it and why.
  expect(await ana.fetchRoomEvent(roomId, mine)).toMatchObject({
    content: {},
    unsigned: { redacted_because: { event_id: by, sender: id(bia), content: { reason: 'errei' } } },
  });
  expect(await history(ana, roomId)).not.toContain('engano');
});

it('takes a message that is sent twice with one transaction id once', async () => {
  const roomId = await shared();
  const send = () => ana.sendMessage(roomId, { msgtype: 'm.text', body: 'uma vez' } as never, 'txn-1');
  // The second sending starts after the first was answered, so this is a repetition and not a
  // race.
  expect((await send()).event_id).toBe((await send()).event_id);
  expect((await history(ana, roomId)).filter((body) => body === 'uma vez')).toHaveLength(1);
});

it('shows those who were removed what they had seen, and not what came later', async () => {
  const roomId = await shared();
  const { event_id: said } = await ana.sendTextMessage(roomId, 'antes');
  await ana.kick(roomId, id(bia), 'tchau');
  // The answer is also a thread reply to the earlier message, so that it could leak through the
  // relations as well as through the timeline.
  const answer = { msgtype: 'm.text', body: 'depois', 'm.relates_to': { rel_type: 'm.thread', event_id: said } };
  await ana.sendMessage(roomId, answer as never);
  const seen = await history(bia, roomId);
  expect(seen).toContain('antes');
  // The old message itself must stay readable; only the reply to it has to be missing.
  const about = [bia.fetchRoomEvent(roomId, said), bia.fetchRelations(roomId, said, null, null)];
  expect(JSON.stringify([seen, await Promise.all(about)])).not.toContain('depois');
  await expect(bia.getJoinedRoomMembers(roomId)).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
  await ana.ban(roomId, id(bia));
  await expect(bia.joinRoom(roomId)).rejects.toMatchObject({ errcode: 'M_BAD_STATE' });
  await ana.unban(roomId, id(bia));
  await bia.joinRoom(roomId);
  // Rooms start with shared history, so joining again opens what was said in between.
  expect(await history(bia, roomId)).toContain('depois');
});

it('pages through the kinds of events that are asked for', async () => {
  const roomId = await shared();
  await ana.sendEvent(roomId, 'net.example.topic' as never, { body: 'tópico' } as never);
  await ana.sendTextMessage(roomId, 'conversa');
  expect(await history(bia, roomId, { types: ['net.example.*'] })).toEqual(['tópico']);
  // The pattern covers the room's state events and ordinary messages alike, since those are
  // `m.room.message`, and leaves just the custom event.
  expect(await history(bia, roomId, { not_types: ['m.room.*'] })).toEqual(['tópico']);
});

it('lists public rooms by name and page, and hides the others', async () => {
  // The time in the word keeps rooms from other tests or runs out of the search results.
  const word = `xadrez${Date.now().toString(36)}`;
  const names = [`${word} um`, `${word} dois`, `${word} três`];
  for (const name of names) await ana.createRoom({ name, visibility: Visibility.Public });
  // The preset only lets people join; without public visibility the room isn't listed.
  await ana.createRoom({ name: `${word} secreto`, preset: Preset.PublicChat });
  const find = (since?: string) => bia.publicRooms({ limit: 2, since, filter: { generic_search_term: word } });
  const first = await find();
  const second = await find(first.next_batch);
  expect([...first.chunk, ...second.chunk].map(({ name }) => name).sort()).toEqual(names.sort());
  // Three rooms at two per page make a full page and a last one, which carries no further token.
  expect([first.chunk.length, second.next_batch]).toEqual([2, undefined]);
});

it('finds a room by its alias, for one room only', async () => {
  const name = `sala${Date.now().toString(36)}`;
  const { room_id: roomId } = await ana.createRoom({ preset: Preset.PublicChat, room_alias_name: name });
  expect((await bia.joinRoom(`#${name}:localhost`)).roomId).toBe(roomId);
  await expect(bia.createRoom({ room_alias_name: name })).rejects.toMatchObject({ errcode: 'M_ROOM_IN_USE' });
  await expect(bia.getRoomIdForAlias(`#${name}x:localhost`)).rejects.toMatchObject({ httpStatus: 404 });
});

it('shows a new name in the rooms of its owner', async () => {
  const roomId = await shared();
  await bia.setDisplayName('Beatriz');
  // Polling leaves up to five seconds for the name to reach the room after the profile request was
  // answered.
  await expect
    .poll(() => ana.getStateEvent(roomId, EventType.RoomMember, id(bia)), { timeout: 5_000 })
    .toMatchObject({ displayname: 'Beatriz', membership: 'join' });
});
