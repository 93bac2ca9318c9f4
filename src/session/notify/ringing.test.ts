/*
 * Drives the signals of calls between signed-in sessions on a test server: one side announces,
 * cancels or declines, and `until` polls the other side until its ring appears or goes. Ana, Bia
 * and their encrypted conversation are made once and shared, so Bia's ring, ended calls and rate
 * limit carry over from test to test. Tests that this would disturb sign in a pair of their own or
 * begin with `forgetCalls`. Several intercept requests to delay, fail or alter them, and one hands
 * made-up events of a chosen age straight to `maybeRing`.
 */
import { MatrixEvent } from 'matrix-js-sdk';
import { beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { type Person, person } from '../../../server/testing';
import { callBlockedReason, callPref } from '../../calls/privateCalls';
import type { ChatSession } from '../ChatSession';
import { CALL_EVENT } from '../eventTypes';
import {
  channel,
  friendships,
  friendsTalk,
  intercept,
  signIn,
  signInAll,
  syncAnew,
  testServer,
  until,
} from '../testing';
import { type CallDeclined, Ringer } from './ringing';

let ana: ChatSession;
let bia: ChatSession;
let biasAccount: Person;
let roomId: string;

beforeAll(async () => {
  biasAccount = await person(testServer(), 'bia');
  [ana, bia] = await Promise.all([signIn('ana'), signIn(biasAccount)]);
  roomId = await friendsTalk(ana, bia);
  expect([ana.cryptoReady, ana.isEncrypted(roomId)]).toEqual([true, true]);
});

/**
 * Resolves with the ring itself, so that a test can look at its fields.
 */
const rings = (session = bia) => until(() => session.ringing());
const isQuiet = (session = bia) => until(() => !session.ringing());

/** Ana's calls in the tests before no longer count, neither as given up nor for the rate limit. */
const forgetCalls = () => Object.assign(bia, { ringer: new Ringer(bia) });

/** Ana calls; Bia's app has heard of it when this is done. */
async function call(room: string): Promise<void> {
  // A signal enters `heard` even if it may not ring, and the decision to ring follows in the same
  // synchronous run. Once the set has grown, `ringing()` being null means refused and not merely
  // late.
  const { size } = bia.ringer.heard;
  ana.announceCall(room, true);
  await until(() => bia.ringer.heard.size > size);
}

it('rings in an encrypted conversation until the caller gives up or the call is declined', async () => {
  const declined: CallDeclined[] = [];
  bia.onCallDeclined((call) => declined.push(call));
  ana.announceCall(roomId, true);
  expect(await rings()).toMatchObject({ roomId, from: ana.userId, fromName: ana.myName(), video: true });
  // The caller hears the own "start" as well, but of the user's own signals only a "decline" has
  // an effect.
  expect(ana.ringing()).toBeNull();
  ana.cancelCall(roomId);
  await isQuiet();

  bia.announceCall(roomId, false);
  expect((await rings(ana)).video).toBe(false);
  ana.declineCall(roomId);
  // No wait here: `declineCall` ends the own ring at once, before the server has the signal.
  expect(ana.ringing()).toBeNull();
  await until(() => declined.length);
  expect(declined).toMatchObject([{ roomId, by: ana.userId, byName: ana.myName(), dm: true }]);
});

it('leaves what was written before a refused call unread, and rings no more for it, also after a restart', async () => {
  const account = await person(testServer(), 'rui');
  const [eva, rui] = await Promise.all([signIn('eva'), signIn(account)]);
  const talk = await friendsTalk(eva, rui);
  const { promise: refused, resolve } = Promise.withResolvers<CallDeclined>();
  eva.onCallDeclined(resolve);
  await eva.client.sendTextMessage(talk, 'posso ligar?');
  eva.announceCall(talk, false);
  await rings(rui);
  rui.declineCall(talk);
  // The one unread message is the text. Declining must not mark it as read, and the call itself
  // doesn't count.
  await until(() => rui.room(talk)!.unread === 1);
  await refused;
  rui.stop();
  const again = await signIn(account);
  // The two signals are the call and its refusal. Only when both are heard does a null ring prove
  // anything: in whichever order they were decrypted, the refusal by the user's own account ends
  // the call.
  await until(() => again.room(talk)?.unread === 1 && again.ringer.heard.size === 2);
  expect(again.ringing()).toBeNull();
});

it('counts no call as unread, also when its keys come late', async () => {
  const [eva, rui] = await Promise.all([signIn('eva'), signIn('rui')]);
  const late: object[] = [];
  let isLate = true;
  // Holds back the to-device events, which bring the keys, while `isLate` is set. Later ones queue
  // up behind them, and `splice(0)` then hands over all at once, in their order.
  intercept(rui, async (address, send) => {
    const answer = await send();
    if (!address.includes('/sync')) return answer;
    const news = await answer.json();
    late.push(...(news.to_device?.events ?? []));
    return Response.json({ ...news, to_device: { events: isLate ? [] : late.splice(0) } });
  });
  const talk = await friendsTalk(eva, rui);
  eva.announceCall(talk, false);
  eva.cancelCall(talk);
  // Without keys nobody can tell the call and its cancellation from messages, so both count for
  // now.
  await until(() => rui.room(talk)?.unread === 2);
  isLate = false;
  await syncAnew(rui);
  await until(() => rui.room(talk)?.unread === 0);
});

// The first send gets a 502, the second a network error. Failures are noted by path, so a retry
// passes only if it uses the same path as the attempt before.
it('rings, and stops, also when each word of it fails once', async () => {
  const failed = new Set<string>();
  intercept(ana, async (address, send) => {
    const [path = ''] = address.split('?');
    if (!path.includes('/send/') || failed.has(path)) return send();
    failed.add(path);
    if (failed.size > 1) throw new TypeError('fetch failed');
    return new Response('<html>Bad gateway', { status: 502 });
  });
  ana.announceCall(roomId, false);
  await rings();
  ana.cancelCall(roomId);
  await isQuiet();
  // One path for the start and one for the cancellation: a retry under a new path would have
  // failed too and made this more than two.
  expect(failed.size).toBe(2);
});

it('rings again at once after a refusal, six times a minute, and keeps a line of each call', async () => {
  const [eva, rui] = await signInAll('eva', 'rui');
  const talk = await friendsTalk(eva, rui);
  for (let count = 1; count <= 6; count += 1) {
    eva.announceCall(talk, false);
    await rings(rui);
    rui.declineCall(talk);
    // An empty job in the queue is done only after the refusal before it was sent. Otherwise the
    // refusal could get a later time than the next call, which would then count as already
    // declined.
    await rui.ringer.sending(async () => {});
  }
  // Six rings within the minute are on record, so this seventh call is held back from ringing.
  eva.announceCall(talk, false);
  // Waiting for the seventh line shows that the last call has arrived; the refusals add no lines
  // of this kind.
  await until(() => rui.timeline(talk).filter(({ kind }) => kind === 'call').length === 7);
  expect(rui.ringing()).toBeNull();
});

it('rings only for as long as the call is fresh, and once for each', async () => {
  const room = bia.client.getRoom(roomId)!;
  forgetCalls();
  // The id is made from the age, so two events of the same age would count as one signal.
  const aged = (age: number, content = {}) =>
    new MatrixEvent({
      type: CALL_EVENT,
      event_id: `$${age}`,
      sender: ana.userId,
      room_id: roomId,
      origin_server_ts: Date.now() - age,
      content,
      unsigned: { age },
    });
  // A call rings for 40 seconds, so one of 41 is over before it is heard.
  bia.maybeRing(aged(41_000), room);
  expect(bia.ringing()).toBeNull();
  // The timer gets only what is left of the 40 seconds, here about 100 ms, which is why the ring
  // soon ends by itself.
  bia.maybeRing(aged(39_900), room);
  expect(bia.ringing()).not.toBeNull();
  await isQuiet();
  // On start-up the library decrypts the newest event first. Here somebody gave up, and called again.
  const cancel = { action: 'cancel' };
  const newest = aged(2000);
  for (const event of [newest, aged(2500), aged(3000, cancel), aged(4000)]) bia.maybeRing(event, room);
  // The call 2.5 seconds old can't replace a newer ring, the cancellation at 3 seconds is older
  // than the ring and leaves it alone, and the call at 4 seconds lies before that cancellation.
  expect(bia.ringing()?.ts).toBe(newest.getTs());
  // Now the cancellation is newer than the ring and ends it. The call made half a second before it
  // is heard afterwards, and stays silent.
  for (const event of [aged(500, cancel), aged(1000)]) bia.maybeRing(event, room);
  expect(bia.ringing()).toBeNull();
  const fresh = aged(0);
  bia.maybeRing(fresh, room);
  bia.dismissRing();
  // The same id a second time: without deduplication a dismissed call would start ringing again.
  bia.maybeRing(fresh, room);
  expect(bia.ringing()).toBeNull();
});

it('rings on a device whose clock is fast, also when the server leaves out the age of events', async () => {
  intercept(bia, async (address, send) => {
    const answer = await send();
    if (!address.includes('/sync')) return answer;
    // A reviver that returns undefined removes the key, so `age` vanishes at every depth. The date
    // header is passed on, as the clock is measured by it.
    const ageless = JSON.parse(await answer.text(), (key, value) => (key === 'age' ? undefined : value));
    return Response.json(ageless, { headers: { date: answer.headers.get('date')! } });
  });
  // With the device a minute ahead, a new call would look 60 seconds old, past the 40 for which it
  // may ring, unless the clock is corrected.
  vi.setSystemTime(Date.now() + 60_000);
  onTestFinished(() => void vi.useRealTimers());
  await syncAnew(bia);
  // The value is negative when the device is ahead. The call has to wait until this has been
  // measured.
  await until(() => bia.connection.clockAheadByDate < -50_000);
  bia.clockAhead = undefined;
  ana.announceCall(roomId, true);
  await rings();
  bia.dismissRing();
});

it('rings in groups and never in channels, nor for the call that the user is in', async () => {
  forgetCalls();
  const open = await channel(ana, [bia]);
  await call(open);
  expect(bia.ringing()).toBeNull();
  // Even without its alias and with entry by invitation, the room stays silent: what counts is
  // that it has ever had an alias.
  await ana.writeState(open, 'm.room.canonical_alias', {});
  await ana.writeState(open, 'm.room.join_rules', { join_rule: 'invite' });
  await call(open);
  expect(bia.ringing()).toBeNull();

  const group = await ana.createGroup([bia.userId]);
  await until(() => bia.client.getRoom(group));
  await bia.acceptInvites();
  await until(() => ana.client.getRoom(group)?.getJoinedMemberCount() === 2);
  // The call that the user is in is turned away before it is counted for the rate limit.
  bia.inCall = group;
  await call(group);
  expect(bia.ringing()).toBeNull();
  bia.inCall = null;
  // Other clients make groups in which one may ask for entry.
  await ana.writeState(group, 'm.room.join_rules', { join_rule: 'knock' });
  ana.announceCall(group, true);
  expect((await rings()).group).toBe(bia.room(group)!.name);
  bia.dismissRing();
});

it('lets through only those from whom the user takes calls', async () => {
  await bia.setCallPref('nobody');
  await call(roomId);
  expect(bia.ringing()).toBeNull();
  await bia.setCallPref('friends');
  await bia.setFriend(ana.userId, false);
  // Bia's list of friends has not come yet, so this call is neither refused nor rung: it waits.
  await call(roomId);
  expect(bia.ringing()).toBeNull();
  // On start-up the list of friends may come after a call.
  await bia.refreshFriends(friendships({ friends: [ana] }));
  // Nobody has called anew: this is the call from before, which rings now that the list names Ana
  // as a friend.
  await rings();
  bia.dismissRing();
  // An empty list is still a list, so the next call is refused at once instead of waiting.
  await bia.refreshFriends(friendships());
  await call(roomId);
  expect(bia.ringing()).toBeNull();
  await bia.setCallPref('everyone');
  ana.announceCall(roomId, true);
  await rings();
});

// `constructor` is a name that every plain object inherits. A lookup that took it for a known
// choice would go wrong; it has to count as `friends`, like other unknown values.
it.each([
  ['friends', true, null],
  ['friends', false, 'só amigos podem ligar em privado'],
  ['constructor', false, 'só amigos podem ligar em privado'],
  ['nobody', true, 'esta pessoa não recebe chamadas privadas'],
  ['everyone', false, null],
])('someone who takes calls of %s, friend: %s', (allow, friend, reason) => {
  expect(callBlockedReason({ pref: callPref({ allow }), friend })).toBe(reason);
});

it('leaves no line of a call or a nudge that the server refused', async () => {
  const [eva, rui] = await Promise.all([signIn('eva'), signIn('rui')]);
  const talk = await friendsTalk(eva, rui);
  const refusal = { errcode: 'M_FORBIDDEN', error: 'você está silenciado pela equipe' };
  intercept(eva, async (address, send) =>
    address.includes('/send/') ? Response.json(refusal, { status: 403 }) : send(),
  );
  eva.announceCall(talk, false);
  // Waits until the attempt to send the call is over, as `announceCall` itself returns nothing to
  // wait for.
  await eva.ringer.sending(async () => {});
  // The server's own words reach the user in place of the general message.
  expect(await eva.nudge(talk)).toEqual({ error: refusal.error });
  expect(eva.timeline(talk).filter(({ kind, nudge }) => kind === 'call' || nudge)).toEqual([]);
});
