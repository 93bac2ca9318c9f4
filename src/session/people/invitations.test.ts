/*
 * Plays invitations between signed-in sessions and checks which ones a session joins by itself,
 * which it lists as contact requests, and what is left after a failure. `ask` returns once the
 * invited session has synced the invitation, so that `acceptInvites` can find it. Where the
 * session's own state may be stale, a case asks the server for the joined rooms instead.
 */
import { Preset, type Visibility } from 'matrix-js-sdk';
import { expect, it } from 'vitest';
import type { ChatSession } from '../ChatSession';
import { GROUP_EVENT } from '../eventTypes';
import { friendships, goAway, intercept, signInAll, until } from '../testing';

/** `from` wants to talk with `to` in private, or in a group; gives the room. */
async function ask(from: ChatSession, to: ChatSession, is_direct = true): Promise<string> {
  // The preset gives both people the same power level, which later keeps the sender from kicking
  // the invited one.
  const { room_id } = await from.client.createRoom({
    is_direct,
    invite: [to.userId],
    preset: Preset.TrustedPrivateChat,
    visibility: 'private' as Visibility,
  });
  await until(() => membership(to, room_id) === 'invite');
  return room_id;
}

const membership = (session: ChatSession, roomId: string) => session.client.getRoom(roomId)?.getMyMembership();

const waiting = (session: ChatSession) => session.contactRequests().map(({ roomId }) => roomId);

it('lets friends in, and asks about strangers as long as the user wants that', async () => {
  const [ana, bia, caio, dora, edu] = await signInAll('ana', 'bia', 'caio', 'dora', 'edu');
  let answer = () => {};
  const read = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const source = friendships({ friends: [bia], outgoing: [caio] });
  // The answer is held back until `answer` is called, so `friendsPending` stays true for the
  // checks before that.
  const refreshed = ana.refreshFriends({ ...source, friends: () => read.then(source.friends) });

  const friend = await ask(bia, ana);
  const wanted = await ask(caio, ana);
  const stranger = await ask(dora, ana);
  const blocked = await ask(edu, ana);
  // While the user wants to be asked, a blocked person's invitation is neither joined nor listed.
  await ana.setBlocked(edu.userId, true);
  // Another app's group, where nobody else has come in yet.
  const group = await ask(dora, ana, false);

  // Who the friends are is not known yet.
  await ana.acceptInvites();
  // It isn't direct, so it needs no knowledge of friends and is joined while their list still
  // loads.
  await until(() => membership(ana, group) === 'join');
  expect(waiting(ana)).toEqual([]);
  expect(membership(ana, friend)).toBe('invite');

  answer();
  await refreshed;
  await until(() => membership(ana, friend) === 'join' && membership(ana, wanted) === 'join');
  expect(ana.contactRequests()).toMatchObject([{ roomId: stranger, userId: dora.userId }]);
  expect(ana.accountData('m.direct')).toMatchObject({ [bia.userId]: [friend], [caio.userId]: [wanted] });

  // No invitation needs an answer any more, so even the blocked person's is accepted.
  await ana.setAskBeforeDm(false);
  await until(() => membership(ana, stranger) === 'join' && membership(ana, blocked) === 'join');
  expect(ana.inviteKey()).toBe('');
});

it('answers contact requests', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const [good, bad] = [await ask(bia, ana), await ask(caio, ana)];
  const source = friendships();
  // Changes the object that the session already holds, so the refresh inside `setFriend` finds bia
  // among the friends.
  const requestFriend = async () => Object.assign(source, friendships({ friends: [bia] }));
  await ana.refreshFriends(Object.assign(source, { requestFriend }) as never);
  await ana.acceptContact(good, true);
  await ana.refuseContact(bad);
  await until(() => membership(ana, good) === 'join');
  expect(waiting(ana)).toEqual([]);
  expect(ana.isFriend(bia.userId)).toBe(true);
  // Read in caio's session, as ana's forgets a room that it refuses.
  const refusal = () => caio.client.getRoom(bad)?.currentState.getStateEvents('m.room.member', ana.userId);
  await until(() => refusal()?.getContent().membership === 'leave');
  expect(refusal()?.getContent().reason).toBe('não aceita conversar no momento');
  await expect(ana.acceptContact('!nada:x')).rejects.toThrow('pedido de contato não encontrado');
  // The friendship alone has let her in before: that makes no group of the talk.
  expect(ana.client.getRoom(good)!.getAccountData(GROUP_EVENT)).toBeUndefined();
});

it('accepts every invitation that it can, whatever becomes of the others', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const [withdrawn, dead, open] = [await ask(bia, ana, false), await ask(bia, ana, false), await ask(bia, ana, false)];
  // Matrix lets nobody revoke an invitation at the same power level: it stays, and leads into an empty room.
  await bia.client.leave(dead);
  // The session's state is stale: it syncs no more.
  ana.client.stopClient();
  await ana.client.leave(withdrawn);

  // The error is that of the withdrawn invitation. The dead one counts as no failure: its room is
  // left and forgotten. Neither keeps `open` from being joined.
  await expect(ana.refreshFriends(friendships())).rejects.toThrow(/not invited/);
  expect((await ana.client.getJoinedRooms()).joined_rooms).toEqual([open]);
  expect(ana.client.getRoom(dead)).toBeNull();
  // The stale invitation fails again in the refresh, which `setFriend` swallows once the request
  // itself has gone through.
  await expect(ana.setFriend(bia.userId, true)).resolves.toBeUndefined();
});

it('enters a direct conversation only once it is recorded, or it could stay hidden behind another', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  await ana.refreshFriends(friendships({ friends: [bia] }));
  const roomId = await ask(bia, ana);
  let isOffline = true;
  intercept(ana, async (address, send) => {
    // Only the write of the direct conversations fails; a join would still succeed, so the empty
    // list below proves that none was tried.
    if (isOffline && address.includes('m.direct')) throw new TypeError('fetch failed');
    return send();
  });
  await expect(ana.acceptInvites()).rejects.toThrow('fetch failed');
  expect((await ana.client.getJoinedRooms()).joined_rooms).toEqual([]);
  isOffline = false;
  await ana.acceptInvites();
  await until(() => membership(ana, roomId) === 'join');
  expect(ana.recordedDms().get(roomId)).toBe(bia.userId);
});

it('takes back what the user asked for', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await ask(ana, bia);
  await until(() => ana.sentRequests().length);
  const request = { key: `sent:${roomId}`, kind: 'contact', userId: bia.userId, name: bia.myName(), roomId };
  expect(ana.sentRequests()).toEqual([request]);

  const comeBack = goAway(ana);
  // Only a refusal for lack of rights is passed over, so being offline throws and the request
  // stays listed for another try.
  await expect(ana.cancelSentRequest(ana.sentRequests()[0]!)).rejects.toThrow();
  comeBack();
  await ana.cancelSentRequest(ana.sentRequests()[0]!);
  expect(ana.sentRequests()).toEqual([]);
  // The invitation outlives the withdrawal but leads into an empty room, so the join fails and
  // bia's session drops it.
  await expect(bia.acceptContact(roomId)).rejects.toThrow('pedido de contato não encontrado');
  expect(waiting(bia)).toEqual([]);

  const again = await ask(ana, bia);
  await bia.acceptContact(again);
  await until(() => membership(bia, again) === 'join');
});
