/*
 * Tests calls and voice sessions end to end: tokens are requested through the product's API, and a
 * seat then connects to the media server with them, so both the answers and the actual grants are
 * checked. The tests share one set of servers, while scene gives each its own people and channel.
 * Removals and changed rights reach a seat some time after their cause, hence the polling with
 * long timeouts. The last test points the shared product at a dead media server, so it has to stay
 * last.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { path } from '../../../src/api/operation';
import { withMuted } from '../../../src/channels/timedMutes';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { MODES_EVENT } from '../../../src/text/modesState';
import { seat } from '../../media/testing';
import { channel, servers, type TestServers } from '../../testing';
import { channelState, setChannelState } from '../channels/channelRooms';
import { linked, refusal, type Somebody, somebody, talkOf } from '../safety/testing';
import { mediaRoomsOf } from './mediaRooms';

let net: TestServers;
beforeAll(async () => {
  net = await servers();
});
afterAll(() => net.stop());

/**
 * The order matters in both lists: toEqual compares it, and the product lists the sound sources
 * before the picture ones.
 */
const SOUND = ['MICROPHONE', 'SCREEN_SHARE_AUDIO'];
const PICTURE = ['CAMERA', 'SCREEN_SHARE'];

async function scene() {
  const [founder, member] = await Promise.all([somebody(net, 'ana'), somebody(net, 'bia')]);
  const { roomId } = await channel(net, founder, { registered: true });
  await member.joins(roomId);
  return { founder, member, roomId };
}

/**
 * Without a session this enters the room's own call, with one the voice session of that name.
 */
const enters = async (who: Somebody, room: string, session?: string) =>
  seat(net.api, (await who.api.callToken(room, session)).token);

const ids = (people: { id: string }[]) => people.map(({ id }) => id);

// Columns: label, letters on the account, modes of the channel, flags expected to be true in the
// answer, and sources expected in the grant. Under +C only the flag changes and the grant keeps
// all four sources. With m and -V together nothing may be sent, and the empty source list must not
// turn into permission for everything.
it.each([
  ['nothing', '', {}, {}, [...SOUND, ...PICTURE]],
  ['m', 'm', {}, { no_mic: true }, PICTURE],
  ['c', 'c', {}, { no_video: true }, SOUND],
  ['-V', '', { no_video: true }, { no_video: true }, SOUND],
  ['+C', '', { video_only: true }, { video_only: true }, [...SOUND, ...PICTURE]],
  ['m and -V', 'm', { no_video: true }, { no_mic: true, no_video: true }, []],
])('with %s, the answer and the grants say the same', async (_, letters, modes, flags, sources) => {
  const { member, roomId } = await scene();
  net.product.account(member.userId).modes = letters;
  await setChannelState(net.product, roomId, MODES_EVENT, modes);
  // The token differs each time, so it is split off; toEqual then demands exactly the three flags
  // and nothing else.
  const { token, ...answer } = await member.api.callToken(roomId);
  expect(answer).toEqual({ no_mic: false, no_video: false, video_only: false, ...flags });
  const place = await seat(net.api, token);
  expect(place.sources).toEqual(sources);
  expect([await place.sounds('MICROPHONE'), await place.sounds('CAMERA')]).toEqual([!letters.includes('m'), false]);
});

it('gives tokens and tells who is there to members only', async () => {
  const { founder, member, roomId } = await scene();
  const [stranger, invited] = await Promise.all([somebody(net, 'caio'), somebody(net, 'davi')]);
  const talk = await talkOf(founder, member);
  await founder.invites(talk, invited.userId);
  // An invitation is not membership: the invited person is refused just like the stranger. Three
  // pairs of person and room with three requests each make nine refusals.
  for (const [who, room] of [
    [stranger, roomId],
    [stranger, talk],
    [invited, talk],
  ] as const)
    for (const ask of [who.api.callToken(room), who.api.callParticipants(room), who.api.callSessions(room)].map(
      refusal,
    ))
      expect(await ask).toBe('você não está nesta conversa');

  const { token } = await member.api.callToken(talk);
  // The end of the token belongs to its signature, so changing the last four characters makes the
  // media server reject it.
  await expect(seat(net.api, `${token.slice(0, -4)}AAAA`)).rejects.toThrow('401');
  // Holding a token does not count as being there; only the connection on the next line puts the
  // member on the list.
  expect(await founder.api.callParticipants(talk)).toEqual([]);
  const place = await seat(net.api, token);
  expect(ids(await founder.api.callParticipants(talk))).toEqual([member.userId]);
  expect(await founder.api.callParticipants(roomId)).toEqual([]);
  await place.leave();
  expect(await founder.api.callParticipants(talk)).toEqual([]);
});

it('lets those start a voice session who may, and everybody join it while somebody is in it', async () => {
  const { founder, member, roomId } = await scene();
  await setChannelState(net.product, roomId, CHANNEL_EVENT, { registered: true, voice: { roles: ['q'] } });
  // The slash, the space and the accented letters show that a name survives the escaping in the
  // media room's name and the decoding in the list of sessions.
  const name = 'Sala 1/ção';
  expect(await refusal(member.api.callToken(roomId, name))).toMatch('não pode abrir');
  // The blank name is trimmed to an empty one but still counts as a given session, so it is
  // refused instead of leading to the room's own call. 41 characters is one over the limit.
  for (const bad of [' ', 'a|b', 'x'.repeat(41)])
    expect(await refusal(founder.api.callToken(roomId, bad))).toMatch('Nome inválido');
  expect(await refusal(founder.api.callToken(await talkOf(founder, member), name))).toMatch('só canais');

  // The founder has to enter first: the member may not open the session and gets a token only
  // because somebody is already in it. The array evaluates its awaits one after the other.
  const places = [await enters(founder, roomId, name), await enters(member, roomId, name)];
  // This third seat is in the room's own call. It must not show up among the sessions, yet it
  // counts in in_voice: 2 in the session and 1 here make 3.
  await enters(founder, roomId);
  const [session, ...more] = await member.api.callSessions(roomId);
  expect([session?.name, ids(session!.participants), more]).toEqual([name, [founder.userId, member.userId], []]);
  expect(session?.started).toBeGreaterThan(Date.now() - 60_000);
  expect(await member.api.call('GET', path`/v1/channels/discovery?rooms=${roomId}`)).toMatchObject({
    channels: { [roomId]: { in_voice: 3 } },
  });

  for (const place of places) await place.leave();
  expect(await member.api.callSessions(roomId)).toEqual([]);
  // With everybody gone the session is no longer open, so the member's missing right to open one
  // counts again.
  expect(await refusal(member.api.callToken(roomId, name))).toMatch('não pode abrir');
});

type Scene = Awaited<ReturnType<typeof scene>>;

// Each row is a different reason for the member to lose the call. The test itself never removes
// the seat; it only causes the reason and waits.
it.each<[string, (scene: Scene) => unknown]>([
  [
    'is put out',
    ({ founder, member, roomId }) => founder.tries('POST', path`/rooms/${roomId}/kick`, { user_id: member.userId }),
  ],
  ['signs out', ({ member }) => member.tries('POST', '/logout')],
  ['gets n', ({ member }) => Object.assign(net.product.account(member.userId), { modes: 'n' })],
  ['meets +N', ({ roomId }) => setChannelState(net.product, roomId, MODES_EVENT, { no_calls: true })],
])('who %s is out of the call, and the old token does not keep them in', async (_, happen) => {
  const all = await scene();
  const { token } = await all.member.api.callToken(all.roomId);
  let place = await seat(net.api, token);
  await happen(all);
  await expect.poll(() => place.left, { timeout: 15_000 }).toBe('PARTICIPANT_REMOVED');
  expect(await refusal(all.member.api.callToken(all.roomId))).not.toBe('ok');
  // The old token still connects, because the media server knows nothing of the refusal. The
  // person is still being watched, and moving the clock by 2000 ms, the pause between two looks,
  // makes the next look due.
  place = await seat(net.api, token);
  await net.clock.advance(2000);
  await expect.poll(() => place.left, { timeout: 15_000 }).toBe('PARTICIPANT_REMOVED');
});

it('keeps a teenager from calls with people whom no guardian has approved, and nobody else', async () => {
  const [{ founder, member, roomId }, [mother, teo]] = await Promise.all([scene(), linked(net)]);
  const late = await somebody(net, 'caio');
  for (const one of [mother, teo, late]) await one.joins(roomId);
  await mother.family.setRules(teo.userId, { calls_approved_only: true });
  const requests = async () => (await mother.family.summary(teo.userId)).requests;

  const others = [await enters(mother, roomId), await enters(founder, roomId), await enters(member, roomId)];
  expect(await refusal(teo.api.callToken(roomId))).toMatch('aprovação do seu responsável');
  // The guardian is in the call too, but no request is made about her; only the founder and the
  // member need approval.
  expect(await requests()).toMatchObject([founder, member].map(({ userId }) => ({ kind: 'call', target: userId })));
  for (const { id } of await requests()) await mother.family.decide(id, true);

  const place = await enters(teo, roomId);
  // The latecomer is let in, and the teenager, who had entered rightfully, has to leave, since the
  // rights are judged again during the call.
  others.push(await enters(late, roomId));
  await expect.poll(() => place.left, { timeout: 15_000 }).toBe('PARTICIPANT_REMOVED');
  expect(await requests()).toMatchObject([{ kind: 'call', target: late.userId, attempts: 1 }]);
  expect(others.map(({ left }) => left)).toEqual(others.map(() => undefined));
});

it('takes the camera from those who are in the call when it is forbidden', async () => {
  const { member, roomId } = await scene();
  const place = await enters(member, roomId);
  // The seat stays connected; only its permission shrinks from four sources to the two for sound.
  await setChannelState(net.product, roomId, MODES_EVENT, { no_video: true });
  await expect.poll(() => place.sources, { timeout: 15_000 }).toEqual(SOUND);
});

it('gives no microphone to whom an operator has silenced, but to who only lacks a voice under +m', async () => {
  const { member, roomId } = await scene();
  const levels = await channelState(net.product, roomId, 'm.room.power_levels');
  // With 10 needed to speak, somebody without a voice cannot write but keeps the microphone; only
  // muted decides no_mic. Each of the four cases starts from the original levels, so none builds
  // on the one before.
  for (const talk of [0, 10])
    for (const muted of [true, false]) {
      const next = withMuted({ ...levels, events_default: talk }, member.userId, talk, muted);
      await setChannelState(net.product, roomId, 'm.room.power_levels', next);
      expect((await member.api.callToken(roomId)).no_mic).toBe(muted);
    }
});

it('answers 503 while the media server is away, and still lists the channels', async () => {
  const { member, roomId } = await scene();
  // Nothing is expected to answer at this address. The setting stays in place after the test.
  mediaRoomsOf(net.product).use({ url: 'ws://127.0.0.1:1', apiKey: 'a', apiSecret: 'b' });
  for (const [method, address] of [
    ['POST', '/token'],
    ['GET', ''],
    ['GET', '/sessions'],
  ] as const)
    await expect(member.api.call(method, path`/v1/calls/${roomId}` + address)).rejects.toMatchObject({ status: 503 });
  // Counting people treats an unreachable media server as having no open rooms, so discovery
  // answers with 0 and does not fail.
  expect(await member.api.call('GET', path`/v1/channels/discovery?rooms=${roomId}`)).toMatchObject({
    channels: { [roomId]: { in_voice: 0 } },
  });
});
