/*
 * Drives the safety routes as real people would, against servers started once for all the tests.
 * Each test creates its own accounts and rooms, acts through their clients and then checks what
 * others see, what the product stored and what the audit recorded. The servers, their clock, the
 * list of reports and the `boss` account are shared, so the tests must run one after another: one
 * of them moves the clock by two days, and the newest report is found by its place in the list.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { path } from '../../../src/api/operation';
import { DAY } from '../../../src/base/calendar';
import { addBridge } from '../../demo/links';
import { type RunningServers, startServers } from '../../start';
import { ask, channel } from '../../testing';
import { type Report, reportsOf } from './reports';
import { impose } from './sanctions';
import type { StaffAct } from './staff';
import { linked, linkUp, refusal, type Somebody, somebody, talkOf } from './testing';

let net: RunningServers & { api: string };
let boss: Somebody;
// The account can be created once the servers run, hence the order here.
beforeAll(async () => {
  const running = await startServers();
  net = { ...running, api: running.url };
  boss = await somebody(net, 'chefe', 40, 'super');
});
afterAll(() => net.stop());

/**
 * Reads the store directly and trusts the newest report to be last, so it belongs right after the
 * filing it is about. A report that merges into an earlier one adds no entry.
 */
const lastReport = () => reportsOf(net.product).at(-1)!;

/**
 * The route answers with the newest entry first; reversing lets the expectations read in the order
 * things happened. `actions` narrows the list and may end in a wildcard, as in `pedido-*`.
 */
const audited = async (target: string, actions?: string[]) =>
  ((await boss.api.operAudit({ target, actions })) as { entries: StaffAct[] }).entries
    .map(({ action }) => action)
    .reverse();

/**
 * The text doubles as the Matrix transaction id, by which a repeated request counts as a retry.
 * One person must therefore not say the same text twice in a room if two events are wanted.
 */
const say = async (who: Somebody, room: string, body: string) =>
  String(
    (await ask(who, 'PUT', path`/rooms/${room}/send/m.room.message/${body}`, { msgtype: 'm.text', body })).event_id,
  );

// A table of permissions: every person tries every route, and the names of those who got through
// must equal the row's own list. A call that rejects for whatever reason counts as not allowed, so
// each row has to prepare a valid target first.
it('gives each route to those whose it is', async () => {
  // Two separate families. The neighbour is the guardian of the second one and shows that being a
  // guardian gives no hold over somebody else's dependent.
  const [[guardian, dependent], [neighbour]] = await Promise.all([linked(net), linked(net)]);
  const [stranger, former, victim] = [await somebody(net, 'rui'), await somebody(net, 'ex'), await somebody(net, 'vi')];
  // Linked and then unlinked, so that a guardian of the past is tested too.
  await linkUp(former, dependent);
  await former.family.unlink(dependent.userId);
  const [moderador, operador] = [
    await somebody(net, 'mod', 30, 'moderador'),
    await somebody(net, 'op', 30, 'operador'),
  ];
  // The order of the keys matters: the names that pass are joined in this order and compared as
  // text, so a row must say `guardian dependent` and not the reverse.
  const people = { guardian, dependent, stranger, neighbour, former, moderador, operador, super: boss };
  const { roomId } = await channel(net, victim);
  const user = dependent.userId;
  await guardian.family.setRules(user, { dm_approved_only: true });
  const { id: ticket } = await dependent.api.openTicket({ sanction: '', message: 'ajuda' });

  // Asks a newly made person each time, so that every attempt has a pending request to decide on.
  // The call itself may be refused while the request waits for the guardian, hence the swallowed
  // error; any pending request will do, so the first is taken.
  const request = async () => {
    await dependent.api.requestFriend((await somebody(net, 'novo')).userId).catch(() => {});
    return (await guardian.family.summary(user)).requests[0]!;
  };
  // A new target for each report keeps it from counting as a duplicate, which would leave
  // `lastReport` pointing at an older one.
  const report = async () => {
    await victim.api.report({ kind: 'user', reason: 'spam', user_id: (await somebody(net, 'alvo')).userId });
    return lastReport().id;
  };
  // Goes past the routes and their rights, so that the row tests the lifting and not the imposing.
  const sanction = (kind: string, who = victim) => impose(net.product, net.product.account(who.userId), kind, 'x').id;
  // Cancels the invites still listed, then has a new 14-year-old redeem a fresh one, which leaves
  // a code that the guardian can confirm or cancel.
  const invite = async () => {
    for (const { code } of (await guardian.family.home()).invites) await guardian.family.cancelInvite(code);
    const { code } = await guardian.family.createInvite();
    await (await somebody(net, 'novo', 14)).family.redeem(code);
    return code;
  };

  // Both lists follow the key order of `people`, so they can be put after `dependent` in a row as
  // they are.
  const [STAFF, OPERATORS] = ['moderador operador super', 'operador super'];
  // Rows run from top to bottom and leave their effects behind: the victim gathers sanctions, and
  // the last row ends the family link that the earlier ones need. An empty list means that nobody
  // here gets through, as with `ackNotice`, where the notice belongs to the victim, who is not
  // among `people`.
  const routes: [allowed: string, call: (who: Somebody) => Promise<unknown>][] = [
    ['guardian dependent', ({ family }) => family.summary(user)],
    ['guardian dependent', ({ family }) => family.activity(user)],
    ['guardian dependent', ({ family }) => family.audit(user)],
    ['guardian', ({ api }) => api.familiaIrcExterno(user)],
    ['dependent', ({ api }) => api.ircExternoEnviar([])],
    ['guardian', ({ family }) => family.setRules(user, { daily_limit_min: 600 })],
    ['guardian', async ({ family }) => family.decide((await request()).id, true)],
    ['guardian', async ({ family }) => family.decide((await request()).id, false)],
    [
      'guardian',
      async ({ family }) => {
        // The guardian approves the contact beforehand, so there is something to remove whoever
        // makes the attempt.
        const { id, target } = await request();
        await guardian.family.decide(id, true);
        await family.removeApproved(user, 'contact', target);
      },
    ],
    ['guardian', async ({ family }) => family.confirm(await invite())],
    ['guardian', async ({ family }) => family.cancelInvite(await invite())],
    [`dependent ${OPERATORS}`, ({ api }) => api.ticket(ticket)],
    [`dependent ${OPERATORS}`, ({ api }) => api.ticketReply(ticket, 'oi')],
    [OPERATORS, ({ api }) => api.operTickets()],
    [
      OPERATORS,
      async ({ api }) =>
        api.operTicketDecision((await victim.api.openTicket({ sanction: '', message: 'x' })).id, 'resolvido', ''),
    ],
    [STAFF, ({ api }) => api.operReports()],
    [STAFF, async ({ api }) => api.operReport(await report())],
    [STAFF, async ({ api }) => api.operReportAction(await report(), 'silenciar', 'x')],
    [OPERATORS, async ({ api }) => api.operReportAction(await report(), 'encaminhar', 'x')],
    [STAFF, ({ api }) => api.watchRoom(roomId)],
    [STAFF, ({ api }) => api.userSanctions(victim.userId)],
    [STAFF, ({ api }) => api.sanction(victim.userId, 'sem_links', 'x')],
    [OPERATORS, ({ api }) => api.sanction(victim.userId, 'suspender', 'x')],
    ['super', ({ api }) => api.sanction(operador.userId, 'advertir', 'x')],
    [STAFF, ({ api }) => api.liftSanction(sanction('silenciar'), 'x')],
    [OPERATORS, ({ api }) => api.liftSanction(sanction('suspender'), 'x')],
    ['super', ({ api }) => api.liftSanction(sanction('sem_links', operador), 'x')],
    [OPERATORS, ({ api }) => api.networkBan(victim.userId, 'x')],
    [OPERATORS, async ({ api }) => sanction('banir') && api.networkUnban(victim.userId)],
    ['', ({ api }) => api.ackNotice(sanction('advertir'))],
    ['super', ({ api }) => api.operAudit({})],
    [OPERATORS, async ({ api }) => api.saJoin((await somebody(net, 'novo')).userId, roomId)],
    [STAFF, async ({ api }) => (await stranger.joins(roomId)) && api.saPart(stranger.userId, roomId)],
    [OPERATORS, ({ api }) => api.setUserModes(victim.userId, '+c')],
    [OPERATORS, ({ api }) => api.setVhost(victim.userId, 'praia')],
    [OPERATORS, ({ api }) => api.setNick(victim.userId, 'outro')],
    ['super', ({ api }) => api.setNick(operador.userId, 'outro')],
    ['', ({ api }) => api.setVerified(victim.userId, true)],
    ['guardian', ({ family }) => family.unlink(user)],
  ];
  // One call at a time, since they share the family, the victim and the list of reports.
  for (const [allowed, call] of routes) {
    // People are tried in reverse and put in at the front, which brings the names back to the
    // order of `people`.
    const passed = [];
    // The guardian last: after an unlinking everybody is refused.
    for (const [name, who] of Object.entries(people).reverse())
      if (
        await call(who).then(
          () => true,
          () => false,
        )
      )
        passed.unshift(name);
    // The source of the call serves as the failure message, since the rows have no names.
    expect(passed.join(' '), String(call)).toBe(allowed);
  }
}, 120_000);

it('does to an account what the staff type', async () => {
  const [ana, rui] = [await somebody(net, 'ana'), await somebody(net, 'rui')];
  const { roomId } = await channel(net, ana);
  // Asks as `ana`, so it shows what the room's own state tells its members.
  const member = () => ask(ana, 'GET', path`/rooms/${roomId}/state/m.room.member/${rui.userId}`);

  // A forced join gets as far as an invitation; the person still has to join, as the next steps
  // show.
  await boss.api.saJoin(rui.userId, roomId);
  expect(await member()).toMatchObject({ membership: 'invite' });
  await rui.joins(roomId);
  // The new name must reach the member event of a room already joined, not just the profile.
  await boss.api.setNick(rui.userId, 'Ruizinho');
  expect(await member()).toMatchObject({ membership: 'join', displayname: 'Ruizinho' });
  // An ordinary person, even the one who made the channel, cannot rename somebody else.
  expect(await ana.tries('PUT', path`/profile/${rui.userId}/displayname`, { displayname: 'x' })).not.toBe('ok');

  await boss.api.setVhost(rui.userId, 'praia.vorla');
  // The modes are added to those already held: `+vB` on an account with `r` gives `rvB`. `B` puts
  // it in the list of bots, and `v` stops its voice messages.
  await boss.api.setUserModes(rui.userId, '+vB');
  expect(await ana.api.userInfo(rui.userId)).toMatchObject({ vhost: 'praia.vorla', modes: 'rvB', global_oper: false });
  expect(await ana.api.botUsers()).toContain(rui.userId);
  const audio = { msgtype: 'm.audio', body: 'voz' };
  expect(await rui.tries('PUT', path`/rooms/${roomId}/send/m.room.message/1`, audio)).toMatch('sem mensagens de voz');
  // A mode set by the staff cannot be taken off by the account itself.
  await expect(rui.api.setMyModes('-v')).rejects.toMatchObject({ status: 403 });

  await boss.api.saPart(rui.userId, roomId, 'chega');
  expect(await member()).toMatchObject({ membership: 'leave', reason: 'chega' });
  // Five acts by the staff, five entries, in the order they were done.
  expect(await audited(rui.userId)).toEqual(['sajoin', 'sanick', 'vhost', 'modos-de-pessoa', 'sapart']);
});

it('lets only people of a common channel open a direct conversation with +R', async () => {
  const [ana, rui] = [await somebody(net, 'ana'), await somebody(net, 'rui')];
  const opens = () => rui.tries('POST', '/createRoom', { is_direct: true, invite: [ana.userId] });
  // They already share a direct conversation, which does not count as a common channel: the first
  // attempt below is still refused.
  await talkOf(rui, ana);
  await ana.api.setMyModes('+R');
  expect(await opens()).toMatch('só recebe conversa direta');
  await rui.joins((await channel(net, ana)).roomId);
  expect(await opens()).toBe('ok');
});

it('takes the author and the context of a reported message from the room, and only from who could read it', async () => {
  const [ana, rui, eva] = [await somebody(net, 'ana'), await somebody(net, 'rui'), await somebody(net, 'eva')];
  const room_id = await talkOf(ana, rui);
  const earlier = await say(rui, room_id, 'antes');
  const event_id = await say(rui, room_id, 'ofensa');
  // A false context, with an invented text put in `eva`'s mouth. The report also names her as the
  // author, so whatever is believed from the request shows up in the checks.
  const forged = [{ event_id, sender: eva.userId, ts: 1, body: 'inventado', offset: 0 }];
  const report = {
    kind: 'message',
    reason: 'spam',
    details: 'veja',
    room_id,
    event_id,
    user_id: eva.userId,
    context: forged,
  } as const;
  // `eva` is not in the conversation. The answer is the same as for a message that does not exist,
  // so it does not tell her that there is one.
  await expect(eva.api.report(report)).rejects.toThrow('mensagem não encontrada');
  // The same message for another reason, which is new information and not a duplicate.
  const threat = { ...report, reason: 'assedio', details: 'agora ameaça' } as const;
  const answers: unknown[] = [];
  const send = async (sent: typeof report | typeof threat) => answers.push((await ana.api.report(sent)).duplicate);
  // The first is new and the second repeats it, giving false and true.
  for (const sent of [report, report]) await send(sent);
  // The author covers their tracks.
  await rui.tries('PUT', `/rooms/${room_id}/redact/${earlier}/1`);
  for (const text of ['depois', 'e mais']) await say(rui, room_id, text);
  // The new reason counts as new once, then as a repeat, which completes false, true, false, true.
  for (const sent of [threat, threat]) await send(sent);
  expect(answers).toEqual([false, true, false, true]);
  // The second reason joined the first report: the reason is replaced and the details are added
  // below the old ones. `antes` is still in the context although it was redacted, because it was
  // kept when the first report came in, and the two later messages were added.
  const seen = (await boss.api.operReport(lastReport().id)) as Report;
  expect([seen.target, seen.reason, seen.details, seen.context?.map(({ body }) => body)]).toEqual([
    rui.userId,
    'assedio',
    'veja\nAssédio ou ameaça: agora ameaça',
    ['antes', 'ofensa', 'depois', 'e mais'],
  ]);

  await boss.api.operReportAction(seen.id, 'advertir', 'respeite');
  // A report is decided once; a second action conflicts and, as the audit below shows, leaves no
  // entry.
  await expect(boss.api.operReportAction(seen.id, 'banir', 'de novo')).rejects.toMatchObject({ status: 409 });
  // Repeating it after the decision does not open the case again, so `myReports` still holds a
  // single report.
  expect(await ana.api.report(report)).toEqual({ duplicate: true });
  expect(await ana.api.myReports()).toMatchObject([{ status: 'resolvida', outcome: expect.any(String) }]);
  expect(await rui.api.myNotices()).toEqual([
    { id: expect.any(Number), kind: 'advertir', reason: 'respeite', acked: false },
  ]);
  expect(await audited(rui.userId)).toEqual(['ver-denuncia', 'denuncia-advertir']);

  // For a room on the IRC side the report is kept as it was sent: the target and the context are
  // the reporter's own.
  for (const target of ['irc:rede:zed', 'irc:rede:bia']) {
    await eva.api.report({ ...report, room_id: 'irc:rede:#sala', user_id: target });
    expect(lastReport()).toMatchObject({ target, context: forged });
  }
  const { roomId } = await channel(net, ana);
  // A message that came over the bridge into a room here. Its author is the IRC person, whatever
  // `user_id` the report names.
  const bridged = addBridge(net, roomId)({ rede: 'rede', rede_nome: 'Rede', nick: 'zed' }, 'ofensa');
  await ana.api.report({ ...report, room_id: roomId, event_id: bridged.event_id });
  expect(lastReport()).toMatchObject({ target: 'irc:rede:zed', context: [{ sender: 'irc:rede:zed' }] });
  // With the message redacted, the author must still be found for the second report.
  expect(await ana.tries('PUT', path`/rooms/${roomId}/redact/${bridged.event_id}/1`)).toBe('ok');
  await ana.api.report({ ...threat, room_id: roomId, event_id: bridged.event_id });
  expect(lastReport()).toMatchObject({ target: 'irc:rede:zed', reason: 'assedio' });
  // Staff do not get to see a report about themselves: it is answered as if it did not exist.
  await eva.api.report({ kind: 'user', reason: 'spam', user_id: boss.userId });
  await expect(boss.api.operReport(lastReport().id)).rejects.toMatchObject({ status: 404 });
});

it('lets sanctions bite until they end or are lifted, and keeps the reason for a ban from others', async () => {
  const [ana, rui] = [await somebody(net, 'ana'), await somebody(net, 'rui')];
  const room = await talkOf(ana, rui);
  // Tells whether `rui` can write, write encrypted and join, in that order. The channel is new
  // each time, because joining one he is already in would prove nothing.
  const can = async () => {
    const { roomId } = await channel(net, ana);
    return [await rui.says(room), await rui.says(room, 'm.room.encrypted'), await rui.joins(roomId)].map(
      (said) => said === 'ok',
    );
  };
  // Two days of silence and, on top of it, one day of suspension: writing is barred by both,
  // joining just by the suspension.
  await boss.api.sanction(rui.userId, 'silenciar', 'x', 2);
  expect(await can()).toEqual([false, false, true]);
  await boss.api.sanction(rui.userId, 'suspender', 'x', 1);
  expect(await can()).toEqual([false, false, false]);
  expect(await refusal(rui.api.requestFriend(ana.userId))).toBe('sua conta está suspensa');
  // After one day the suspension has run out and joining works again; the silence has a day left.
  await net.clock.advance(DAY);
  expect(await can()).toEqual([false, false, true]);
  await net.clock.advance(DAY);
  expect(await can()).toEqual([true, true, true]);
  // The silence that ended is still told, now without an end date, while the suspension has
  // dropped out.
  expect(await rui.api.myNotices()).toEqual([{ id: expect.any(Number), kind: 'silenciar', reason: 'x', acked: false }]);

  await boss.api.networkBan(rui.userId, 'golpe');
  // The same question to the same route: the reason is in the answer for the staff and absent for
  // others.
  expect(await boss.api.userInfo(rui.userId)).toHaveProperty('ban_reason', 'golpe');
  expect(await ana.api.userInfo(rui.userId)).not.toHaveProperty('ban_reason');
  expect(await can()).toEqual([false, false, false]);
  // The ended silence is held back while the ban lasts, since the account cannot write yet.
  expect(await rui.api.myNotices()).toMatchObject([{ kind: 'banir' }]);
  const appeal = { sanction: 'rede', message: 'não fui eu' };
  const { id } = await rui.api.openTicket(appeal);
  // One open ticket for each sanction; a second is a conflict.
  await expect(rui.api.openTicket(appeal)).rejects.toMatchObject({ status: 409 });
  expect((await rui.api.myTickets()).sanctions).toEqual([{ sanction: 'rede', reason: 'golpe', ticket_id: id }]);
  await boss.api.ticketReply(id, 'estamos vendo');
  // This decision lifts the ban and closes the ticket, so a further reply is refused below.
  await boss.api.operTicketDecision(id, 'levantada', 'desculpe');
  expect(await can()).toEqual([true, true, true]);
  await expect(rui.api.ticketReply(id, 'mais')).rejects.toMatchObject({ status: 409 });
  // Both the reply and the decision reach the account as notices, the newest first.
  expect(net.product.account(rui.userId).notices.map(({ body }) => body)).toEqual(['desculpe', 'estamos vendo']);
  // The lifting is recorded before the decision that caused it. The ban itself is left out by the
  // filter.
  expect(await audited(rui.userId, ['pedido-*', 'desbanir-da-rede'])).toEqual([
    'pedido-responder',
    'desbanir-da-rede',
    'pedido-levantada',
  ]);
});

it("offers a channel's ban to be contested, and lifts it", async () => {
  const [ana, rui] = [await somebody(net, 'ana'), await somebody(net, 'rui')];
  const { roomId, name } = await channel(net, ana);
  await ana.tries('POST', path`/rooms/${roomId}/ban`, { user_id: rui.userId, reason: 'briga' });
  // The channel is given by its name here, while the list of sanctions answers with the room's id.
  const { id } = await rui.api.openTicket({ sanction: 'canal', room: `#${name}`, message: 'foi engano' });
  expect((await rui.api.myTickets()).sanctions).toMatchObject([{ room_id: roomId, reason: 'briga', ticket_id: id }]);
  await boss.api.operTicketDecision(id, 'levantada', '');
  // Joining works just if the ban is gone from the room itself.
  expect(await rui.joins(roomId)).toBe('ok');
});

it('keeps children out', async () => {
  const [ana, kid] = [await somebody(net, 'ana'), await somebody(net, 'kid', 11)];
  // The age is enough to refuse, even for a direct conversation made with the child.
  expect(await kid.joins(await talkOf(ana, kid))).toMatch(/13 anos/);
});

it('shows the staff a channel without a trace but in the audit', async () => {
  const ana = await somebody(net, 'ana');
  const { roomId, name } = await channel(net, ana);
  for (const body of ['um', 'dois']) await say(ana, roomId, body);
  // Taken before the visits and compared after them, to show that watching wrote nothing to the
  // room.
  const before = net.hs.rooms.get(roomId)!.changed;
  const { events = [], members, room_id } = await boss.api.watchRoom(`#${name}`, true);
  // By id this time; the audit below still has a single entry for both visits, under the channel's
  // name.
  await boss.api.watchRoom(roomId, true);
  // The events come newest first, and `boss` is not among the members.
  expect([room_id, members, events.slice(0, 2).map(({ content }) => content.body)]).toEqual([
    roomId,
    [ana.userId],
    ['dois', 'um'],
  ]);
  expect(net.hs.rooms.get(roomId)!.changed).toBe(before);
  expect(await audited(`#${name}`)).toEqual(['assistir-invisivel']);
  // Direct conversations cannot be watched, not even one that the staff member is part of.
  await expect(boss.api.watchRoom(await talkOf(ana, boss))).rejects.toMatchObject({ status: 404 });
});
