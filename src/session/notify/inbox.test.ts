/*
 * Signs users in to a test homeserver and compares what one user's inbox gathers with what the
 * others did. Mentions, requests, channel events and the product API's notices go through the same
 * load, while the user's own marks are kept in account data. Changes by others arrive through the
 * sync, so the tests wait with `until` before they read. Further tests cover simultaneous changes,
 * the server's clock and the number of requests that a load makes.
 */
import { MatrixEvent } from 'matrix-js-sdk';
import { expect, it } from 'vitest';
import { person } from '../../../server/testing';
import { DAY } from '../../base/calendar';
import { CHANNEL_EVENT_TYPE } from '../../community/events';
import type { InboxNotice } from '../../notify/inboxItems';
import { localpart } from '../../text/nick';
import { PRIVATE_TO } from '../lines/privateReplies';
import {
  channel,
  flood,
  friendships,
  intercept,
  numbered,
  say,
  signIn,
  signInAll,
  testServer,
  until,
} from '../testing';

it('gathers mentions, also those that only the homeserver still knows', async () => {
  const bia = await signIn('bia');
  const account = await person(testServer(), 'ana');
  const name = localpart(account.userId);
  const { room_id } = await bia.client.createRoom({ name: 'Turma', invite: [account.userId] });
  const before = await signIn(account);
  await before.acceptInvites();
  before.stop();

  // The expected body is `oi` and the name alone: `mentionIn` strips the quoted lines and the
  // control characters.
  const old = await say(bia, room_id, `> <@x:y> antes\n\n\x02oi\x02 ${name}`);
  const mentions = { 'm.mentions': { user_ids: [account.userId] } };
  // It names Ana in `m.mentions` but is addressed to somebody else, so it must not be listed. One
  // such line goes out before the flood and one after it, to cover what is loaded as well as what
  // only the homeserver's notifications hold.
  await say(bia, room_id, 'só para outros', { ...mentions, [PRIVATE_TO]: ['@caio:x'] });
  // Pushes the old mention out of what the next sign-in loads, so that it can come only from
  // `/notifications`.
  await flood(bia, room_id, numbered('conversa', 41));
  const recent = await say(bia, room_id, `e aí, ${name}?`);
  const edit = { msgtype: 'm.text', body: `e aí, ${name}?` };
  // An edit is an event with an id of its own. It must not add a second mention beside the message
  // that it replaces.
  await say(bia, room_id, `* ${edit.body}`, {
    'm.new_content': edit,
    'm.relates_to': { rel_type: 'm.replace', event_id: recent },
  });
  await say(bia, room_id, 'e isto também', { ...mentions, [PRIVATE_TO]: ['@caio:x'] });

  const ana = await signIn(account);
  ana.setAppBots([bia.userId]);
  await until(() => ana.timeline(room_id).some(({ id }) => id === recent));
  expect(await ana.inboxMentions()).toMatchObject([
    { eventId: recent, roomId: room_id, roomName: 'Turma', sender: bia.userId, body: `e aí, ${name}?`, dm: true },
    { eventId: old, roomId: room_id, roomName: 'Turma', senderName: bia.myName(), body: `oi ${name}`, dm: true },
  ]);
  // Blocking only filters what is read and archives nothing, so both mentions return once it is
  // lifted.
  await ana.setBlocked(bia.userId, true);
  expect(await ana.inboxMentions()).toEqual([]);
  await ana.setBlocked(bia.userId, false);
  expect(await ana.inboxMentions()).toHaveLength(2);

  const unnamed = await say(bia, room_id, 'gente', mentions);
  await until(() => ana.timeline(room_id).some(({ id }) => id === unnamed));
  expect(await ana.inboxMentions()).toHaveLength(3);
  const { ts } = ana.timeline(room_id).find(({ id }) => id === unnamed)!;
  // Only mentions from `ts` on count as read in the room, so the two older ones stay out of
  // `done`.
  await ana.inboxDismissSeenMentions(room_id, ts);
  expect(ana.inboxState().done).toEqual([`mention:${unnamed}`]);
  await ana.clear(room_id);
  await until(() => ana.clearedAt(room_id));
  expect(await ana.inboxMentions()).toEqual([]);
});

it('lists who wants something of the user', async () => {
  const [ana, bia, caio, dora] = await signInAll('ana', 'bia', 'caio', 'dora');
  const alias = `sala-${localpart(bia.userId)}`;
  const room = await bia.client.createRoom({ room_alias_name: alias, invite: [ana.userId] });
  // Without an alias the room is no channel, and the invitation to it gives no `invite` item
  // below.
  await bia.client.createRoom({ name: 'grupo', invite: [ana.userId] });
  const talk = await caio.client.createRoom({ is_direct: true, invite: [ana.userId] });
  await until(() => ana.inviteKey().split('|').length === 3);
  await ana.refreshFriends(friendships({ incoming: [dora] }));
  await until(() => ana.rooms().length === 2);

  const party = { title: 'Festa', starts: Date.now() + 60_000 };
  const { event_id } = await bia.client.sendEvent(room.room_id, CHANNEL_EVENT_TYPE as never, party as never);
  const notice = { id: 'n', app_id: 'a', title: 'Aviso', at: 3 };
  const items = await ana.inbox({ inbox: async () => [notice] });
  // Compared as an object by key, since the order of the items doesn't matter here. Events and
  // notices have no `who`.
  expect(Object.fromEntries(items.map(({ key, who }) => [key, who?.name]))).toEqual({
    [`contact:${talk.room_id}`]: caio.myName(),
    [`invite:${room.room_id}`]: bia.myName(),
    [`friend:${dora.userId}`]: dora.myName(),
    [`event:${event_id}`]: undefined,
    'app:n': undefined,
  });

  await ana.setBlocked(bia.userId, true);
  // The request never settles, so the load goes on after `NOTICES_MS`, five seconds, and shows the
  // notice cached by the load before. The invitation and the event from Bia's channel are gone
  // because she is blocked.
  const whileItHangs = await ana.inbox({ inbox: () => new Promise(() => {}) });
  expect(whileItHangs.map(({ kind }) => kind).sort()).toEqual(['app', 'contact', 'friend']);
});

it('keeps what was archived at the same time', async () => {
  const ana = await signIn();
  // Each change has to build on the result of the one before; written from the same old state,
  // they would lose each other's keys. `seen` only moves forward, so 5 doesn't undo 7.
  await Promise.all([ana.inboxArchive('a'), ana.inboxArchive('b'), ana.inboxSeen(7), ana.inboxSeen(5)]);
  expect(ana.inboxState()).toEqual({ seen: 7, done: ['a', 'b'], excluidos: [] });
  await ana.inboxArchive('a', false);
  expect(ana.inboxState().done).toEqual(['b']);
});

it('counts as seen what the server dated by now, also where the device is slow', async () => {
  const ana = await signIn();
  // Two minutes ahead of the device, as if its clock were slow. An `age` of 0 tells that the
  // server dated the event just now.
  const ts = Date.now() + 120_000;
  const hear = (sender: string, origin_server_ts: number) =>
    ana.followClock(new MatrixEvent({ sender, origin_server_ts, unsigned: { age: 0 } }));
  hear(ana.userId, ts);
  // Dated by the clocks of others.
  hear(ana.userId.replace(/^[^:]*/, '@vorlabridge'), ts - DAY);
  hear('@bia:outro.example', ts + DAY);
  await ana.inboxSeen();
  // The two bounds catch both foreign clocks: the bridge's would pull the time back a day, and
  // that of the other homeserver would push it a day ahead.
  expect(ana.inboxState().seen).toBeGreaterThanOrEqual(ts);
  expect(ana.inboxState().seen).toBeLessThan(ts + DAY);
});

it("follows a channel's events without asking for them again", async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  // As many channels as `inboxEvents` reads by default, so a load that asked for each one anew
  // would show up clearly in the count.
  const rooms = await Promise.all(Array.from({ length: 30 }, () => channel(bia, [ana])));
  const roomId = rooms[0]!;
  // The first load reads the channels' events; only requests after it are counted.
  await ana.inbox();
  let asked = 0;
  intercept(ana, (address, send) => {
    if (/\/(messages|notifications)\?/.test(address)) asked += 1;
    return send();
  });
  const reminders: InboxNotice[] = [];
  const loadAfter = async (change: Promise<string>) => {
    const known = await ana.inboxKey();
    const id = await change;
    await until(() => ana.client.getRoom(roomId)!.findEventById(id));
    // Leaves out what was asked while waiting for the change. The second `inboxKey` below still
    // counts.
    asked = 0;
    // The channel's header asks at the same time.
    const [items] = await Promise.all([ana.inbox({ inbox: async () => reminders }), ana.channelEvents(roomId)]);
    const isTold = known !== (await ana.inboxKey());
    return [items.map(({ kind }) => kind), asked, isTold];
  };
  const made = bia.client.sendEvent(
    roomId,
    CHANNEL_EVENT_TYPE as never,
    { title: 'Festa', starts: Date.now() } as never,
  );
  // The one request is that for `/notifications`, which `inboxMentions` makes at each load. The
  // channel's new event comes from the sync.
  expect(await loadAfter(made.then(({ event_id }) => event_id))).toEqual([['event'], 1, true]);
  const about = { room_id: roomId, event_id: (await made).event_id };
  reminders.push({ id: 'r', app_id: 'eventos', title: 'Evento “Festa” começa às 20:00', at: 0, ...about });
  // The reminder shows at once, but `inboxKey` doesn't look at the API's notices, and a plain
  // message brings nothing into the inbox: the key stays the same.
  expect(await loadAfter(say(bia, roomId, 'oi'))).toEqual([['event', 'app'], 1, false]);
  const removed = bia.client.redactEvent(roomId, (await made).event_id);
  expect(await loadAfter(removed.then(({ event_id }) => event_id))).toEqual([['app'], 1, true]);
  // The load doesn't wait for `lookUp`, so the reminder of the removed event still showed above.
  // It goes once the lookup has stored an empty list for it.
  await until(async () => !(await ana.inbox({ inbox: async () => reminders })).length);
});

it('replaces all that the inbox remembers at once', async () => {
  const session = await signIn();
  await session.inboxArchive('antigo');
  const state = { seen: 5, done: ['novo'], excluidos: [] };
  // Nothing is merged: `antigo` is gone from `done`.
  await session.writeInbox(state);
  expect(session.inboxState()).toEqual(state);
});
