/*
 * Plays two people, ana and bia, through opening, refusing, leaving and merging direct
 * conversations, and through making groups. Each test signs in sessions of its own and waits with
 * `until` for what the sync brings, since a call may resolve before the other side sees its
 * effect. Some tests hold back a sync or drop an answer, to force an order of events that chance
 * would rarely give.
 */
import { expect, it } from 'vitest';
import { person } from '../../../server/testing';
import { localpart } from '../../text/nick';
import type { ChatSession } from '../ChatSession';
import { follow, friendships, intercept, nick, said, say, signIn, stallSync, testServer, until } from '../testing';

/**
 * Only ana's session is told of the friendship. A test in which bia may have to make the room
 * herself must give her the friendship too.
 */
async function two() {
  const [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  await ana.refreshFriends(friendships({ friends: [bia] }));
  return { ana, bia };
}

it('opens one encrypted conversation with a person, which waits until the person accepts', async () => {
  const { ana, bia } = await two();
  // The short name and the full id mean one person. Both calls start before there is a room, so
  // the second must join the first request instead of making another room.
  const [id, again] = await Promise.all([ana.openDm(localpart(bia.userId)), ana.openDm(bia.userId)]);
  expect(again).toBe(id);
  await until(() => ana.room(id)?.dmPending);
  expect(ana.room(id)).toMatchObject({ kind: 'dm', dmUserId: bia.userId, name: bia.myName(), encrypted: true });
  expect(await ana.openDm(bia.userId)).toBe(id);
  expect(ana.accountData('m.direct')).toEqual({ [bia.userId]: [id] });

  // Whoever was asked answers by opening the same conversation.
  await until(() => bia.inviteKey() === id);
  // Works without a friendship on bia's side, because an invitation is accepted before friendship
  // is checked.
  expect(await bia.openDm(ana.userId)).toBe(id);
  await until(() => !ana.room(id)!.dmPending && bia.room(id)?.dmUserId === ana.userId);
  expect(ana.rooms()).toHaveLength(1);
});

it('opens another conversation after a refusal, asks back a partner who left, and leaves just the one', async () => {
  const { ana, bia } = await two();
  const refused = await ana.openDm(bia.userId);
  await until(() => bia.inviteKey());
  await bia.refuseContact(refused);
  await until(() => ana.room(refused)?.dmRefused);
  // Without the friendship the message isn't sent: the app answers with a line of its own in the
  // timeline, and `submit` doesn't throw. The friendship has to be back before a new conversation
  // can be opened.
  await ana.refreshFriends(friendships());
  await ana.submit(refused, 'oi?');
  const unheard = 'Sua mensagem não foi enviada: envie um pedido de amizade primeiro';
  await until(() => ana.timeline(refused).at(-1)?.body === unheard);
  await ana.refreshFriends(friendships({ friends: [bia] }));

  const id = await ana.openDm(bia.userId);
  expect(id).not.toBe(refused);
  await until(() => bia.inviteKey() === id);
  await bia.acceptContact(id);
  await until(() => ana.room(id) && !ana.room(id)!.dmPending);
  // The refused room has left the list, though ana is still a member of it, as the last check
  // shows.
  expect(ana.rooms()).toEqual([ana.room(id)]);

  await bia.setMyName('Cigarra');
  await until(() => ana.room(id)!.name === 'Cigarra');
  // Collects the kind at each change, so that even a brief turn into a group, or a moment without
  // the room, would fail the test.
  const kinds = new Set();
  ana.subscribe(() => kinds.add(ana.room(id)?.kind));
  await bia.leaveRoom(id);
  await until(() => ana.room(id)!.joined === 1);
  expect([...kinds]).toEqual(['dm']);
  // Bia is in none of ana's rooms now, so her new nick is found through the friends. Ana's room is
  // kept, and bia is invited into it again.
  expect(await ana.openDm('cigarra')).toBe(id);
  const invitation = await until(() => {
    const room = bia.client.getRoom(id);
    return room?.getMyMembership() === 'invite' && bia.inviteRequest(room);
  });
  expect(invitation).toMatchObject({ userId: ana.userId });

  await ana.leaveRoom(id);
  expect((await ana.client.getJoinedRooms()).joined_rooms).toEqual([refused]);
});

it('refuses people who have no account', async () => {
  const { ana } = await two();
  await expect(ana.ensureAccount('@ninguem:localhost')).rejects.toThrow('ninguem não tem conta aqui');
});

it('knows a conversation that was opened as direct by its two members', async () => {
  const { ana, bia } = await two();
  // Bia makes both rooms with the bare client, and they have the same two members. Only the
  // `is_direct` of the second invitation tells them apart.
  const { room_id: group } = await bia.client.createRoom({ invite: [ana.userId], preset: 'private_chat' as never });
  const { room_id: direct } = await bia.client.createRoom({ invite: [ana.userId], is_direct: true });
  for (const id of [group, direct]) {
    await until(() => ana.client.getRoom(id));
    await ana.joinRoomId(id);
  }
  await until(() => ana.room(group) && ana.room(direct));
  expect([ana.room(group)!.kind, ana.room(direct)!.kind]).toEqual(['group', 'dm']);
  expect([...ana.dmMap()]).toEqual([[direct, bia.userId]]);
});

it('makes groups, encrypted and never direct', async () => {
  const { ana, bia } = await two();
  const id = await ana.createGroup([bia.userId], ' Turma ');
  await until(() => ana.room(id));
  expect(ana.room(id)).toMatchObject({ kind: 'group', name: 'Turma', encrypted: true });
  await expect(ana.createGroup([])).rejects.toThrow('Escolha pelo menos uma pessoa.');
  await say(ana, id, 'oi');
  await until(() => ana.room(id)!.lastBody === 'oi');
  // A finished request is forgotten, so the same name and people make a second group here, while
  // after a lost answer they lead back to the first.
  const another = await ana.createGroup([bia.userId], ' Turma ');
  expect(another).not.toBe(id);

  let asksServer = false;
  intercept(ana, async (address, send) => {
    asksServer ||= address.includes('/state/m.room.create');
    // The request reaches the server before the answer is thrown away, so the group exists though
    // ana sees a failure. A retry that asked for a new room would fail here again.
    const answer = await send();
    if (address.endsWith('/createRoom')) throw new TypeError('fetch failed');
    return answer;
  });
  // With the sync held back, ana's client doesn't know the new room, and the retry has to ask the
  // server for its creation event.
  const syncAgain = await stallSync(ana);
  const people = [bia.userId, (await person(testServer(), 'caio')).userId];
  await expect(ana.createGroup(people, 'Trilha')).rejects.toThrow();
  // The order of the people doesn't matter, since the key of an unanswered request sorts them.
  const retried = ana.createGroup(people.toReversed(), 'Trilha');
  await until(() => asksServer);
  syncAgain();
  expect(ana.room(await retried)).toMatchObject({ name: 'Trilha', encrypted: true });
  // Two groups named Turma and a single Trilha: the retry added none.
  expect(ana.rooms()).toHaveLength(3);
});

it('previews an encrypted conversation after the app started again', async () => {
  const { ana, bia } = await two();
  const id = await ana.createGroup([bia.userId]);
  await until(() => bia.client.getRoom(id));
  await bia.joinRoomId(id);
  await until(() => ana.room(id)?.joined === 2);
  await say(ana, id, 'até amanhã');
  await until(() => bia.room(id)?.lastBody === 'até amanhã');
  // The rename comes after the message, so the restarted session has to find its preview behind
  // something newer.
  await ana.setMyName('aninha');
  await until(() => bia.room(id)!.lastSender === 'aninha');
  bia.stop();

  const back = await signIn(bia.creds);
  await until(() => back.room(id)?.lastBody === 'até amanhã');
});

it.each(['at once', 'while the sync of one is away'])(
  'makes one conversation of two that are opened %s',
  async (when) => {
    const { ana, bia } = await two();
    await bia.refreshFriends(friendships({ friends: [ana] }));
    // While her sync is held back, bia can't see ana's invitation and makes a room of her own.
    const goOn = when === 'at once' ? undefined : await stallSync(bia);
    const opened = [ana.openDm(bia.userId), bia.openDm(ana.userId)];
    const written = [ana, bia].map(async (one, n) => one.submit((await opened[n])!, `oi de ${nick(one)}`));
    if (goOn) {
      // Bia's opening waits for her sync, so only ana's message can be awaited before the sync
      // goes on; awaiting both would never end.
      await written[0];
      goOn();
    }
    await Promise.all(written);
    const [id, same] = await Promise.all(opened);
    expect(same).toBe(id);
    for (const one of [ana, bia]) {
      await until(() => said(one, id!).length === 2);
      expect(one.rooms()).toHaveLength(1);
    }
  },
);

/** A screen that shows a conversation until `leave`, and whatever takes its place. */
function look(session: ChatSession, roomId: string) {
  const screen = { roomId, leave: session.subscribe(() => read()) };
  let opened = Date.now();
  // Moves to the room that takes over, if there is one, and restarts the time by which the next
  // successor is judged. Marking as read at each change keeps the shown room read.
  const read = () => {
    const next = session.successor(screen.roomId, opened);
    if (next) [screen.roomId, opened] = [next, Date.now()];
    session.markRead(screen.roomId);
  };
  read();
  return screen;
}

it.each(['one', 'both'])('brings two together who write in two rooms at once, with %s encrypted', async (which) => {
  const { ana, bia } = await two();
  await bia.refreshFriends(friendships({ friends: [ana] }));
  const talk = async (encrypted: boolean) => {
    const initial_state = encrypted
      ? [{ type: 'm.room.encryption', content: { algorithm: 'm.megolm.v1.aes-sha2' } }]
      : [];
    const { room_id: id } = await ana.client.createRoom({ is_direct: true, invite: [bia.userId], initial_state });
    await ana.addDirect(bia.userId, id);
    await follow(bia, id);
    await until(() => ana.room(id)?.joined === 2 && ana.room(id)?.encrypted === encrypted);
    await say(ana, id, 'oi');
    await until(() => bia.room(id)?.unread);
    return id;
  };
  // The first room is encrypted in both cases, the second only when `which` is "both".
  const rooms = [await talk(true), await talk(which === 'both')];
  // Each room starts with one "oi", which makes 2. Each round adds two messages, so the sums are 4
  // and then 6.
  let words = 2;
  // The second round swaps the screens, so the result can't depend on who starts in which room.
  for (const places of [rooms, rooms.toReversed()]) {
    const screens = [look(ana, places[0]!), look(bia, places[1]!)] as const;
    await until(() => !ana.room(places[0]!)!.unread && !bia.room(places[1]!)!.unread);
    await Promise.all([say(ana, screens[0].roomId, 'cadê você?'), say(bia, screens[1].roomId, 'e você?')]);
    words += 2;
    // They must not only meet for a moment and then change places.
    const hasAll = (one: ChatSession) =>
      rooms.flatMap((id) => said(one, id)).length === words && !rooms.some((id) => one.isSending(id));
    await until(() => hasAll(ana) && hasAll(bia));
    await until(() => screens[0].roomId === screens[1].roomId);
    // The encrypted room wins over the plain one, whichever of them a person had open.
    if (which === 'one') expect(screens[0].roomId).toBe(rooms[0]);
    for (const screen of screens) screen.leave();
    // What was said in the other room shows in the list, until it is read as well.
    for (const one of [ana, bia]) {
      await until(() => {
        for (const { id, unread } of one.rooms()) if (unread) one.markRead(id);
        return rooms.every((id) => !one.room(id)!.unread);
      });
    }
  }
});
