/*
 * Plays out delivery receipts, read receipts, unread counts and typing notices between several
 * signed-in sessions on a test homeserver. One session acts, and `until` waits for the effect to
 * reach another before anything is expected of it. Many tests stop a session and sign in again
 * with the same credentials, because a fresh start has to arrive at the same counts from what the
 * homeserver still gives. The hard cases are receipts that prove no reading, threads, encryption,
 * and messages missing because their author was blocked.
 */
import { type ICreateRoomOpts, Preset, ReceiptType } from 'matrix-js-sdk';
import { expect, it } from 'vitest';
import { otherDevice, person } from '../../../server/testing';
import type { ChatSession } from '../ChatSession';
import { friendships, friendsTalk, intercept, said, say, signIn, signInAll, testServer, until } from '../testing';

/** A room of these people; the first makes it. */
async function roomOf([host, ...guests]: ChatSession[], options: ICreateRoomOpts = {}): Promise<string> {
  const { room_id } = await host!.client.createRoom({ invite: guests.map(({ userId }) => userId), ...options });
  for (const { client } of guests) {
    // The invitation has to come through the guest's own sync first.
    await until(() => client.getRoom(room_id));
    await client.joinRoom(room_id);
  }
  const people = guests.length + 1;
  // Ticks and receipts depend on who has joined, so all clients must agree on that before a test
  // begins.
  await until(() =>
    [host!, ...guests].every(({ client }) => client.getRoom(room_id)?.getJoinedMemberCount() === people),
  );
  return room_id;
}

/**
 * A room that the session doesn't know yet also gives 0, so the tests wait for a higher count
 * before they wait for 0.
 */
const unread = (session: ChatSession, roomId: string) =>
  session.client.getRoom(roomId)?.getUnreadNotificationCount() ?? 0;

it('shows how far a message has come', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const roomId = await roomOf([ana, bia, caio]);
  const caiosDevice = caio.creds;
  // From here on nothing is delivered to Caio, which holds the ticks back for the whole group.
  caio.stop();

  const first = await say(ana, roomId, 'oi');
  const second = await say(ana, roomId, 'oi');
  const states = () => [first, second].map((id) => ana.deliveryOf(roomId).get(id));
  await until(() => ana.timeline(roomId).some(({ id }) => id === second));
  await until(() => ana.delivered.get(roomId)?.get(bia.userId) === second);
  // The Matrix library makes a synthetic read receipt from a new nick.
  await bia.setMyName('Beatriz');
  // Without a second argument this also returns synthetic receipts, so it shows that the
  // misleading one is there.
  await until(() => ana.client.getRoom(roomId)!.getEventReadUpTo(bia.userId));
  expect(states()).toEqual(['sent', 'sent']);
  // As a bot in a group Caio no longer counts as a reader, and Bia's delivery alone is enough. Her
  // receipt names the second message and covers the first too.
  ana.setAppBots([caio.userId]);
  expect(states()).toEqual(['delivered', 'delivered']);
  ana.setAppBots([]);

  const back = await signIn(caiosDevice);
  const firstThere = await until(() => back.client.getRoom(roomId)?.findEventById(first));
  await back.client.sendReadReceipt(firstThere);
  await until(() => ana.readMark(roomId)?.lineId === first);
  expect(ana.readMark(roomId)?.readers).toEqual([{ id: back.userId, name: back.myName() }]);
  // Caio has read it, but Bia hasn't, and a group's message is read only when both have.
  expect(states()[0]).toBe('delivered');

  await until(() => bia.timeline(roomId).some(({ id }) => id === second));
  bia.markRead(roomId);
  back.markRead(roomId);
  await until(() => states().join() === 'read,read');
  const marked = { lineId: second, readers: [{}, {}] };
  expect(ana.readMark(roomId)).toMatchObject(marked);

  // A change of topic is no message: a receipt that names it must leave the mark under the second
  // message.
  await ana.setTopic(roomId, 'Gatos');
  const change = await until(() => bia.timeline(roomId).find(({ kind }) => kind === 'topic'));
  bia.markRead(roomId);
  await until(() => ana.client.getRoom(roomId)!.getEventReadUpTo(bia.userId) === change.id);
  expect(ana.readMark(roomId)).toMatchObject(marked);

  const present = () => ana.client.getRoom(roomId)!.getJoinedMemberCount();
  await Promise.all([back.leaveRoom(roomId), bia.leaveRoom(roomId)]);
  await until(() => present() === 1);
  // Bia's second join has a previous membership, so `readProgress` keeps her first one as her
  // entry, and the old messages stay read.
  await ana.client.invite(roomId, bia.userId);
  await bia.client.joinRoom(roomId);
  await until(() => present() === 2);
  expect(states()).toEqual(['read', 'read']);
});

it('has the first words of a friend wait unread for an app that was closed', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  // Bia is away when the invitation and the message come, so her app finds both at its next start.
  bia.stop();
  const { room_id: roomId } = await ana.client.createRoom({ invite: [bia.userId], is_direct: true });
  const message = await say(ana, roomId, 'oi');

  const back = await signIn(bia.creds);
  await back.setAskBeforeDm(false);
  await back.refreshFriends(friendships());
  expect((await until(() => back.room(roomId))).unread).toBe(1);
  await until(() => ana.client.getRoom(roomId)?.getMember(bia.userId)?.membership === 'join');
  // Bia's app joined without her doing anything, and an automatic join is no proof of reading.
  expect(ana.deliveryOf(roomId).get(message)).not.toBe('read');

  // The first receipt gets lost.
  let isLost = false;
  // Answers the first receipt with a server error and lets the rest through, so only the retry of
  // `tellRead`, a second later, can bring the tick.
  intercept(back, async (address, send) => {
    if (isLost || !address.includes('/receipt/')) return send();
    isLost = true;
    return new Response('<html>', { status: 502 });
  });
  back.markRead(roomId);
  await until(() => ana.deliveryOf(roomId).get(message) === 'read');
  await until(() => back.room(roomId)?.unread === 0);
});

it('clears the count of unread messages, whatever came last', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await roomOf([ana, bia]);
  const root = await say(bia, roomId, 'oi');
  // The answer in the thread is what came last. One unthreaded receipt has to clear both it and
  // the message outside, from 2 to 0.
  await say(bia, roomId, 'oi', { 'm.relates_to': { rel_type: 'm.thread', event_id: root } });
  await until(() => unread(ana, roomId) === 2);
  ana.markRead(roomId);
  await until(() => unread(ana, roomId) === 0);

  await say(bia, roomId, 'oi');
  await until(() => unread(ana, roomId) === 1);
  // The newest event is now Ana's own. `markRead` must still send a receipt for it, because the
  // count is 1 and her message doesn't reset it.
  const answer = await say(ana, roomId, 'oi');
  await until(() => ana.client.getRoom(roomId)?.findEventById(answer));
  ana.markRead(roomId);
  await until(() => unread(ana, roomId) === 0);
});

it.each([
  ['a group', roomOf],
  ['an encrypted talk', ([ana, bia]: ChatSession[]) => friendsTalk(ana!, bia!)],
])('goes on counting in %s after a restart, also where a new nick of the user came last', async (_name, open) => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await open([ana, bia]);
  // In a room that was never read, real homeservers count from the user's last entry or new nick on.
  ana.markRead(roomId);
  await say(bia, roomId, 'oi');
  await until(() => unread(ana, roomId) === 1);
  // The new nick is an event of Ana's that comes after the unread message; it must not pass for
  // reading, neither now nor after the restart.
  await ana.setMyName('aninha');
  await until(() => bia.client.getRoom(roomId)!.getMember(ana.userId)!.name === 'aninha');
  ana.stop();
  const back = await signIn(ana.creds);
  await until(() => unread(back, roomId) === 1);
});

it('goes on counting what waits unread when a room is encrypted', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const roomId = await roomOf([ana, bia, caio]);
  const mistake = await say(ana, roomId, 'ops');
  await say(ana, roomId, 'oi');
  await ana.setTopic(roomId, 'Gatos');
  // The two messages count, the change of topic doesn't; deleting one then leaves 1.
  await until(() => unread(bia, roomId) === 2);
  await ana.client.redactEvent(roomId, mistake);
  await until(() => unread(bia, roomId) === 1);
  await ana.enableEncryption(roomId);
  await until(() => caio.isEncrypted(roomId) && ana.isEncrypted(roomId));
  // Somebody else's receipt, arriving after the switch to encryption, must leave Bia's own count
  // alone.
  caio.markRead(roomId);
  const readByCaio = () => bia.client.getRoom(roomId)!.getEventReadUpTo(caio.userId, true);
  await until(readByCaio);
  await say(ana, roomId, 'segredo');
  await until(() => said(bia, roomId).includes('segredo'));
  // One message from before the encryption and one from after it.
  expect(unread(bia, roomId)).toBe(2);

  bia.stop();
  const back = await signIn(bia.creds);
  await until(() => unread(back, roomId) === 2);
});

it('counts what others write in a thread of an encrypted talk, and what other clients read there', async () => {
  const account = await person(testServer(), 'ana');
  const [ana, bia] = await Promise.all([signIn(account), signIn('bia')]);
  const talk = await friendsTalk(ana, bia);
  const root = await say(bia, talk, 'oi');
  const inThread = { rel_type: 'm.thread', event_id: root, is_falling_back: true };
  const answer = (body: string) => say(bia, talk, body, { 'm.relates_to': inThread });
  const seen = await answer('um');
  await answer('dois');
  // The root and its two answers.
  await until(() => unread(ana, talk) === 3);

  const other = await signIn(await otherDevice(account));
  const read = await until(() => other.client.getRoom(talk)?.findEventById(seen));
  // This receipt holds for the thread only and reaches its first answer, so the root and the
  // second answer remain: 2.
  await other.client.sendReceipt(read, ReceiptType.Read, { thread_id: root });
  await until(() => unread(ana, talk) === 2);
  ana.stop();
  const back = await signIn(account);
  await until(() => unread(back, talk) === 2);
  back.markRead(talk);
  await until(() => !unread(back, talk));
  // The receipt for everything must not silence the thread for good.
  await answer('três');
  await until(() => unread(back, talk) === 1);
});

it.each([
  ['a group', false],
  ['an encrypted group', true],
])('knows in %s what was read up to a message of somebody who is blocked since', async (_name, isEncrypted) => {
  const [ana, bia, caio, dora] = await signInAll('ana', 'bia', 'caio', 'dora');
  const people = [ana, bia, caio, dora];
  const roomId = await roomOf(people);
  if (isEncrypted) await ana.enableEncryption(roomId);
  await until(() => people.every((session) => session.isEncrypted(roomId) === isEncrypted));
  // Ana's message is the one whose tick is checked at the end, after the message named by Dora's
  // receipt has gone missing.
  const own = await say(ana, roomId, 'oi');
  await say(bia, roomId, 'oi!');
  await until(() => said(caio, roomId).includes('oi!'));
  caio.markRead(roomId);
  const named = await say(caio, roomId, 'compre');
  const readers = [ana, dora];
  await until(() => readers.every((session) => said(session, roomId).includes('compre')));
  for (const reader of readers) reader.markRead(roomId);
  // Passing true leaves out synthetic receipts, so both real ones are known to name Caio's
  // message.
  await until(() =>
    readers.every(({ userId }) => ana.client.getRoom(roomId)!.getEventReadUpTo(userId, true) === named),
  );
  await say(bia, roomId, 'e aí?');
  await say(caio, roomId, 'compre já');
  await ana.setTopic(roomId, 'Gatos');
  // Bia's line and Caio's second one count; the topic doesn't.
  await until(() => unread(ana, roomId) === 2);
  await ana.setBlocked(caio.userId, true);
  // What the running client has loaded would hide the gap. Only a new start gets the room without
  // Caio's messages.
  ana.stop();

  const back = await signIn(ana.creds);
  await until(() => back.room(roomId)?.unread);
  // Dora's receipt names an event that isn't loaded, so `isReached` has to go by the receipt's
  // time.
  expect(back.deliveryOf(roomId).get(own)).toBe('read');
  back.markRead(roomId);
  await until(() => !back.room(roomId)!.unread);
});

it('clears what somebody wrote last before they were blocked, and nothing that comes later', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const roomId = await roomOf([ana, bia, caio]);
  await say(bia, roomId, 'oi');
  const named = await say(caio, roomId, 'compre');
  await until(() => said(ana, roomId).length === 2);
  ana.markRead(roomId);
  await until(() => ana.client.getRoom(roomId)!.getEventReadUpTo(ana.userId, true) === named);
  // Unlike in the test before, nothing follows the blocked person's messages, so no loaded event
  // is left whose receipt would cover them.
  for (const body of ['compre já', 'última chance']) await say(caio, roomId, body);
  await until(() => unread(ana, roomId) === 2);
  await ana.setBlocked(caio.userId, true);
  ana.stop();

  const back = await signIn(ana.creds);
  // The receipt names a missing message and this session has sent none yet, so `mostUnread` sets
  // no limit and the homeserver's 2 stands.
  await until(() => back.room(roomId)?.unread === 2);
  back.markRead(roomId);
  await until(() => !back.room(roomId)!.unread);
  // `mostUnread` now counts from the event that `markRead` has just named and finds one message
  // after it, whatever the homeserver still adds for Caio.
  await say(bia, roomId, 'e aí?');
  await until(() => back.room(roomId)!.unread === 1);
});

it.each([
  ['a small room learns', {}, true, true],
  ['nobody learns, at the wish of the user,', {}, false, false],
  [
    'a public channel does not learn',
    { preset: Preset.PublicChat, room_alias_name: `sala-${Date.now()}` },
    true,
    false,
  ],
])('%s what the user has read', async (_name, options, show, learns) => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await roomOf([ana, bia], options);
  await bia.setShowRead(show);
  const message = await say(ana, roomId, 'oi');
  await until(() => unread(bia, roomId) === 1);
  bia.markRead(roomId);
  // The user's own count is cleared in all three cases, also where the others learn nothing.
  await until(() => unread(bia, roomId) === 0);

  // A second message on its way through the sync gives a receipt time to arrive, so that its
  // absence below means something.
  const later = await say(ana, roomId, 'oi');
  await until(() => ana.client.getRoom(roomId)?.findEventById(later));
  expect(ana.client.getRoom(roomId)?.getEventReadUpTo(bia.userId) === message).toBe(learns);
  expect(ana.deliveryOf(roomId).get(message) === 'read').toBe(learns);
});

it('tells who is writing', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await roomOf([ana, bia]);
  // Both directions, since the list must leave out whoever is looking at it.
  for (const [one, other] of [
    [ana, bia],
    [bia, ana],
  ] as const) {
    one.setTyping(roomId, true);
    await until(() => other.typing(roomId).length);
    expect(other.typing(roomId)).toEqual([one.myName()]);
  }
  // Bia was the last to start writing, and her notice still stands while her name changes; the
  // list has to follow the room's state too.
  await bia.setMyName('Beatriz');
  await until(() => ana.typing(roomId)[0] === 'Beatriz');
  bia.setTyping(roomId, false);
  await until(() => !ana.typing(roomId).length);
});
