/*
 * Tests the limits that sanctions, family rules and staff powers set, on a fresh network for each
 * test with a guardian, her dependent and an outsider. Where a restraint is tested, what the
 * attempts need is set up first, then the restraint is applied and the ways around it are tried.
 * `tries`, `says` and `invites` give back 'ok' or the refusal's text, which the assertions match.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { path } from '../../../src/api/operation';
import { HOUR, MINUTE } from '../../../src/base/calendar';
import { ask, channel } from '../../testing';
import { impose } from './sanctions';
import { staffAuditOf } from './staff';
import { familyAtNoon, linkUp, refusal, type Somebody, somebody, talkOf } from './testing';

/**
 * Undefined until beforeEach fills them, so they can be used inside tests and helpers, not while
 * the file loads.
 */
let { net, mother, teo, rui } = {} as Awaited<ReturnType<typeof familyAtNoon>>;

beforeEach(async () => {
  ({ net, mother, teo, rui } = await familyAtNoon());
});
afterEach(() => net.stop());

const rules = (patch: object) => mother.family.setRules(teo.userId, patch);
const punish = ({ userId }: Somebody, kind: string) => impose(net.product, net.product.account(userId), kind, 'x');

/**
 * Each row holds a name for the title, the pattern that a refusal must match and the function that
 * applies the restraint. The rest window has to contain the test network's time of day.
 */
const RESTRAINTS: [string, RegExp, () => unknown][] = [
  ['a silence', /silenciado/, () => punish(teo, 'silenciar')],
  ['rest hours', /descanso/, () => rules({ rest_on: true, rest_start: '11:00', rest_end: '13:00' })],
];

it.each(RESTRAINTS)('lets no words past %s on the ways in and out of a room', async (_name, _why, restrain) => {
  const { roomId } = await channel(net, teo);
  const room = path`/rooms/${roomId}`;
  await rui.joins(roomId);
  const { event_id } = await ask(teo, 'PUT', `${room}/send/m.room.message/1`, { body: 'antes' });
  await restrain();
  const reason = 'recado';
  // The answers to these two are not checked: they may be refused or accepted, as long as the word
  // does not reach the timeline.
  await teo.tries('PUT', `${room}/send/m.room.member/2`, { body: reason });
  await teo.tries('POST', `${room}/invite`, { user_id: mother.userId, reason });
  // These have to succeed, so that a restrained person can still leave, kick or redact; only the
  // free text must be missing afterwards.
  expect([
    await teo.tries('PUT', `${room}/state/m.room.member/${teo.userId}`, { membership: 'join', displayname: reason }),
    await teo.tries('PUT', `${room}/redact/${event_id}/3`, { reason }),
    await teo.tries('POST', `${room}/kick`, { user_id: rui.userId, reason }),
    await teo.tries('POST', `${room}/leave`, { reason }),
  ]).toEqual(['ok', 'ok', 'ok', 'ok']);
  expect(JSON.stringify(net.hs.rooms.get(roomId)!.timeline.map(({ content }) => content))).not.toContain(reason);
});

it.each(RESTRAINTS)('lets nobody speak past %s through the product API', async (_name, why, restrain) => {
  // Channels, webhook and live post are made before the restraint, which would refuse their
  // making.
  const [{ roomId }, closed] = [await channel(net, teo), await channel(net, rui, { entry_mode: 'invite' })];
  const post = (address: string, body: object) => teo.api.call('POST', address, body);
  const { url } = (await post(path`/v1/channels/${roomId}/webhooks`, { name: 'Recados' })) as { url: string };
  const { id } = await teo.api.createPost({ kind: 'live', body: 'oi' });
  await restrain();
  const ways = [
    () => refusal(post('/v1/channels', { alias: 'recado', topic: 'recado' })),
    () => refusal(post(path`/v1/channels/${closed.roomId}/pedidos`, { mensagem: 'recado' })),
    () => refusal(post(path`/v1/apps/sorteio/rooms/${roomId}/ativado`, {})),
    () => refusal(post(path`/v1/calls/${roomId}/token`, {})),
    () => refusal(post(path`/v1/channels/${roomId}/webhooks`, { name: 'Outro' })),
    () => refusal(teo.api.createAgent(roomId, { name: 'Recado' })),
    () => refusal(teo.api.startLive(id)),
    () => refusal(teo.api.liveToken(id)),
    () => refusal(teo.api.requestStage(id)),
    () => refusal(teo.api.answerStory(id, 'q', 'recado')),
  ];
  for (const way of ways) expect.soft(await way(), String(way)).toMatch(why);
  // This call brings no access token, yet it must fail while the webhook's maker is held.
  expect((await fetch(url, { method: 'POST', body: 'recado' })).status).toBe(403);
});

it('holds a stranger who invites the dependent to a channel, and the dependent who invites one', async () => {
  const [his, own] = [await channel(net, rui, { entry_mode: 'invite' }), await channel(net, teo)];
  await rules({ dm_approved_only: true });
  expect(await rui.invites(his.roomId, teo.userId)).toMatch(/aprova/);
  expect(await teo.invites(own.roomId, rui.userId)).toMatch(/aprova/);
  expect(await teo.invites(own.roomId, mother.userId)).toBe('ok');
});

it('makes no request of an invitation that the dependent turns down, and passes no reason on', async () => {
  const { room_id } = await ask(rui, 'POST', '/createRoom', { invite: [teo.userId] });
  await rules({ dm_approved_only: true });
  expect(await teo.tries('POST', `/rooms/${room_id}/leave`, { reason: 'recado' })).toBe('ok');
  // An exact match, so a `reason` left in the member event would fail it.
  expect(await ask(rui, 'GET', `/rooms/${room_id}/state/m.room.member/${teo.userId}`)).toEqual({ membership: 'leave' });
  expect((await mother.family.summary(teo.userId)).requests).toEqual([]);
});

it('lets the dependent put nothing in a room that anybody reads', async () => {
  const opened = { history_visibility: 'world_readable' };
  const [open, alone] = [await talkOf(teo), await talkOf(teo)];
  // One room is opened to all readers before the rule and the other is tried after it, so both
  // writing into an open room and opening one are covered.
  await teo.tries('PUT', path`/rooms/${open}/state/m.room.history_visibility`, opened);
  await rules({ dm_approved_only: true });
  for (const said of [
    await teo.says(open),
    await teo.tries('PUT', path`/rooms/${open}/state/m.room.topic`, { topic: 'recado' }),
    await teo.tries('PUT', path`/rooms/${alone}/state/m.room.history_visibility`, opened),
  ])
    expect(said).toMatch(/qualquer pessoa/);
});

it('counts the time between messages where no beats come, and no minute twice', async () => {
  const talk = await talkOf(teo, rui);
  await rules({ daily_limit_min: 6 });
  // Messages go out every 61 seconds, the first three with a beat as well. The seventh, at 366
  // seconds, still passes and the one at 427 is refused; if a beat and a message both counted the
  // same minute, the limit of 6 would be hit sooner.
  for (const beats of [true, true, true, false, false, false, false]) {
    if (beats) await teo.family.beat({ label: 'Celular' });
    expect(await teo.says(talk)).toBe('ok');
    await net.clock.advance(MINUTE + 1000);
  }
  expect(await teo.says(talk)).toMatch(/tempo de hoje/);
  expect((await mother.family.summary(teo.userId)).devices).toMatchObject([{ label: 'Celular', today_min: 6 }]);
});

it('takes a second guardian into standing rules only as a friend of the first, and no barred one', async () => {
  await rules({ daily_limit_min: 60 });
  await expect(linkUp(rui, teo)).rejects.toThrow('amigo');
  await rui.api.requestFriend(mother.userId);
  await mother.api.acceptFriend(rui.userId);
  const ban = punish(rui, 'banir');
  await expect(linkUp(rui, teo)).rejects.toThrow('suspensa ou banida');
  // Changes the very object that `impose` returned; the link succeeds only if the checks read that
  // same object.
  ban.lifted = true;
  await linkUp(rui, teo);
});

it('leaves the name of the channel that is always open to the staff', async () => {
  await expect(channel(net, teo, { alias: '#Ajuda' })).rejects.toThrow('equipe');
});

it('puts a watch that was taken up again on record, and takes their powers from suspended staff', async () => {
  const [staff, { roomId }] = [await somebody(net, 'op', 30, 'operador'), await channel(net, rui)];
  const { id } = await rui.api.openTicket({ sanction: '', message: 'oi' });
  // The watch is taken up at 0, 9, 18 and 78 minutes, and two records are expected: the short gaps
  // continue the first watch, the hour starts another.
  for (const pause of [0, 9 * MINUTE, 9 * MINUTE, HOUR]) {
    await net.clock.advance(pause);
    await staff.api.watchRoom(roomId, true);
  }
  expect.soft(staffAuditOf(net.product)).toHaveLength(2);
  punish(staff, 'suspender');
  for (const work of [() => staff.api.watchRoom(roomId), () => staff.api.ticket(id)])
    expect(await refusal(work())).not.toBe('ok');
});
