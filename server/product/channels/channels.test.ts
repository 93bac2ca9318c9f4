/*
 * Exercises the channel routes against running test servers, mostly through the API client and as
 * the people concerned: founders, operators, members and strangers. The servers are started once
 * and shared, so the tests make their own people and channels instead of relying on what an
 * earlier one left. The clock is shared too, and a test that advances it moves the time for those
 * after it. `founded` gives most tests a registered channel with shortcuts for acting as its
 * founder, and `statusOf` turns an answer into a status that can be compared.
 */
import { inspect } from 'node:util';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { NewChannel } from '../../../src/api/channels';
import { path } from '../../../src/api/operation';
import type { ProductApi } from '../../../src/api/ProductApi';
import { DAY, MINUTE } from '../../../src/base/calendar';
import { list, record } from '../../../src/base/json';
import { blankAgent } from '../../../src/channels/agentForm';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { MODES_EVENT } from '../../../src/text/modesState';
import { localpart } from '../../../src/text/nick';
import { ask, channel, type Person, person, productApi, servers, type TestServers } from '../../testing';
import { channelState, setChannelState } from './channelRooms';

let net: TestServers;
beforeAll(async () => {
  net = await servers();
});
afterAll(() => net.stop());

/** A real homeserver asks the product nothing. */
const isLocal = !process.env.HOMESERVER;

/**
 * The key is a distinctive text, so that a search through dumped data can tell whether it was
 * kept.
 */
const AGENT = { ...blankAgent(), name: 'Vigia', api_key: 'chave-secreta-de-teste-123' };
const SITE = 'https://site.exemplo.com';
const ENCRYPTION = { algorithm: 'm.megolm.v1.aes-sha2' };

/**
 * Born on 1 January, so that the birthday has passed on whatever day the tests run. An account
 * straight from `person` has declared no age.
 */
async function someone(years = 30) {
  const who = await person(net);
  const api = productApi(net, who);
  await api.declareAge(`${new Date().getFullYear() - years}-01-01`);
  return { ...who, api, join: (room: string) => ask(who, 'POST', `/join/${room}`, {}) };
}

/** A registered channel and what its founder does in it. */
async function founded(fields: Partial<NewChannel> = {}) {
  const founder = await someone();
  const { roomId: room, name } = await channel(net, founder, { registered: true, ...fields });
  const inRoom = (method: string, path: string, body?: object) => ask(founder, method, `/rooms/${room}/${path}`, body);
  return {
    ...founder,
    room,
    name,
    inRoom,
    // Merges `change` into the present content, one level deep: a new `users` has to repeat the
    // old entries. A missing event is answered with an error body, whose fields must not be
    // written back as content. A value of `undefined` removes its field.
    set: async (type: string, change: object) => {
      const { errcode, error, ...before } = await inRoom('GET', `state/${type}/`);
      return inRoom('PUT', `state/${type}/`, { ...before, ...change });
    },
    // Gives the id of the event, for later edits, replies and removals. The random transaction id
    // keeps the homeserver from taking equal messages for a retry, and `more` comes last so that
    // it can override the type.
    say: async (body: string, more = {}) =>
      (await inRoom('PUT', `send/m.room.message/${crypto.randomUUID()}`, { msgtype: 'm.text', body, ...more }))
        .event_id,
    hide: () => ask(founder, 'PUT', `/directory/list/room/${room}`, { visibility: 'private' }),
    // The newest first, from the last 50 events. Filtering by `body` drops the state events and
    // the messages whose content was removed.
    said: async () =>
      list((await inRoom('GET', 'messages?dir=b&limit=50')).chunk)
        .map((event) => record(record(event).content))
        .filter(({ body }) => body),
  };
}

/**
 * Turns success into 200 and a failure into its status, so that expected refusals can be compared
 * in lists.
 */
const statusOf = (answer: Promise<unknown>) =>
  answer.then(
    () => 200,
    ({ status }) => status,
  );

// Each route is tried by a stranger, a member with level 25, the founder of another channel and an
// operator with level 50; only the last may pass.
it("keeps a channel's settings and lists for its own operators", async () => {
  const { api, room, set, inRoom } = await founded({ entry_mode: 'invite' });
  const [stranger, member, operator, elsewhere] = await Promise.all([someone(), someone(), someone(), founded()]);
  for (const { userId, join } of [member, operator]) {
    await inRoom('POST', 'invite', { user_id: userId });
    await join(room);
  }
  const { users } = await inRoom('GET', 'state/m.room.power_levels/');
  // The old levels are repeated because `set` would otherwise replace the whole list, the
  // founder's and the channel service's included.
  await set('m.room.power_levels', { users: { ...record(users), [member.userId]: 25, [operator.userId]: 50 } });
  const { code } = await api.createInviteLink(room);
  const webhook = await api.createWebhook(room, 'Deploy');
  const agent = await api.createAgent(room, AGENT);
  const request = await stranger.api.pedirEntrada(room);

  // Routes that name one thing of the channel. The order counts: the agent is changed, tested and
  // read before it is deleted.
  const ofThings: ((by: ProductApi, at: string) => Promise<unknown>)[] = [
    (by, at) => by.revokeInviteLink(at, code),
    (by, at) => by.decidirPedidoEntrada(at, request!.id, false),
    (by, at) => by.deleteWebhook(at, webhook.id),
    (by, at) => by.updateAgent(at, agent.id, { enabled: false }),
    (by, at) => by.testAgent(at, agent.id),
    (by, at) => by.agentRuns(at, agent.id),
    (by, at) => by.deleteAgent(at, agent.id),
  ];
  const ofChannel: typeof ofThings = [
    (by, at) => by.inviteLinks(at),
    (by, at) => by.createInviteLink(at),
    (by, at) => by.pedidosEntrada(at),
    (by, at) => by.webhooks(at),
    (by, at) => by.createWebhook(at, 'Loja'),
    (by, at) => by.agents(at),
    (by, at) => by.createAgent(at, AGENT),
    (by, at) => by.agentModels(at, AGENT),
    (by, at) => by.widget(at),
    (by, at) => by.widgetSalvar(at, { ligado: true, origens: [], tema: 'auto' }),
    (by, at) => by.setCover(at, ''),
    (by, at) => by.setChannelLocation(at, {}),
    (by, at) => by.setChannelAccess(at, true),
  ];
  // Somebody with full rights in their own channel still can't reach another channel's things by
  // id. The 404 also shows that nothing was used up before the round below.
  for (const route of ofThings) expect(await statusOf(route(elsewhere.api, elsewhere.room)), `${route}`).toBe(404);
  for (const route of [...ofChannel, ...ofThings]) {
    const answers = [];
    // One after another, with the operator last, because the successful call may delete what the
    // others were to be refused. The route's source serves as the failure message.
    for (const who of [stranger, member, elsewhere, operator]) answers.push(await statusOf(route(who.api, room)));
    expect(answers, `${route}`).toEqual([403, 403, 403, 200]);
  }
  await expect(member.api.pedidosEntrada(room)).rejects.toThrow('só operador');
});

// The listing has to follow the room's state, which clients write directly, and not the values
// that the product was last given.
it("lists a channel as its room's state has it, with the place of its postal code", async () => {
  const { api, room, name, set, hide } = await founded();
  const member = await someone();
  await member.join(room);
  await member.api.createInviteLink(room);
  // The join rule stays public here: the mode alone is enough to count as closed, and it takes the
  // right to make links from plain members.
  await set(MODES_EVENT, { invite_only: true });
  expect(await api.channels(name)).toMatchObject([{ entry_mode: 'invite' }]);
  expect(await statusOf(member.api.createInviteLink(room))).toBe(403);

  // 69301 lies in the range 69300 to 69339, hence Boa Vista in RR.
  await api.setChannelLocation(room, { cep: '69301-234', language: 'pt' });
  // Values of the wrong type must not break the listing: 'dez' reads as a minimum age of 0. The
  // language written to the state wins over the one sent through the API.
  await set(CHANNEL_EVENT, { language: 'es', min_age: 'dez', verified_only: [] });
  expect(await api.channelDiscovery([room])).toMatchObject({
    [room]: { city: 'Boa Vista', state: 'RR', language: 'es', minAge: 0 },
  });
  // The place is kept, the full postal code isn't. Without `depth: null` the dump would cut off
  // nested values and the check would prove little.
  expect(inspect(net.product.data(), { depth: null })).not.toContain('69301234');
  // 13010 is in São Paulo state but outside the capital's ranges, so the city is empty; 00000
  // comes before every range.
  expect([await api.cepLookup('13010-000'), await statusOf(api.cepLookup('00000000'))]).toEqual([
    { city: '', state: 'SP' },
    404,
  ]);

  expect(await api.newsChannels()).toContain(room);
  await hide();
  expect(await api.channels(name)).toEqual([]);
  expect(await api.newsChannels()).not.toContain(room);
});

// The founder is alone in the channel, so a report of 5000 counts as 1, for the peak as well. Four
// minutes without a new report are enough for the number to vanish.
it('counts no more people online than are in a channel, and none once nobody tells', async () => {
  const { api, room } = await founded();
  await api.reportOnline(room, 5000);
  expect(await api.channelDiscovery([room])).toMatchObject({ [room]: { online: 1, peakOnline: 1 } });
  await net.clock.advance(4 * MINUTE);
  expect((await api.channelDiscovery([room]))[room]).not.toHaveProperty('online');
});

it('gives the last use of a link to one of two, and tells nothing of a dead one', async () => {
  const { api, room, inRoom } = await founded({ min_age: 16 });
  const [ana, bia, teen, banned] = await Promise.all([someone(), someone(), someone(14), someone()]);
  await inRoom('POST', 'ban', { user_id: banned.userId });
  const last = await api.createInviteLink(room, { max_uses: 1 });
  // These refusals must not spend the link's single use, or the race below would have no winner.
  for (const who of [teen, banned]) expect(await statusOf(who.api.acceptInvite(last.code))).toBe(403);
  const race = await Promise.all([ana, bia].map((who) => statusOf(who.api.acceptInvite(last.code))));
  // Either of the two may win, so the answers are sorted before they are compared.
  expect(race.toSorted()).toEqual([200, 410]);

  const [brief, revoked] = [await api.createInviteLink(room, { expires_in: 60 }), await api.createInviteLink(room)];
  await api.revokeInviteLink(room, revoked.code);
  // 60 000 ms is the whole life of the link made with `expires_in: 60`.
  await net.clock.advance(60_000);
  const previews = await Promise.all([last, brief, revoked].map(({ code }) => teen.api.invitePreview(code)));
  // The exact comparison matters: a dead link gives its state and nothing else, such as the
  // channel's name.
  expect(previews).toEqual([{ state: 'used_up' }, { state: 'expired' }, { state: 'revoked' }]);
  expect(await api.inviteLinks(room)).toEqual([]);
});

it('lets nobody back in on a use that they have spent', async () => {
  const { api, room, inRoom } = await founded({ entry_mode: 'invite' });
  const zed = await someone();
  const { code } = await api.createInviteLink(room, { max_uses: 1 });
  await zed.api.acceptInvite(code);
  await zed.join(room);
  // Opening the link again while in the channel is answered without another use. After the kick
  // the same link counts as used up, even for the person who used it.
  expect(await zed.api.acceptInvite(code)).toMatchObject({ already_member: true });
  await inRoom('POST', 'kick', { user_id: zed.userId });
  expect(await zed.api.invitePreview(code)).toEqual({ state: 'used_up' });
  expect(await statusOf(zed.api.acceptInvite(code))).toBe(410);
});

it("closes members' earlier links with the channel, and shows every link's true end", async () => {
  const { api, room, set } = await founded();
  const [zed, bia] = await Promise.all([someone(), someone()]);
  await zed.join(room);
  // In milliseconds 1e308 seconds overflow to Infinity, which JSON writes as null, so the server
  // has to give such a link a finite end.
  const [own, staffs] = [await zed.api.createInviteLink(room, { expires_in: 1e308 }), await api.createInviteLink(room)];
  expect(own.expires).toBeGreaterThan(own.created);
  await set(MODES_EVENT, { invite_only: true });
  expect(await statusOf(bia.api.acceptInvite(own.code))).toBe(410);
  // Closing the channel ends the link of a plain member, in the list and on use, while the
  // operator's goes on working.
  expect(await api.inviteLinks(room)).toEqual([staffs]);
  expect(await statusOf(bia.api.acceptInvite(staffs.code))).toBe(200);
});

// Registration reads the levels and then writes them, so two at once could both find no founder if
// they didn't wait for each other.
it('makes one founder of two operators who register at once', async () => {
  const [ana, bia] = await Promise.all([someone(), someone()]);
  const { roomId: room } = await channel(net, ana);
  await bia.join(room);
  const levels = () => channelState(net.product, room, 'm.room.power_levels');
  const before = await levels();
  const users = { ...record(before.users), [bia.userId]: 50 };
  // Written as the channel service, because before the registration an operator's level isn't
  // enough to change power levels.
  await setChannelState(net.product, room, 'm.room.power_levels', { ...before, users });
  const answers = await Promise.all([ana, bia].map(({ api }) => statusOf(api.registerChannel(room))));
  expect(answers.toSorted()).toEqual([200, 409]);
  // The index of the 200 gives the winner, who must really hold the founder's level and not just a
  // friendly answer.
  expect(record((await levels()).users)[[ana, bia][answers.indexOf(200)]!.userId]).toBe(150);
});

// Needs the local homeserver, since the refusal to join comes from the product's own check.
it.runIf(isLocal)('keeps out the young, also when invited, and the unverified without a role', async () => {
  const { room, set, inRoom } = await founded({ min_age: 16 });
  const [teen, plain, verified, voiced] = await Promise.all([someone(15), someone(), someone(), someone()]);
  await inRoom('POST', 'invite', { user_id: teen.userId });
  expect(await teen.join(room)).toMatchObject({ error: 'este canal é para 16+' });
  // The minimum age binds the maker as well: at 15 nobody can open a channel for 18+.
  await expect(channel(net, teen, { min_age: 18 })).rejects.toThrow('você não poderia entrar');

  await set(CHANNEL_EVENT, { verified_only: true, followers_verified: true });
  const { users } = await inRoom('GET', 'state/m.room.power_levels/');
  // Any level above 0 counts as a role, so 10 is enough to get in unverified.
  await set('m.room.power_levels', { users: { ...record(users), [voiced.userId]: 10 } });
  net.product.account(verified.userId).verified = true;
  const answers = await Promise.all([plain, verified, voiced].map(({ join }) => join(room)));
  expect(answers.map(({ error }) => error)).toEqual([
    'este canal é só para usuários verificados',
    undefined,
    undefined,
  ]);
  expect([await statusOf(plain.api.follow(room)), await statusOf(verified.api.follow(room))]).toEqual([403, 200]);
});

// `ageless` has never declared an age and so may go on speaking under both limits, unlike the
// 15-year-old.
it.runIf(isLocal)('silences the young where the minimum age has risen, but lets them lower it again', async () => {
  const [teen, ageless] = [await someone(15), await person(net)];
  const { roomId } = await channel(net, teen, { registered: true });
  const room = path`/rooms/${roomId}`;
  await ask(ageless, 'POST', `${room}/join`, {});
  // Tries both ways of speaking, a message and a call, and gives the error text or, for a call
  // that is allowed, its token.
  const speaks = async (who: Person) => [
    (await ask(who, 'PUT', `${room}/send/m.room.message/${crypto.randomUUID()}`, { body: 'oi' })).error,
    await productApi(net, who)
      .callToken(roomId)
      .catch(({ message }) => message),
  ];
  const [free, held] = [[undefined, expect.any(Object)], Array(2).fill('este canal é para 16+')];
  for (const min_age of [16, 13]) {
    // On the second round the teenager is silenced by the 16 yet can write 13, because settings
    // are state events and the check covers ordinary messages.
    await ask(teen, 'PUT', `${room}/state/${CHANNEL_EVENT}/`, { min_age });
    expect([await speaks(teen), await speaks(ageless)]).toEqual([min_age > 15 ? held : free, free]);
    const post = teen.api.createPost({ kind: 'status', body: 'oi', room_id: roomId });
    expect(await statusOf(post)).toBe(min_age > 15 ? 403 : 200);
  }
});

// The maker hasn't joined yet, which is how a channel looks when the answer to its creation got
// lost; asking again must then return the same one.
it('gives a channel again to its maker whose answer was lost, and to nobody else', async () => {
  const [ana, bia] = await Promise.all([someone(), someone()]);
  const fields = {
    alias: `c-${crypto.randomUUID()}`,
    topic: '',
    entry_mode: 'open',
    min_age: 13,
    listed: true,
  } as const;
  const made = await ana.api.createChannel(fields);
  expect(await ana.api.createChannel(fields)).toEqual(made);
  // As a homeserver does that adds levels of its own.
  const levels = await channelState(net.product, made.room_id!, 'm.room.power_levels');
  // An extra event level must not make the channel look changed; a different user or mode, as
  // below, must.
  const events = { ...record(levels.events), 'm.room.name': 50 };
  await setChannelState(net.product, made.room_id!, 'm.room.power_levels', { ...levels, events });
  expect(await ana.api.createChannel(fields)).toEqual(made);
  expect(await statusOf(bia.api.createChannel(fields))).toBe(409);
  // The name is the same, but moderation changes the expected power levels, so this isn't a repeat
  // of the first request.
  expect(await statusOf(ana.api.createChannel({ ...fields, moderated: true }))).toBe(409);
  // Once the maker has joined, the answer plainly arrived, and the same request is a clash of
  // names.
  await ana.join(made.room_id!);
  expect(await statusOf(ana.api.createChannel(fields))).toBe(409);
});

it('greets once for each join', async () => {
  const { room, set, said } = await founded();
  await set(CHANNEL_EVENT, { rules: { welcome: 'Oi!', welcome_mode: 'fixed' } });
  const bia = await someone();
  // `greetings` is the total expected after each round: 1 after the first join, 2 after the
  // second.
  for (const greetings of [1, 2]) {
    await bia.join(room);
    // Two devices ask at once, and one greeting must come of it.
    await Promise.all([bia.api.greetMe(room), bia.api.greetMe(room)]);
    // A new display name replaces the join event under a new id, which must not pass for a new
    // join.
    await ask(bia, 'PUT', `/rooms/${room}/state/m.room.member/${bia.userId}`, {
      membership: 'join',
      displayname: 'Bia',
    });
    await bia.api.greetMe(room);
    expect(await said()).toHaveLength(greetings);
    await ask(bia, 'POST', `/rooms/${room}/leave`, {});
  }
});

it('takes one request to join at a time, and another a day after a refusal', async () => {
  const [{ api, room, name, set }, open, ana, masked] = await Promise.all([
    founded({ entry_mode: 'invite' }),
    founded(),
    someone(),
    someone(),
  ]);
  // The mask is a full user id, so it matches this one person.
  await set(MODES_EVENT, { bans: [masked.userId] });
  // The reasons differ: banned by a mask, a channel that is open anyway, and somebody who is
  // already in.
  const refused = [masked.api.pedirEntrada(room), ana.api.pedirEntrada(open.room), api.pedirEntrada(room)];
  expect(await Promise.all(refused.map(statusOf))).toEqual([403, 409, 409]);

  // Both requests arrive at once, yet one is kept. Each emoji takes two UTF-16 units, so the 200
  // that remain show that the message is cut by characters; 200 units would leave 100.
  const [first] = await Promise.all([
    ana.api.pedirEntrada(room, '😀'.repeat(300)),
    ana.api.pedirEntrada(room, '😀'.repeat(300)),
  ]);
  expect(await api.pedidosEntrada(room)).toMatchObject([{ user: ana.userId, mensagem: '😀'.repeat(200) }]);
  // Polled, since the notification may arrive after the answer to the request.
  const told = expect.poll(async () => (await api.inbox()).map(({ title }) => title));
  await told.toEqual([`${localpart(ana.userId)} quer entrar em #${name}`]);
  await api.decidirPedidoEntrada(room, first!.id, false);
  // Deciding also clears the operator's notification, and a second decision on the same request
  // meets a 409.
  expect(await api.inbox()).toEqual([]);
  expect(await statusOf(api.decidirPedidoEntrada(room, first!.id, true))).toBe(409);
  expect(await statusOf(ana.api.pedirEntrada(room))).toBe(429);
  expect(await ana.join(room)).toHaveProperty('error');

  // The refusal holds for a day; the 429 above turns into a new request once it has passed.
  await net.clock.advance(DAY);
  await api.decidirPedidoEntrada(room, (await ana.api.pedirEntrada(room))!.id, true);
  expect(await ana.join(room)).toEqual({ room_id: room });
  expect(await ana.api.meusPedidosEntrada()).toMatchObject([{ estado: 'recusado' }, { estado: 'aprovado' }]);
  // The inbox has the newest first, while the list of requests above has the oldest first. The
  // replacement cuts off everything up to the channel's name.
  expect((await ana.api.inbox()).map(({ title }) => title.replace(/.*#\S+ /, ''))).toEqual([
    'foi aprovado.',
    'não foi aceito por agora.',
  ]);
  // Leaving uses up the approval, so it disappears from the list; the refusal stays.
  await ask(ana, 'POST', `/rooms/${room}/leave`, {});
  expect(await ana.api.meusPedidosEntrada()).toMatchObject([{ estado: 'recusado' }]);
});

it('shows a request to join to every operator but those who have blocked the person', async () => {
  const [{ api, room, inRoom, set }, other, ana] = await Promise.all([
    founded({ entry_mode: 'invite' }),
    someone(),
    someone(),
  ]);
  await inRoom('POST', 'invite', { user_id: other.userId });
  await other.join(room);
  const { users } = await inRoom('GET', 'state/m.room.power_levels/');
  await set('m.room.power_levels', { users: { ...record(users), [other.userId]: 50 } });
  // Blocked before the request is made, so the founder should see neither the notification nor the
  // request, though the other operator sees both.
  await api.registrarBloqueio(ana.userId, 'assedio');
  await ana.api.pedirEntrada(room, 'me deixa entrar');
  // Waiting for this notification first keeps the founder's empty inbox below from being merely
  // early.
  await expect.poll(() => other.api.inbox()).toHaveLength(1);
  expect(await other.api.pedidosEntrada(room)).toHaveLength(1);
  expect([await api.inbox(), await api.pedidosEntrada(room)]).toEqual([[], []]);
});

it('publishes what is posted to a webhook, within its limits, and keeps no secret', async () => {
  const { api, room, said, set } = await founded();
  const { url } = await api.createWebhook(room, 'Deploy');
  const post = async (body: string, type = 'application/json', to = url) =>
    (await fetch(to, { method: 'POST', body, headers: { 'content-type': type } })).status;
  // The first three are published: `content` is preferred to `body`, JSON is read even under a
  // form's content type, and plain text is taken as it stands, braces included. The others fail
  // for text that isn't a string, broken JSON, a blank message, 4001 characters, and a body that
  // is too large although its text is short.
  const cases: [body: string, type: string | undefined, status: number][] = [
    ['{"body":"não","content":"um"}', undefined, 200],
    ['{"text":"<b>dois</b>"}', 'application/x-www-form-urlencoded', 200],
    ['{"text":"três"}', 'text/plain', 200],
    ['{"text":{"a":1}}', undefined, 400],
    ['{"text":', undefined, 400],
    [' ', 'text/plain', 400],
    ['a'.repeat(4001), 'text/plain', 400],
    [JSON.stringify({ text: 'oi', more: 'a'.repeat(17_000) }), undefined, 400],
  ];
  for (const [body, type, status] of cases) {
    expect(await post(body, type), body.slice(0, 40)).toBe(status);
    // Spaces the posts out, so that the rate limit doesn't answer in place of the rule being
    // tested.
    await net.clock.advance(1000);
  }
  expect((await said()).map(({ body }) => body)).toEqual(['{"text":"três"}', '<b>dois</b>', 'um']);
  // Without a pause between them, at least one of three posts must hit the limit.
  expect(await Promise.all([1, 2, 3].map(() => post('{"text":"já"}')))).toContain(429);
  expect(await post('{"text":"oi"}', undefined, `${url}x`)).toBe(404);
  // The uses equal the messages in the room, so refused posts aren't counted.
  expect(await api.webhooks(room)).toMatchObject([{ uses: (await said()).length }]);
  // The last part of the address is the webhook's secret, which must not be found in the stored
  // data.
  expect(inspect(net.product.data(), { depth: null })).not.toContain(url.split('/').at(-1));

  // From here on plain text is refused: posts to the existing webhook as well as new webhooks and
  // agents.
  await set('m.room.encryption', ENCRYPTION);
  expect([
    await post('{"text":"oi"}'),
    await statusOf(api.createWebhook(room, 'Loja')),
    await statusOf(api.createAgent(room, AGENT)),
  ]).toEqual([403, 403, 403]);
});

// The channel is both closed and for 18+, so the agent gets in only if it is invited and exempt
// from the age check.
it('brings an agent into the channel and out again, and keeps its key nowhere', async () => {
  const { api, room, inRoom } = await founded({ min_age: 18, entry_mode: 'invite' });
  await expect(api.createAgent(room, { ...AGENT, name: 7 as never })).rejects.toThrow('dê um nome ao agente');
  const agent = await api.createAgent(room, AGENT);
  const bot = (await api.botUsers()).at(-1)!;
  // Membership and power level together, as the room has them, to compare before and after the
  // deletion.
  const place = async () => [
    (await inRoom('GET', `state/m.room.member/${bot}`)).membership,
    record((await inRoom('GET', 'state/m.room.power_levels/')).users)[bot],
  ];
  expect(await place()).toEqual(['join', 50]);

  // An update without a key passes, but a key that is sent is still validated.
  await expect(api.updateAgent(room, agent.id, { api_key: 'curta' })).rejects.toThrow('cole a chave de API');
  // Gathers what the routes answer, including an update that sends the real key, for the search
  // below.
  const answers = [
    agent,
    await api.testAgent(room, agent.id),
    await api.updateAgent(room, agent.id, { model: 'outro', api_key: AGENT.api_key }),
  ];
  // 'outro' isn't in the provider's list, so the same agent now fails the test that it passed
  // before the update.
  expect(await api.testAgent(room, agent.id)).toMatchObject({ ok: false });
  // The newest run comes first: the failure, then the earlier success, of which nothing is
  // required.
  expect(await api.agentRuns(room, agent.id)).toMatchObject([
    { error: expect.stringContaining('não roda modelos') },
    {},
  ]);
  expect(inspect([answers, await api.agents(room), net.product.data(), net.sent], { depth: null })).not.toContain(
    AGENT.api_key,
  );
  await api.deleteAgent(room, agent.id);
  expect(await place()).toEqual(['leave', undefined]);
});

/**
 * Loads the widget as a page of `site` would, told by the referer, and gives null for any refusal.
 */
const widgetOf = async (name: string, site = SITE) => {
  const answer = await fetch(`${net.api}/v1/widget/${name}`, { headers: { referer: `${site}/` } });
  return answer.ok ? answer.text() : null;
};
const ON = { ligado: true, origens: [SITE], tema: 'auto' };

it('shows the last lines on the allowed sites, as text, without what was removed or is private', async () => {
  const { api, room, name, say, set, inRoom } = await founded();
  await api.widgetSalvar(room, ON);
  for (let n = 0; n < 50; n += 1) await say(`linha ${n}.`);
  const edit = (event_id: unknown, body: string) =>
    say(`* ${body}`, {
      'm.new_content': { msgtype: 'm.text', body },
      'm.relates_to': { rel_type: 'm.replace', event_id },
    });
  // This message is edited and answered before it is removed. Its edit must disappear with it,
  // while the answer stays without the quoted line, which would repeat the removed text.
  const removed = await say('segredo');
  await edit(removed, 'segredo editado');
  await say('> <@a:b> segredo\n\nresposta', { 'm.relates_to': { 'm.in_reply_to': { event_id: removed } } });
  await inRoom('PUT', `redact/${removed}/1`, {});
  await say('segredo', { 'net.brevantis.privado_para': [] });
  await say('segredo.png', { msgtype: 'm.image' });
  // An edit shows its new text in the original's place, with the markup escaped.
  await edit(await say('segredo'), '<script>x</script>');

  // Takes what follows each author's name, up to the next tag.
  const shown = async () => (await widgetOf(name))?.match(/(?<=<\/bdi> )[^<]*/g);
  expect(await shown()).toEqual([
    ...Array.from({ length: 48 }, (_, n) => `linha ${n + 2}.`),
    'resposta',
    '&lt;script&gt;x&lt;/script&gt;',
  ]);
  expect(await widgetOf(name, 'https://outro.com')).toBeNull();

  // What was said while the channel had a key stays hidden after the key is gone, and so do the
  // lines from before it.
  await set(MODES_EVENT, { key: 'x' });
  await say('segredo');
  await set(MODES_EVENT, { key: undefined });
  await say('aberto');
  expect(await shown()).toEqual(['aberto']);
});

// Every row makes one change that must be enough by itself to hide the widget.
it.each<[string, (channel: Awaited<ReturnType<typeof founded>>) => Promise<unknown>]>([
  ['off', ({ api, room }) => api.widgetSalvar(room, { ...ON, ligado: false })],
  ['secret', ({ hide }) => hide()],
  ['keyed', ({ set }) => set(MODES_EVENT, { key: 'x' })],
  ['by invitation', ({ set }) => set(MODES_EVENT, { invite_only: true })],
  ['encrypted', ({ set }) => set('m.room.encryption', ENCRYPTION)],
  ['for adults', ({ set }) => set(CHANNEL_EVENT, { min_age: 18 })],
])('shows nothing in the widget of a channel that is %s', async (_, change) => {
  const made = await founded();
  await made.api.widgetSalvar(made.room, ON);
  // Checked before the change, so that the null afterwards can be put down to it.
  expect(await widgetOf(made.name)).not.toBeNull();
  await change(made);
  expect(await widgetOf(made.name)).toBeNull();
});
