/*
 * Runs whole sessions against a test homeserver to check what a start takes from the saved sync,
 * what it learns anew, and when the saved sync must be dropped. Most tests save the store by hand,
 * stop the session, change something through other people or devices, and start the same account
 * again. Holding back or altering the answers to /sync separates what came from the store from
 * what the homeserver told. What happens between the save and the stop matters too: the session
 * has seen it, but the store has not.
 */
import { ClientEvent, EventType, Preset } from 'matrix-js-sdk';
import { expect, it, onTestFinished, vi } from 'vitest';
import { otherDevice, type Person, person } from '../../../server/testing';
import { MINUTE } from '../../base/calendar';
import { pause } from '../../base/promises';
import { ChatSession } from '../ChatSession';
import {
  channel,
  friendships,
  friendsTalk,
  group,
  intercept,
  numbered,
  said,
  say,
  signIn,
  signInAll,
  testServer,
  until,
} from '../testing';
import { checkSavedSync } from './savedSync';

/** Starts a session again, whose sync gets no answer until the returned function is called. */
function startAgain(account: Person) {
  const { promise: gate, resolve: answer } = Promise.withResolvers<void>();
  // One gate serves every /sync request: once it is open, later ones pass at once. Other requests
  // are never held, so the session can act while it knows only its store.
  intercept({ creds: account }, (address, send) => (address.includes('/sync') ? gate.then(send) : send()));
  const session = new ChatSession(account);
  session.start();
  return { session, answer };
}

/** All that a session shows of a room, with its history. */
async function shown(session: ChatSession, roomId: string) {
  // Two sessions may hold different lengths of history and only part of the members, so both are
  // loaded in full before they are compared.
  while (session.canPaginate(roomId)) await session.loadOlder(roomId);
  await session.client.getRoom(roomId)!.loadMembersIfNeeded();
  return { room: session.room(roomId), lines: session.timeline(roomId), members: session.members(roomId) };
}

it('goes on from the rooms of the last run, and then knows what a new device does', async () => {
  const account = await person(testServer(), 'ana');
  const [ana, bia, caio] = await Promise.all([signIn(account), signIn('bia'), signIn('caio')]);
  const talk = await friendsTalk(ana, bia);
  const [short, long, lost, left] = (await Promise.all([1, 2, 3, 4].map(() => channel(bia, [ana, caio], [0, 50])))) as [
    string,
    string,
    string,
    string,
  ];
  const ids = new Map<string, string[]>();
  for (const roomId of [short, long]) {
    const said: string[] = [];
    // The position decides what happens to each message later: the first stays, the second is
    // edited, the third removed, and the fourth loses its reaction.
    for (const body of ['fica', 'muda', 'some', 'perde a reação']) said.push(await say(bia, roomId, body));
    await bia.react(roomId, said[3]!, '👍');
    ids.set(roomId, said);
  }
  await until(() => [short, long].every((id) => ana.timeline(id).at(-1)?.reactions?.length));
  await bia.setNudgeReceive(false);
  await bia.submit(talk, 'segredo');
  await until(() => said(ana, talk).includes('segredo') && !ana.nudgeCheck(talk).ok);
  // Loading the members before the save gives the store a chance to keep a list that will be out
  // of date, since Caio is banned right after it.
  await ana.client.getRoom(long)!.loadMembersIfNeeded();
  await ana.client.store.save(true);
  // What the homeserver tells after the last save it has to tell again.
  await bia.client.ban(long, caio.userId);
  // Ana, Bia and Caio become two. Waiting for it proves that the running session knew of the ban,
  // so that only the store lacks it.
  await until(() => ana.members(long).length === 2);
  ana.stop();

  for (const roomId of [short, long]) {
    const [, changed, removed, reacted] = ids.get(roomId)!;
    const edit = { msgtype: 'm.text', body: 'mudou' };
    await say(bia, roomId, '* mudou', {
      'm.new_content': edit,
      'm.relates_to': { rel_type: 'm.replace', event_id: changed },
    });
    await bia.removeMessage(roomId, removed!);
    // The same reaction a second time takes it back.
    await bia.react(roomId, reacted!, '👍');
    await bia.setRole(roomId, caio.userId, '');
  }
  // Only the long room gets these, so its edit, removal and reaction lie far behind the newest
  // message, where a sync may leave a gap. In the short room they stay near the end.
  for (const body of numbered('ruído', 60)) await say(bia, long, body);
  await bia.submit(talk, 'outro segredo');
  await bia.client.kick(lost, ana.userId, 'tchau');
  await bia.forumPost(short, 'tópico novo', '');

  // A device that signs in after all the changes is the measure: at the end the restarted session
  // has to show both rooms just as this one does.
  const fresh = await signIn(await otherDevice(account));
  fresh.markRead(short);
  await until(() => !fresh.room(short)!.unread);
  await fresh.client.leave(left);
  await fresh.client.forget(left);

  const { session, answer } = startAgain(account);
  await until(() => session.room(short));
  // No sync has been answered yet, so these lines come from the store and still have their old
  // texts.
  expect(said(session, short)).toEqual(['fica', 'muda', 'some', 'perde a reação']);
  expect([session.prepared, session.getStatus(), session.presenceOf(bia.userId)]).toEqual([
    false,
    'starting',
    'offline',
  ]);
  expect(session.clockAhead).toBeDefined();
  expect(session.nudgeCheck(talk).ok).toBe(false);
  // Asked while the sync is still held and awaited only after it was let through, so the list has
  // to include the topic made while Ana was away.
  const topics = session.forum(short);
  answer();
  await until(() => session.prepared);
  expect(await topics).toMatchObject([{ title: 'tópico novo' }]);
  expect(session.room(lost)?.left).toMatchObject({ reason: 'tchau' });
  // The other device has left and forgotten this room, so nothing of it remains, whereas the room
  // of the kick stays with its reason.
  expect(session.room(left)).toBeUndefined();
  await until(() => said(session, talk).length === 2);
  // True when the homeserver was asked who is there.
  expect(await session.client.getRoom(long)!.loadMembersIfNeeded()).toBe(true);
  for (const roomId of [short, long]) expect(await shown(session, roomId)).toEqual(await shown(fresh, roomId));
  session.stop();
});

it('takes nothing of the last run for the present, except a call that still rings', async () => {
  const account = await person(testServer(), 'ana');
  const [ana, bia, caio] = await Promise.all([signIn(account), signIn('bia'), signIn('caio')]);
  const [plain, lost] = await Promise.all([group(bia, ana), channel(bia, [ana, caio])]);
  const invitation = { invite: [ana.userId], preset: Preset.PublicChat };
  const { room_id: declined } = await bia.client.createRoom(invitation);
  // With this on, a session could take an old removal for a new one and go back in. Both rooms
  // that Ana loses below serve to rule that out.
  await ana.setAutoRejoin(true);
  await until(() => ana.autoRejoin() && ana.client.getRoom(declined));
  await caio.setMyPresence('offline');
  await until(() => ana.presenceOf(caio.userId) === 'offline');
  // Puts a time of absence into the presence event that is about to be saved, so that there is
  // something that the next start could wrongly carry over.
  ana.client.getUser(caio.userId)!.events.presence!.getContent().last_active_ago = MINUTE;
  bia.announceCall(plain, false);
  await until(() => ana.ringing());
  await ana.client.store.save(true);
  ana.stop();

  const membership = (roomId: string) => bia.client.getRoom(roomId)?.getMember(ana.userId)?.membership;
  const other = await signIn(await otherDevice(account));
  await other.client.leave(declined);
  other.stop();
  await bia.client.kick(lost, ana.userId);
  // Encryption begins while Ana is away, so her saved state still shows the room as unencrypted.
  await bia.client.sendStateEvent(plain, EventType.RoomEncryption, { algorithm: 'm.megolm.v1.aes-sha2' });
  await until(() => [declined, lost].every((id) => membership(id) === 'leave'));

  const { session, answer } = startAgain(account);
  await until(() => session.room(plain));
  await session.refreshFriends(friendships());
  session.submit(plain, 'só para nós');
  // Gives a message that does not wait for the sync the time to go out in plain text, which the
  // check of its wire type would then show.
  await pause(500);
  answer();
  const sent = await until(() =>
    bia.client
      .getRoom(plain)!
      .getLiveTimeline()
      .getEvents()
      .find((event) => event.getSender() === ana.userId && !event.isState()),
  );
  // The wire type is the one that the homeserver saw; the plain type would be that of the
  // decrypted message.
  expect(sent.getWireType()).toBe('m.room.encrypted');
  expect(session.ringing()?.roomId).toBe(plain);
  // Startup sets each stored time of absence to 0, because it would otherwise be counted from this
  // start on.
  expect((await session.profile(caio.userId)).lastActiveAgo).toBeUndefined();
  // A wrong return to either room would take a moment, so the check that Ana is still out of both
  // has to wait for it.
  await pause(2000);
  expect([declined, lost].map(membership)).toEqual(['leave', 'leave']);
  session.stop();
});

it('counts as unread only what no other device has read since the last run', async () => {
  const account = await person(testServer(), 'ana');
  const [ana, bia] = await Promise.all([signIn(account), signIn('bia')]);
  const talk = await friendsTalk(ana, bia);
  for (const body of numbered('oi', 3)) await bia.submit(talk, body);
  await until(() => ana.room(talk)!.unread === 3);
  await ana.client.store.save(true);
  ana.stop();

  const other = await signIn(await otherDevice(account));
  other.markRead(talk);
  const newest = bia.timeline(talk).at(-1)!.id;
  // The receipt has to be in place before the next message is sent, so that it covers exactly the
  // first three.
  await until(() => bia.client.getRoom(talk)!.getEventReadUpTo(ana.userId) === newest);
  await bia.submit(talk, 'e agora?');

  const { session, answer } = startAgain(account);
  // The store still says 3, as it was saved before the other device read them. After the sync
  // those are read and only the new message counts, which makes 1.
  await until(() => session.room(talk)?.unread === 3);
  answer();
  await until(() => said(session, talk).includes('e agora?'));
  await until(() => session.room(talk)!.unread === 1);
  session.stop();
});

it('keeps the own status when the homeserver does not tell it', async () => {
  const account = await person(testServer(), 'ana');
  const ana = await signIn(account);
  await ana.setMyPresence('busy', 'almoço');
  await until(() => ana.client.getUser(ana.userId)?.presenceStatusMsg === 'almoço');
  await ana.client.store.save(true);
  ana.stop();
  // Fails the request as a broken network would, so the status and its text can come only from the
  // last run.
  intercept(ana, (address, send) => (address.endsWith('/status') ? Promise.reject(new TypeError('x')) : send()));
  const again = await signIn(account);
  expect([again.myPresence(), again.myStatusMsg()]).toEqual(['busy', 'almoço']);
});

it('keeps the last sync when a room is left, and reaches devices even without the store', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(bia, [ana]);
  await ana.client.getRoom(roomId)!.loadMembersIfNeeded();
  await bia.client.kick(roomId, ana.userId);
  await until(() => ana.room(roomId)?.left);
  // The saved sync replaces the clearing of members with a function that does nothing. The token
  // below shows that leaving a room took nothing else from the store.
  await ana.client.getRoom(roomId)!.clearLoadedMembersIfNeeded();
  await ana.client.store.save(true);
  expect(await ana.client.store.getSavedSyncToken()).toBeTruthy();

  // Messages to devices wait in memory and not in the database, so the one queued below must
  // arrive although the database is gone.
  await ana.client.store.deleteAllData();
  const received = vi.fn();
  bia.client.on(ClientEvent.ToDeviceEvent, (event) => received(event.getType()));
  const batch = [{ userId: bia.userId, deviceId: '*', payload: {} }];
  await ana.client.queueToDevice({ eventType: 'app.vorla.test', batch });
  await until(() => received.mock.calls.flat().includes('app.vorla.test'));
});

it.each(['here', 'on another device while this one was away'])(
  'begins from nothing once somebody was blocked or unblocked %s',
  async (where) => {
    const account = await person(testServer(), 'ana');
    const [ana, bia, other] = await Promise.all([signIn(account), signIn('bia'), signIn(await otherDevice(account))]);
    const talk = await friendsTalk(ana, bia);
    // Counts Bia's messages in the library's own timeline, so that it shows what the homeserver
    // sent and not what the session chooses to display.
    const heard = (session: ChatSession) =>
      session.client
        .getRoom(talk)!
        .getLiveTimeline()
        .getEvents()
        .filter((event) => event.getSender() === bia.userId && !event.isState()).length;

    /** The next start after Bia was blocked or unblocked. */
    const afterwards = async (session: ChatSession, on: boolean) => {
      await session.setLayoutPrefs({ on });
      await session.client.store.save(true);
      if (where === 'here') await session.setBlocked(bia.userId, on);
      session.stop();
      if (where !== 'here') {
        await other.setBlocked(bia.userId, on);
        // A block made elsewhere is noticed only by a session that runs, so this start outdates
        // the saved sync, and the one after it begins from nothing.
        (await signIn(account)).stop();
      }
      return signIn(account);
    };
    await bia.submit(talk, 'antes');
    await until(() => heard(ana) === 1);
    const blocking = await afterwards(ana, true);
    // A kept sync would still hold the first message and give 1.
    expect(heard(blocking)).toBe(0);
    await bia.submit(talk, 'enquanto isso');
    // Both messages are back, also the one sent during the block, which a sync that went on from
    // the old token would never bring.
    expect(heard(await afterwards(blocking, false))).toBe(2);
  },
);

it('forgets a room that the user was removed from and has closed', async () => {
  const account = await person(testServer(), 'ana');
  const [ana, bia] = await Promise.all([signIn(account), signIn('bia')]);
  const roomId = await channel(bia, [ana]);
  // Saved before the kick, so the store still has Ana in the room and only the homeserver can
  // correct it.
  await ana.client.store.save(true);
  await bia.client.kick(roomId, ana.userId);
  await until(() => ana.room(roomId)?.left);
  await ana.closeLeft(roomId);
  ana.stop();
  expect((await signIn(account)).room(roomId)).toBeUndefined();
});

it('starts where the browser refuses to store anything', async () => {
  const refused = vi.fn(async () => Promise.reject(new DOMException('', 'InvalidStateError')));
  vi.spyOn(indexedDB, 'databases').mockImplementation(refused);
  // Opening throws at once instead of reporting through the request, so both ways of failing are
  // covered: a rejected promise above and an exception here.
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('', 'SecurityError');
  });
  onTestFinished(() => void vi.restoreAllMocks());
  const session = new ChatSession(await person(testServer(), 'ana'));
  session.start().catch(() => {});
  await until(() => session.prepared, 5000);
  session.stop();
});

/** Writes something else in the place of the last sync's rooms. */
async function damage({ userId }: Person): Promise<void> {
  // The rest of the name holds the sync filter, which is not known here, so the search goes by the
  // end of the library's prefix and the user's id.
  const name = (await indexedDB.databases()).map((one) => one.name!).find((one) => one.includes(`sdk:${userId}`))!;
  const database = await new Promise<IDBDatabase>((resolve) => {
    const request = indexedDB.open(name);
    request.onsuccess = () => resolve(request.result);
  });
  const writing = database.transaction(['sync'], 'readwrite');
  const reading = writing.objectStore('sync').get(['-']);
  // Only the rooms are replaced; the token and the rest of the record stay, so the damage does not
  // show until the rooms are read.
  reading.onsuccess = () => writing.objectStore('sync').put({ ...reading.result, roomsData: 'nada' });
  await new Promise((resolve) => writing.addEventListener('complete', resolve));
  // An open connection would block the deletion of the database.
  database.close();
}

/** Lets the user into a room elsewhere, and the homeserver leave out what it says of the user. */
async function joinUnseen(account: Person): Promise<void> {
  const [bia, other] = await Promise.all([signIn('bia'), signIn(await otherDevice(account))]);
  await other.client.joinRoom(await channel(bia, []));
  // As a reviver of JSON.parse it sees every value of the answer, and takes the events about the
  // user, such as the own membership, out of each list.
  const withoutUser = (_: string, value: unknown) =>
    Array.isArray(value) ? value.filter((event) => event?.state_key !== account.userId) : value;
  intercept({ creds: account }, async (address, send) => {
    const answer = await send();
    // Only a sync that goes on from a token is altered. A start from nothing gets its full answer.
    return address.includes('since=') ? Response.json(JSON.parse(await answer.text(), withoutUser)) : answer;
  });
}

/**
 * A status of 400 together with an errcode is what marks a sync token as unknown.
 */
const STALE = { errcode: 'M_INVALID_PARAM', error: 'Invalid stream token' };

it.each<[name: string, spoil: (account: Person) => unknown]>([
  [
    'the homeserver no longer knows it',
    (account) =>
      intercept({ creds: account }, async (address, send) =>
        address.includes('since=') ? Response.json(STALE, { status: 400 }) : send(),
      ),
  ],
  ['it is damaged', damage],
  ['the homeserver does not tell that the user joined a room since', joinUnseen],
])('starts from nothing when there is a last sync, but %s', async (_, spoil) => {
  const account = await person(testServer(), 'ana');
  const ana = await signIn(account);
  const roomId = await channel(ana, []);
  await ana.client.store.save(true);
  ana.stop();
  await spoil(account);

  const again = new ChatSession(account);
  const anew = new Promise<void>((resolve) => {
    again.startAnew = resolve;
  });
  again.start();
  await anew;
  again.stop();
  // Stands for the app's restart after the drop. Without a saved token its first sync has no
  // since, so the altered answers above don't touch it.
  const last = new ChatSession(account);
  last.start();
  await until(() => last.prepared && last.room(roomId));
  last.stop();
});

it('is not taken for damaged when the user leaves a room while it is checked', async () => {
  const ana = await signIn('ana');
  const roomId = await channel(ana, []);
  const startAnew = vi.fn();
  ana.startAnew = startAnew;
  intercept(ana, async (address, send) => {
    const answer = await send();
    if (!address.endsWith('/joined_rooms')) return answer;
    // The answer already lists the room when Ana leaves it, so the check sees a room that the
    // session lacks. Having noted it beforehand keeps the check from calling it missing.
    await ana.leaveRoom(roomId);
    await until(() => !ana.room(roomId));
    return answer;
  });
  await checkSavedSync(ana);
  expect(startAnew).not.toHaveBeenCalled();
});

it('is not taken for damaged when the user joins a room elsewhere while the sync stalls', async () => {
  const account = await person(testServer(), 'ana');
  const [ana, bia, other] = await Promise.all([signIn(account), signIn('bia'), signIn(await otherDevice(account))]);
  await ana.client.store.save(true);
  ana.stop();
  const roomId = await channel(bia, []);

  // Only syncs that wait for news hang. Those with a timeout of 0 pass, which includes the one by
  // which the check looks for rooms that are still to come.
  intercept({ creds: account }, (address, send) =>
    /sync.*timeout=[1-9]/.test(address) ? new Promise(() => {}) : send(),
  );
  const again = new ChatSession(account);
  const startAnew = vi.fn();
  again.startAnew = startAnew;
  again.start();
  await until(() => again.prepared);
  await other.client.joinRoom(roomId);
  await checkSavedSync(again);
  // Shows that the stall held: the session still lacks the room, and the saved sync was kept
  // because the next sync would bring it.
  expect(again.client.getRoom(roomId)).toBeNull();
  expect(startAnew).not.toHaveBeenCalled();
  again.stop();
});
