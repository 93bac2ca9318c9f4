/*
 * Plays out family supervision over running servers: linking, held contacts, approvals, usage
 * time, locks and the reading of outside chats. Each test gets a new network with a mother, her
 * dependent teo and an unrelated adult, rui, and moves the network's clock by hand. Most switch a
 * rule on, try real requests as one of the three, and read the outcome from the summary, the
 * inboxes or the timeline. Attempts come back as 'ok' or as the text of the refusal, which the
 * expectations match.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { path } from '../../../src/api/operation';
import { SEGUNDO_FATOR_HEADER } from '../../../src/api/secondFactor';
import { DAY, HOUR, MINUTE } from '../../../src/base/calendar';
import { familyInviteLink, fmtFamilyCode } from '../../../src/safety/familyEntry';
import { antesDeCursor } from '../../../src/safety/supervisedTalks';
import { CALL_EVENT } from '../../../src/session/eventTypes';
import { localpart } from '../../../src/text/nick';
import { ask, channel, otherDevice, productApi } from '../../testing';
import { familyAtNoon, linked, linkUp, refusal, type Somebody, somebody, talkOf } from '../safety/testing';

/**
 * The empty object only gives the variables their types. The values come before each test.
 */
let { net, mother, teo, rui } = {} as Awaited<ReturnType<typeof familyAtNoon>>;

beforeEach(async () => {
  ({ net, mother, teo, rui } = await familyAtNoon());
});
// Wrapped in a function because `net` isn't there yet when the hook is registered.
afterEach(() => net.stop());

/**
 * Tells a hold by the family's rules from other refusals, by a part of the Portuguese message.
 */
const HELD = /aprova/;
const summary = () => mother.family.summary(teo.userId);
const rules = (patch: object) => mother.family.setRules(teo.userId, patch);
/**
 * Decides the first open request and throws if there is none, so it also proves that one was made.
 */
const approve = async () => mother.family.decide((await summary()).requests[0]!.id, true);
const helpChannel = async () => channel(net, await somebody(net, 'op', 30, 'operador'), { alias: 'ajuda' });
const told = async ({ api }: Somebody) => (await api.inbox()).map(({ title }) => title);
/**
 * A sign of life from teo's phone, naming the room on screen if there is one. Usage is counted
 * from the time between these.
 */
const beat = (room?: string) => teo.family.beat({ label: 'Celular', room });

it('links by a code that counts once, for a day, however it is typed', async () => {
  const ana = await somebody(net, 'ana', 14);
  // The code as it is displayed, in lower case, and inside an invitation link.
  for (const typed of [
    fmtFamilyCode,
    (code: string) => code.toLowerCase(),
    (code: string) => familyInviteLink(net.url, code),
  ]) {
    const { code } = await ana.family.createInvite();
    // The same person may redeem a code again, so a retry after a lost answer succeeds. Anybody
    // else is refused on the next line.
    for (const _ of ['the answer is lost', 'a retry']) await rui.family.redeem(typed(code));
    await expect(mother.family.redeem(code)).rejects.toThrow('inválido');
    // Redeeming alone links nobody. It only tells ana who used her code, and cancelling takes that
    // notice back.
    expect((await rui.family.home()).dependents).toEqual([]);
    expect(await told(ana)).toEqual([`${localpart(rui.userId)} usou o seu código`]);
    await ana.family.cancelInvite(code);
    expect(await told(ana)).toEqual([]);
  }
  const { code } = await rui.family.createInvite();
  // Two adults can't link: one side has to be a minor.
  await expect(mother.family.redeem(code)).rejects.toThrow('entre um adulto e');
  await rui.family.redeem((await ana.family.createInvite()).code);
  // One day ends both open matters: the notice of rui's use of ana's code goes, and rui's own
  // unused code expires.
  await net.clock.advance(DAY);
  expect(await told(ana)).toEqual([]);
  await expect(ana.family.redeem(code)).rejects.toThrow('vencido');

  await rules({ dm_approved_only: true });
  await refusal(teo.api.requestFriend(rui.userId));
  await rules({ dm_approved_only: false });
  // The held friend request waits in the mother's inbox. Once rui is a guardian himself there is
  // nothing left to approve, and it disappears.
  expect(await told(mother)).toHaveLength(1);
  await linkUp(rui, teo);
  expect(await told(mother)).toEqual([]);
  expect(await teo.api.myAge()).toMatchObject({ guardian: 'linked' });
  const third = await somebody(net, 'tio');
  // Teo has his mother and rui by now, and a third guardian is one too many.
  await expect(linkUp(third, teo)).rejects.toThrow('dois responsáveis');

  // After five wrong codes from ana, even a proper link of hers is refused.
  for (let guess = 0; guess < 5; guess += 1) await refusal(ana.family.redeem(`AAAAAAA${guess}`));
  await expect(linkUp(third, ana)).rejects.toThrow('tentativas demais');
});

it('holds a stranger on every way to the dependent, with one request, until it is approved and again once removed', async () => {
  // This conversation exists before the rule does, so the rule has to hold old talks as well as
  // new ones.
  const old = await talkOf(rui, teo);
  const { roomId, name } = await channel(net, rui);
  await teo.joins(roomId);
  const open = async (who: Somebody) =>
    String((await ask(who, 'POST', '/createRoom', { preset: 'public_chat' })).room_id);
  const [his, own, mothers] = [await open(rui), await open(teo), await talkOf(mother, teo)];
  const overlays = [{ id: 'q', type: 'question', x: 0, y: 0, rot: 0, scale: 1, text: 'e aí?' } as const];
  const story = await rui.api.createPost({ kind: 'story', body: '', story: { overlays, replies: true } });
  await rules({ dm_approved_only: true });
  // Functions, because the same attempts are made while held, after the approval and, for the
  // first four, after the removal.
  const ways = [
    () => refusal(rui.api.requestFriend(teo.userId)),
    () => refusal(teo.api.requestFriend(rui.userId)),
    () => rui.says(old),
    () => teo.says(old, 'm.room.encrypted'),
    () => rui.tries('PUT', path`/rooms/${old}/state/m.room.topic`, { topic: 'oi' }),
    () => rui.tries('POST', '/createRoom', { invite: [teo.userId] }),
    () => teo.tries('POST', '/createRoom', { invite: [rui.userId] }),
    () => teo.joins(his),
    () => rui.joins(own),
    () => mother.invites(mothers, rui.userId),
    () => refusal(teo.api.answerStory(story.id, 'q', 'oi')),
  ];
  // The source of the function serves as message, so a failure says which way was open.
  for (const way of ways) expect(await way(), String(way)).toMatch(HELD);
  // A talk with the guardian and a channel that teo is already in stay open under the contact
  // rule.
  expect([await teo.says(mothers), await teo.says(roomId)]).toEqual(['ok', 'ok']);

  await teo.api.report({ kind: 'user', reason: 'spam', user_id: rui.userId });
  await mother.api.report({ kind: 'user', reason: 'spam', user_id: rui.userId });
  // The direction is that of the first attempt, rui's own friend request, though later ones went
  // the other way.
  const info = { direction: 'in', band: '18+', mutual_friends: 0, common_names: [name], sanctions: 0, reports_open: 1 };
  // All 11 ways fall into one request with 11 attempts instead of 11 requests.
  expect(await summary()).toMatchObject({
    requests: [{ kind: 'friend', target: rui.userId, attempts: ways.length, info }],
    blocked_24h: ways.length,
  });

  await approve();
  // The approval passes rui's friend request on to teo, who has yet to accept it.
  expect((await teo.api.friends()).incoming).toMatchObject([{ user: rui.userId }]);
  for (const way of ways) expect(await way(), String(way)).toBe('ok');
  // What was approved as a 'friend' request is listed as a 'contact'.
  await mother.family.removeApproved(teo.userId, 'contact', rui.userId);
  for (const way of ways.slice(0, 4)) expect(await way(), String(way)).toMatch(HELD);
});

it('asks once about an invitation, which apps accept again and again, and withdraws it when that is refused', async () => {
  const { roomId } = await channel(net, rui, { entry_mode: 'invite' });
  const talk = String((await ask(rui, 'POST', '/createRoom', { invite: [teo.userId] })).room_id);
  await rui.invites(roomId, teo.userId);
  await rules({ dm_approved_only: true, channels_need_approval: true });
  // Both rooms are tried twice, as an app does that accepts an invitation by itself.
  for (const room of [roomId, talk, roomId, talk]) expect(await teo.joins(room)).toMatch(HELD);
  const { requests, blocked_24h } = await summary();
  // One attempt for each room and two blocks in all, not four: trying the same invitation again
  // counts nothing.
  expect([requests.map(({ attempts }) => attempts), blocked_24h]).toEqual([[1, 1], 2]);
  for (const { id } of requests) await mother.family.decide(id, false);
  // The refusal withdrew the channel's invitation, so now the homeserver says no. In the
  // conversation the invitation stands and the rule goes on holding it, but the guardian isn't
  // asked again.
  expect(await teo.joins(roomId)).toMatch('not invited');
  expect(await teo.joins(talk)).toMatch(HELD);
  expect((await summary()).requests).toEqual([]);

  await rules({ dm_approved_only: false });
  // A new invitation after the refusal may be asked about, and this time approved.
  await rui.invites(roomId, teo.userId);
  expect(await teo.joins(roomId)).toMatch(HELD);
  await approve();
  expect(await teo.joins(roomId)).toBe('ok');
});

it('asks no guardian about somebody whom the dependent has blocked', async () => {
  const talk = await talkOf(rui, teo);
  await rules({ dm_approved_only: true });
  await teo.api.registrarBloqueio(rui.userId, 'spam');
  // Rui is held like any stranger, but the block keeps a request from reaching the mother.
  expect(await rui.says(talk)).toMatch(HELD);
  expect((await summary()).requests).toEqual([]);
});

it('asks the guardians of both when two dependents meet', async () => {
  // A second family, with its own guardian and dependent.
  const [father, ana] = await linked(net);
  await Promise.all([
    rules({ dm_approved_only: true }),
    father.family.setRules(ana.userId, { dm_approved_only: true }),
  ]);
  await refusal(teo.api.requestFriend(ana.userId));
  await approve();
  // The mother's approval alone isn't enough: ana's father has a request of his own, and the
  // friend request reaches her only after his yes.
  expect((await ana.api.friends()).incoming).toEqual([]);
  await father.family.decide((await father.family.summary(ana.userId)).requests[0]!.id, true);
  expect((await ana.api.friends()).incoming).toMatchObject([{ user: teo.userId }]);
});

it('holds channels, calls, apps and bots by their own switches', async () => {
  const [{ roomId, name }, help, talk] = [await channel(net, rui), await helpChannel(), await talkOf(rui, teo)];
  await rules({ channels_need_approval: true, calls_approved_only: true, bots_approved_only: true });
  // The help channel needs no approval, and writing to rui is free because the contact rule is
  // off.
  expect([await teo.joins(help.roomId), await teo.says(talk)]).toEqual(['ok', 'ok']);
  // The keys are also the kinds of the requests, and their order is compared further down, so they
  // have to stay as they are.
  const ways = {
    call: () => rui.says(talk, CALL_EVENT),
    channel: () => teo.joins(roomId),
    bot: () => refusal(teo.api.call('POST', '/v1/me/apps/agendar')),
  };
  // Held as well, yet only three requests exist afterwards: asking for a call's token and
  // announcing the call share one.
  expect(await refusal(rui.api.call('POST', path`/v1/calls/${talk}/token`))).toMatch(HELD);
  // Making a channel is refused with advice to have the guardian make it, and leaves no request.
  await expect(channel(net, teo)).rejects.toThrow('peça para ele criar este');
  for (const way of Object.values(ways)) expect(await way()).toMatch(HELD);
  const { requests } = await summary();
  // A new request moves no other.
  expect(requests.map(({ kind }) => kind)).toEqual(Object.keys(ways));
  expect(await told(mother)).toContain(`${localpart(teo.userId)}: Entrar em #${name}`);
  for (const { id } of requests) await mother.family.decide(id, true);
  // Decided requests leave the mother's inbox, and teo is told of the approval.
  expect([await told(mother), await told(teo)]).toEqual([[], expect.arrayContaining([`Aprovado: entrar em #${name}`])]);
  for (const way of Object.values(ways)) expect(await way()).toBe('ok');
  for (const { kind, target } of (await summary()).approved)
    await mother.family.removeApproved(teo.userId, kind, target);
  // The notices name the channel with '#', the person by their local part and the app by its
  // title.
  expect(await told(teo)).toEqual(
    expect.arrayContaining([`#${name}`, localpart(rui.userId), 'Agendar'].map((gone) => `Saiu dos aprovados: ${gone}`)),
  );
  // Removing the approval also put teo out of the channel, so he can't write there any more.
  expect(await teo.says(roomId)).not.toBe('ok');
  for (const way of Object.values(ways)) expect(await way()).toMatch(HELD);
  // Inviting a bot's account into a new room is held by the bot switch too.
  expect(await teo.tries('POST', '/createRoom', { invite: [net.product.services.zembaroo.userId] })).toMatch(HELD);
});

it('takes neither friend nor channel away from who has turned 18', async () => {
  const { roomId } = await channel(net, rui);
  await rules({ dm_approved_only: true, channels_need_approval: true });
  await refusal(teo.api.requestFriend(rui.userId));
  await teo.joins(roomId);
  // Both attempts above were held on purpose, to have a contact and a channel to approve.
  for (const { id } of (await summary()).requests) await mother.family.decide(id, true);
  await rui.api.acceptFriend(teo.userId);
  await teo.joins(roomId);
  // 1098 days are more than three years, whatever leap years fall into them, and take teo past 18.
  await net.clock.advance(3 * 366 * DAY);
  for (const { kind, target } of (await summary()).approved)
    await mother.family.removeApproved(teo.userId, kind, target);
  expect((await teo.api.friends()).friends.map(({ user }) => user)).toContain(rui.userId);
  // The entries go from the list as usual, but with the supervision over nothing is revoked.
  expect([await teo.says(roomId), (await summary()).approved]).toEqual(['ok', []]);
});

it('tells the guardians of a deletion that is asked for, until it is taken back', async () => {
  const until = net.clock.now() + MINUTE;
  // Plants a confirmed second factor, good for one minute, so that the deletion can be asked for
  // without going through that step.
  net.product.account(teo.userId).secondFactor.tokens.set('one', { action: 'excluir-conta', until });
  await teo.api.pedirExclusao('conta', '', { [SEGUNDO_FATOR_HEADER]: 'one' });
  expect(await told(mother)).toEqual([`${localpart(teo.userId)} pediu a exclusão da conta e dos dados.`]);
  await teo.api.desistirExclusao();
  expect(await told(mother)).toEqual([]);
});

it('makes no request of a channel above the age', async () => {
  const { roomId } = await channel(net, rui, { min_age: 18 });
  await rules({ channels_need_approval: true });
  expect(await teo.joins(roomId)).not.toBe('ok');
  // The age check refuses first, so the family's gate is not reached and no approval is offered
  // that couldn't help. The refusal still shows in the timeline, as 'age'.
  expect((await summary()).requests).toEqual([]);
  expect((await teo.family.activity(teo.userId)).timeline[0]).toMatchObject({ kind: 'age', target: roomId });
});

it('counts the time between beats, by device and channel, and no flood or pause', async () => {
  const [{ roomId, name }, talk] = [await channel(net, rui), await talkOf(rui, teo)];
  const tablet = productApi(net, await otherDevice(teo));
  // Four rounds 61 seconds apart give three counted gaps, about 3 minutes for each device.
  for (const room of [roomId, roomId, roomId, talk]) {
    // Twenty beats at once from the phone add no time beyond that of one.
    await Promise.all([...Array.from({ length: 20 }, () => beat(room)), tablet.call('POST', '/v1/me/usage', {})]);
    await net.clock.advance(MINUTE + 1000);
  }
  await net.clock.advance(HOUR);
  // The hour's pause before this beat isn't counted, but the beat puts the phone online again
  // while the tablet stays offline.
  await beat();
  // Two devices with 3 minutes make 6. A gap belongs to the room of the beat that ends it: the
  // channel gets 2, and the phone's last gap, ended in a private talk, joins the tablet's 3 under
  // ''.
  expect(await mother.family.activity(teo.userId)).toMatchObject({
    used_min: 6,
    rooms: [
      { room: '', min: 4 },
      { name, min: 2 },
    ],
  });
  expect((await summary()).devices.map(({ today_min, online }) => [today_min, online]).sort()).toEqual([
    [3, false],
    [3, true],
  ]);
  // From noon this passes midnight, so the 6 minutes move to yesterday and today starts at 0.
  await net.clock.advance(11 * HOUR);
  expect((await summary()).week.map(({ min }) => min)).toEqual([0, 0, 0, 0, 0, 6, 0]);

  // Unlinking ends the tracking and drops what was recorded: after a new link, usage is 0 and the
  // timeline starts with the link.
  await mother.family.unlink(teo.userId);
  expect([await beat(), (await teo.api.myAge()).guardian]).toMatchObject([{ tracked: false }, undefined]);
  await linkUp(mother, teo);
  expect(await mother.family.activity(teo.userId, 'week')).toMatchObject({
    used_min: 0,
    timeline: [{ kind: 'linked' }],
  });
});

it('locks by the limit and by the hours of São Paulo, but never from a guardian, #ajuda or the staff; until 18', async () => {
  const [{ roomId }, own, help] = [await channel(net, rui), await channel(net, teo), await helpChannel()];
  const [talk, home, alone] = [await talkOf(rui, teo), await talkOf(mother, teo), await talkOf(teo)];
  // Sends a beat, which also counts usage, then tries all that a lock covers and all that it must
  // leave open, and returns the reason, '' for none.
  const lock = async () => {
    const { reason = '' } = (await beat()).lock ?? {};
    const invitation = String((await ask(rui, 'POST', '/createRoom', { invite: [teo.userId] })).room_id);
    // Joining by invitation works under a lock, but writing there, tried below, doesn't.
    expect(await teo.joins(invitation)).toBe('ok');
    const shut = [await teo.joins(roomId), await teo.says(roomId), await teo.says(talk), await teo.says(alone)];
    shut.push(await teo.says(invitation));
    shut.push(await teo.invites(own.roomId, rui.userId));
    // Leaves again, so that the next call makes a real attempt to join.
    await teo.tries('POST', path`/rooms/${roomId}/leave`);
    // A lock shuts all of these together. Without one, all of them have to work.
    expect(shut.map((said) => said === 'ok')).toEqual(shut.map(() => !reason));
    expect([await teo.says(home), await teo.joins(help.roomId), await teo.says(help.roomId)]).toEqual([
      'ok',
      'ok',
      'ok',
    ]);
    expect(await teo.tries('POST', '/createRoom', { invite: [mother.userId] })).toBe('ok');
    // Throws if refused, so a locked dependent can still reach the staff.
    await teo.api.openTicket({ sanction: '', message: 'socorro' });
    return reason;
  };
  await rules({ daily_limit_min: 2, rest_on: true });
  expect(await lock()).toBe('');
  // The two beats lie 2 minutes apart, which uses up the limit of 2.
  await net.clock.advance(2 * MINUTE);
  expect(await lock()).toBe('limit');
  // About 22:02. The limit is still used up, but the rest hours are the reason given.
  await net.clock.advance(10 * HOUR);
  expect(await lock()).toBe('rest');
  // About 06:02, still at rest. An hour later the rest is over, and the new day has its full
  // limit.
  await net.clock.advance(8 * HOUR);
  expect(await lock()).toBe('rest');
  await net.clock.advance(HOUR);
  expect(await lock()).toBe('');
  // The extra 16 hours lead to about 23:02, within the rest hours, so only teo's age can explain
  // that nothing is locked.
  await net.clock.advance(3 * 366 * DAY + 16 * HOUR);
  expect([await lock(), (await summary()).active]).toEqual(['', false]);
});

it('refuses rules out of range whole', async () => {
  const wrong: object[] = [
    { daily_limit_min: -15 },
    { daily_limit_min: 1441 },
    { daily_limit_min: '60' },
    { rest_start: '24:00' },
    { rest_on: 1 },
    { constructor: true },
  ];
  // A valid change travels with each invalid one, and the last line shows that it was never
  // applied.
  for (const patch of wrong)
    await expect(rules({ dm_approved_only: true, ...patch })).rejects.toThrow('regra inválida');
  expect((await summary()).rules.dm_approved_only).toBe(false);
});

it('pages supervised lines without a gap, records each read, and forgets them after 14 days', async () => {
  const now = net.clock.now();
  // 98 lines share 14 time stamps, seven to each, and two more lie about 14 days ahead.
  const lines = Array.from({ length: 100 }, (_, n) => ({
    redeId: 'rede',
    janela: n % 2 ? '#a' : '#b',
    de: 'zed',
    texto: `linha ${n}`,
    // Seven lines share each time stamp, and the last ones lie in the future.
    em: now - 10_000 + Math.floor(n / 7) * (n < 98 ? 1 : DAY),
    minha: false,
    riscos: n === 3 ? ['link'] : [],
  }));
  // The second upload repeats 48 lines, and the pages below still add up to 100.
  for (const again of [lines, lines.slice(50, 98)]) await teo.api.ircExternoEnviar(again);
  const read = (query = {}) => mother.api.familiaIrcExterno(teo.userId, query);
  const first = await read();
  const second = await read({ antesDe: antesDeCursor(first.linhas) });
  // 51 is the two future lines and seven whole groups of 7. The page ends where a time stamp ends,
  // so the cursor skips no line that shares it.
  expect([first.linhas.length, second.linhas.length]).toEqual([51, 49]);
  expect((await read({ janela: '#a', rede: 'rede', soRiscos: true })).linhas).toMatchObject([{ texto: 'linha 3' }]);
  // Three reads, three entries, and the dependent can see them.
  expect((await teo.family.audit(teo.userId)).filter(({ action }) => action === 'leu_irc_externo')).toHaveLength(3);
  // By their own stamps the two future lines would be seconds old now. They are forgotten with the
  // rest, so a wrong clock doesn't keep lines longer.
  await net.clock.advance(14 * DAY + 1000);
  expect(await read()).toMatchObject({ janelas: [], linhas: [] });
});

it('keeps each line once that two devices upload, or that a network replays, and knows its author', async () => {
  const start = net.clock.now() - 60_000;
  const line = (de: string, seconds: number, more = {}) => ({
    redeId: 'rede',
    janela: '#Sala',
    de,
    texto: 'oi',
    em: start + seconds * 1000,
    minha: false,
    riscos: [],
    ...more,
  });
  const own = (seconds: number) => line('teo', seconds, { minha: true });
  // One list per upload, sent in this order, so later ones meet what earlier ones stored.
  const uploads = [
    // One device is three seconds behind the network with what its user writes.
    [line('zed', 0), line('zed', 0.4), own(7)],
    [line('zed', 0), line('zed', 0.4), line('teo', 10)],
    [line('zed', 0.9, { janela: '#sala' }), line('teo', 10)],
    // Said again, and heard by the other device alone.
    [line('teo', 20)],
  ];
  for (const lines of uploads) await teo.api.ircExternoEnviar(lines);
  const { linhas } = await mother.api.familiaIrcExterno(teo.userId);
  // Newest first. Zed's two equal lines in one upload count as two, but not again from other
  // uploads or under '#sala'. Teo's line at 7 and its echo at 10 are one, known as his own, while
  // the one at 20 stands alone.
  expect(linhas.map(({ de, minha }) => [de, minha])).toEqual([
    ['teo', false],
    ['teo', true],
    ['zed', false],
    ['zed', false],
  ]);
});
