/*
 * Plays conversations between sessions on a test server and checks that no line reaches somebody
 * its sender didn't mean, goes out in the clear where a room is encrypted, or passes for something
 * it isn't. Several cases bend what a session knows: they stall its sync, take it offline, log in
 * anew or send raw requests with `ask`, past the session itself. `typesSent` then shows what left
 * a session, and `said` what arrived.
 */
import { beforeAll, expect, it, onTestFinished } from 'vitest';
import { ask, type Person } from '../../server/testing';
import { pause } from '../base/promises';
import { FORUM_REPLY, FORUM_RESOLVE } from '../community/forum';
import { ChatSession } from './ChatSession';
import {
  channel,
  flood,
  follow,
  friendships,
  friendsTalk,
  goAway,
  group,
  intercept,
  nick,
  numbered,
  said,
  say,
  signIn,
  signInAll,
  stallSync,
  syncAnew,
  until,
} from './testing';

/**
 * Shared by several cases. `talk` is the conversation of ana and bia, and later cases still expect
 * `openDm` to return it.
 */
let ana: ChatSession;
let bia: ChatSession;
let zed: ChatSession;
let talk: string;

beforeAll(async () => {
  [ana, bia, zed] = await signInAll('ana', 'bia', 'zed');
  talk = await friendsTalk(ana, bia);
});

/**
 * Replaces the whole content of a membership event, so a case can put `is_direct` on a join or a
 * leave too.
 */
const setMember = ({ client }: ChatSession, roomId: string, { userId }: ChatSession, content: object) =>
  client.sendStateEvent(roomId, 'm.room.member' as never, content as never, userId);

/** The types of the events that leave a session from now on. */
function typesSent(session: ChatSession): string[] {
  const sent: string[] = [];
  intercept(session, (address, send) => {
    // The path ends in the type and a transaction id, so `/send/m.room.message/t1` gives
    // `m.room.message`. State events take another path and aren't counted.
    if (address.includes('/send/')) sent.push(address.split('/').at(-2)!);
    return send();
  });
  return sent;
}

it("lets no stranger's room take the place of two friends' conversation", async () => {
  const { room_id: trap } = await zed.client.createRoom({
    preset: 'public_chat' as never,
    invite: [ana.userId, bia.userId],
  });
  await Promise.all([follow(ana, trap), follow(bia, trap)]);
  await say(zed, trap, 'oi');
  // Zed's leaving makes ana and bia the only two members, with a direct mark in the room's state:
  // it now looks like their conversation.
  await setMember(zed, trap, zed, { membership: 'leave', is_direct: true });
  await until(() => ana.client.getRoom(trap)!.getMember(zed.userId)!.membership === 'leave');
  await until(() => ana.client.getRoom(trap)!.getMember(bia.userId)?.membership === 'join');
  expect(ana.room(trap)?.kind).toBe('group');
  expect(await ana.openDm(bia.userId)).toBe(talk);
});

it('calls a conversation a group while a third person reads along, and gives the two one of their own', async () => {
  const [eva, rui, caio] = await signInAll('eva', 'rui', 'caio');
  const shared = await friendsTalk(eva, rui);
  await rui.client.invite(shared, caio.userId);
  await until(() => eva.room(shared)!.kind === 'group');
  await follow(caio, shared);
  await until(() => eva.timeline(shared).some(({ sender, kind }) => kind === 'join' && sender === caio.userId));
  await eva.submit(shared, `/msg ${nick(rui)} segredo`);
  await until(() => rui.inviteKey());
  await rui.acceptInvites();
  await until(() => rui.rooms().some(({ kind, lastBody }) => kind === 'dm' && lastBody === 'segredo'));
  expect(said(caio, shared)).toEqual([]);

  // With caio gone there are two rooms for the same pair. Both sessions must settle on the same
  // one, or each would write where the other doesn't look.
  await caio.leaveRoom(shared);
  await until(() => eva.rooms().length === 1 && rui.rooms().length === 1);
  expect(eva.rooms()[0]!.id).toBe(rui.rooms()[0]!.id);
});

it('sends nothing again to a third person who came while the sender was away, until the sender has seen them', async () => {
  const [eva, rui, caio] = await signInAll('eva', 'rui', 'caio');
  const shared = await friendsTalk(eva, rui);
  await say(eva, shared, 'oi');
  const comeBack = goAway(eva);
  await eva.submit(shared, 'segredo');
  const { id } = await until(() => eva.timeline(shared).find(({ failed }) => failed));
  // Ends the request for the next sync, which would still be answered.
  await rui.submit(shared, 'oi?');
  await until(() => eva.isOffline());
  await rui.client.invite(shared, caio.userId);
  await follow(caio, shared);
  comeBack();
  // Eva may not know of caio yet, so the line must fail again and not reach him.
  eva.resend(shared, id);
  await until(() => eva.room(shared)!.kind === 'group' && eva.timeline(shared).some(({ failed }) => failed));
  eva.resend(shared, id);
  await until(() => said(caio, shared).includes('segredo'));
});

it('takes no group for a conversation with somebody who has left it, though the others have long been silent', async () => {
  const [eva, rui, caio] = await signInAll('eva', 'rui', 'caio');
  const roomId = await group(caio, eva, rui);
  await caio.client.setRoomName(roomId, 'Turma');
  // As some other clients do.
  await eva.addDirect(rui.userId, roomId);
  // Pushes the membership events out of what a new login loads, so that session doesn't know who
  // caio is.
  await flood(eva, roomId, numbered('ruído', 40));
  const signInAgain = async () =>
    signIn(await ChatSession.login(eva.creds.baseUrl, eva.userId, (eva.creds as Person).password));
  const again = await signInAgain();
  expect(again.client.getRoom(roomId)!.getMember(caio.userId)).toBeNull();
  await rui.leaveRoom(roomId);
  // Eva and caio remain. Two members and a direct record aren't enough to make this a conversation
  // with rui.
  await until(() => again.room(roomId)?.joined === 2);
  expect(again.room(roomId)).toMatchObject({ kind: 'group', name: 'Turma' });

  await flood(eva, roomId, numbered('mais', 40));
  const later = await signInAgain();
  // The group isn't returned for rui, who has left it; without a friendship no new conversation is
  // opened either.
  await expect(later.openDm(rui.userId)).rejects.toThrow('amizade');
  expect(later.room(roomId)).toMatchObject({ kind: 'group', name: 'Turma' });
});

it('keeps a recorded conversation before one that only looks direct', async () => {
  const { room_id: other } = await bia.client.createRoom({ invite: [ana.userId], is_direct: true });
  await until(() => ana.client.getRoom(other));
  await ana.joinRoomId(other);
  await say(bia, other, 'em claro');
  await until(() => said(ana, other).length);
  expect(await ana.openDm(bia.userId)).toBe(talk);
});

// Both rooms start in a form that isn't a contact request, by lacking the mark or by bearing an
// alias, and turn direct only after ana is in.
it.each([
  ['a mark after a plain invitation', {}],
  ['an alias that is taken away again', { is_direct: true, room_alias_name: `isca-${Date.now()}` }],
])('lets %s get round no contact request', async (_, options) => {
  const { room_id: roomId } = await zed.client.createRoom({ invite: [ana.userId], ...options });
  await follow(ana, roomId);
  if ('room_alias_name' in options)
    await zed.client.sendStateEvent(roomId, 'm.room.canonical_alias' as never, {} as never);
  await setMember(zed, roomId, zed, { membership: 'join', is_direct: true });
  await say(zed, roomId, 'pronto');
  await until(() => said(ana, roomId).length);
  expect(ana.room(roomId)!.kind).toBe('group');
});

it('lets an invitation that turns direct while the join is on its way get round no contact request', async () => {
  const { room_id: roomId } = await zed.client.createRoom({ invite: [ana.userId] });
  await until(() => ana.client.getRoom(roomId));
  const resume = await stallSync(ana);
  await setMember(zed, roomId, ana, { membership: 'invite', is_direct: true });
  // Ana's session still sees the plain invitation, so it joins and records the room as a group.
  // That record decides, not the later mark.
  await ana.acceptInvites();
  // More than one sync brings, so that the plain invitation is no longer in the timeline.
  for (let i = 0; i < 42; i += 1) await say(zed, roomId, `${i}`);
  resume();
  await until(() => said(ana, roomId).includes('41'));
  // The record is written without being awaited, so the kind may lag behind the join.
  await expect.poll(() => ana.room(roomId)!.kind).toBe('group');
});

it('opens no second conversation, and no group in the clear, before the first sync', async () => {
  const [eva, rui] = await signInAll('eva', 'rui');
  const first = await friendsTalk(eva, rui);
  eva.stop();
  const again = new ChatSession(eva.creds);
  onTestFinished(() => again.stop());
  await again.refreshFriends(friendships({ friends: [rui] }));
  const opening = Promise.all([again.openDm(rui.userId), again.createGroup([rui.userId])]);
  // Leaves time for a hasty `openDm` or `createGroup` to act; both must wait until the session
  // knows its rooms.
  await pause(200);
  await again.start();
  const [opened, group] = await opening;
  expect([opened, again.isEncrypted(group)]).toEqual([first, true]);
});

it('sends nothing in the clear after turning encryption on, while the sync stalls', async () => {
  const roomId = await channel(ana, []);
  const resume = await stallSync(ana);
  const sent = typesSent(ana);
  await ana.enableEncryption(roomId);
  // Not awaited here: sending may have to wait for the sync, which `resume` lets go on.
  const sending = ana.submit(roomId, 'segredo');
  await pause(200);
  resume();
  await sending;
  await expect.poll(() => sent, { timeout: 15_000 }).toEqual(['m.room.encrypted']);
});

it('sends nothing by the state that a room had when the user went', async () => {
  const roomId = await channel(bia, [ana]);
  await ana.client.leave(roomId);
  await until(() => ana.client.getRoom(roomId)!.getMyMembership() === 'leave');
  await bia.enableEncryption(roomId);
  await stallSync(ana);
  // A raw join that the stalled session doesn't hear of. It still has the room as left and
  // unencrypted, so it must refuse to send.
  await ask(ana.creds as Person, 'POST', `/join/${roomId}`, {});
  await expect(say(ana, roomId, 'segredo')).rejects.toThrow('você não está mais aqui');
});

it('sends nothing in the clear into a new encrypted room whose state comes in pieces', async () => {
  let rest: object | undefined;
  const sent = typesSent(ana);
  intercept(ana, async (address, send) => {
    if (!address.includes('/sync')) return send();
    // Widens the gap between the two pieces to half a second, in which the room's encryption isn't
    // known yet.
    await pause(rest ? 500 : 100);
    const answer = rest ?? (await (await send()).json());
    rest = undefined;
    for (const [roomId, { timeline }] of Object.entries<{ timeline?: { events: { type: string }[] } }>(
      answer.rooms?.join ?? {},
    )) {
      if (timeline?.events[0]?.type !== 'm.room.create') continue;
      // `splice` also cuts the array that stays: of eight events, this answer keeps the first two
      // and the next one brings six. That next answer doesn't begin with the creation, so it isn't
      // cut again.
      rest = { ...answer, rooms: { join: { [roomId]: { timeline: { events: timeline.events.splice(2) } } } } };
      // Only the timeline is kept, or the room's other fields could give the rest away early.
      answer.rooms.join[roomId] = { timeline };
    }
    return Response.json(answer);
  });
  await syncAnew(ana);
  const before = new Set(ana.client.getRooms());
  const made = ana.createGroup([bia.userId]);
  // Finds the room without waiting for `createGroup`, so that 'cedo' is submitted as early as
  // possible.
  const { roomId } = await until(() => ana.client.getRooms().find((room) => !before.has(room)));
  await ana.submit(roomId, 'cedo');
  await ana.submit(await made, 'logo');
  await until(() => sent.length === 2);
  expect(sent).toEqual(['m.room.encrypted', 'm.room.encrypted']);
  await follow(bia, roomId);
  await until(() => said(bia, roomId).join() === 'cedo,logo');
});

it('takes no edit in the clear for an encrypted line', async () => {
  const id = await say(bia, talk, 'pago dez');
  const path = `/rooms/${encodeURIComponent(talk)}/send/m.room.message/forged`;
  const { event_id } = await ask(bia.creds as Person, 'PUT', path, {
    msgtype: 'm.text',
    body: '* pago mil',
    'm.new_content': { msgtype: 'm.text', body: 'pago mil' },
    'm.relates_to': { rel_type: 'm.replace', event_id: id },
  });
  await until(() => ana.client.getRoom(talk)!.findEventById(event_id as string));
  // Both texts begin with 'pago', so this waits for the decryption without deciding which one
  // wins.
  await until(() => said(ana, talk).at(-1)?.startsWith('pago'));
  expect([said(ana, talk).at(-1), ana.room(talk)!.lastBody]).toEqual(['pago dez', 'pago dez']);
});

it('lets nothing in the clear answer or resolve an encrypted topic', async () => {
  const roomId = await channel(ana, []);
  await ana.enableEncryption(roomId);
  const post = await ana.forumPost(roomId, 'dúvida', '');
  for (const type of [FORUM_REPLY, FORUM_RESOLVE]) {
    // One content serves both types. Ana wrote the topic herself, so lack of rights can't be why
    // these are ignored, only that they are in the clear.
    const forged = { post, body: 'pago', resolved: true };
    const { event_id } = await ask(ana.creds as Person, 'PUT', `/rooms/${roomId}/send/${type}/${type}`, forged);
    await until(() => ana.client.getRoom(roomId)!.findEventById(event_id as string));
  }
  const topic = await until(async () => (await ana.forum(roomId))[0]);
  expect([topic.replies, topic.resolved]).toEqual([[], undefined]);
});
