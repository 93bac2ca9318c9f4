/*
 * Tests the product API from end to end, against servers that are started once and shared by all
 * the tests here. A test makes its own people with `someone`, then acts through their `api` client
 * or, with `ask`, directly on the homeserver, and checks what the other side makes of it. The
 * clock, the sent messages and the product object belong to the shared `running`, so a test that
 * replaces a method there restores it when it finishes. Codes for contacts are read from
 * `running.sent`.
 */
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { sampleRequests } from '../../src/api/samples.testing';
import { SEGUNDO_FATOR_HEADER, SegundoFatorApi } from '../../src/api/secondFactor';
import { MINUTE } from '../../src/base/calendar';
import { CHANNEL_EVENT_TYPE } from '../../src/community/events';
import { localpart } from '../../src/text/nick';
import { ask, channel, type Person, person, productApi, servers, type TestServers } from '../testing';
import { stepAt, totp } from './account/totp';
import { NO_ROUTE } from './app';
import { MatrixRefusal } from './matrix';
import { reportsOf } from './safety/reports';

let running: TestServers;
beforeAll(async () => {
  running = await servers();
});
afterAll(() => running.stop());

const someone = async (name?: string) => {
  const who = await person(running, name);
  return { ...who, api: productApi(running, who) };
};

/**
 * This reads from the homeserver, so a test sees what the room really holds and not what the
 * product API says about it.
 */
const state = (who: Person, room: string, type: string) =>
  ask(who, 'GET', `/rooms/${encodeURIComponent(room)}/state/${type}/`);

it('answers every operation of the client', async () => {
  const { accessToken } = await someone();
  // The requests run side by side with one account, so no sample may count on another having gone
  // first.
  const answers = await Promise.all(
    sampleRequests('@x').map(async ({ name, request: { method, path, body } }) => {
      // For a request without a body, `JSON.stringify` gives undefined and fetch sends none, which
      // a GET requires.
      const answer = await fetch(running.api + path, {
        method,
        headers: { authorization: `Bearer ${accessToken}` },
        body: JSON.stringify(body),
      });
      return { call: `${name}: ${method} ${path}`, status: answer.status, text: await answer.text() };
    }),
  );
  // A refusal such as 400 or 404 is a valid answer here, since the samples name things that
  // needn't exist. Only a missing route or a 500 fails, and the list then shows which calls they
  // were.
  expect(answers.filter(({ text }) => text.includes(NO_ROUTE))).toEqual([]);
  expect(answers.filter(({ status }) => status === 500)).toEqual([]);
});

it('knows people by their Matrix token only, and not for long after a sign-out', async () => {
  for (const token of ['', 'inventado'])
    await expect(productApi(running, { accessToken: token }).friends()).rejects.toMatchObject({ status: 401 });
  const ana = await someone();
  // The token is used once before the sign-out, so the last check is about a token that the server
  // had already accepted.
  await ana.api.friends();
  await ask(ana, 'POST', '/logout');
  // The spy still calls the real clock while the argument is computed, and only then gets its
  // fixed value, one minute ahead. Whatever the server remembers of a token must have run out by
  // then.
  const later = vi.spyOn(running.clock, 'now').mockReturnValue(running.clock.now() + MINUTE);
  onTestFinished(() => later.mockRestore());
  await expect(ana.api.friends()).rejects.toMatchObject({ status: 401 });
});

it('lets a browser of another origin ask', async () => {
  // A preflight carries no token, so it has to be answered before anybody is asked to sign in.
  const answer = await fetch(`${running.api}/v1/me/deletion-request`, {
    method: 'OPTIONS',
    headers: {
      origin: 'http://outro',
      'access-control-request-method': 'POST',
      'access-control-request-headers': 'authorization,content-type,x-2fa-token',
    },
  });
  expect(answer.ok).toBe(true);
  expect(answer.headers.get('access-control-allow-headers')?.toLowerCase()).toContain('x-2fa-token');
});

it('makes friends out of a request and its answer', async () => {
  const [ana, rui] = await Promise.all([someone('ana'), someone('rui')]);
  await ana.api.requestFriend(rui.userId);
  expect(await ana.api.friends()).toMatchObject({ outgoing: [{ user: rui.userId }], friends: [] });
  expect(await rui.api.friends()).toMatchObject({ incoming: [{ user: ana.userId }] });
  // Only the one who was asked can accept. For ana there is no incoming request from rui, hence
  // 404.
  await expect(ana.api.acceptFriend(rui.userId)).rejects.toMatchObject({ status: 404 });

  await rui.api.acceptFriend(ana.userId);
  // `toEqual` also proves that the request has left the outgoing list, which `toMatchObject` with
  // fewer fields would not.
  expect(await ana.api.friends()).toEqual({
    friends: [{ user: rui.userId, at: expect.any(Number) }],
    incoming: [],
    outgoing: [],
  });
  expect(await ana.api.userSocial(rui.userId)).toMatchObject({ friend: 'friends', friends: 1 });

  await ana.api.removeFriend(rui.userId);
  // Ana removed the friend, but it is rui who asks: the friendship ends for both.
  expect(await rui.api.friends()).toEqual({ friends: [], incoming: [], outgoing: [] });
});

it('refuses requests to oneself, to nobody and to who blocked one', async () => {
  const [ana, rui] = await Promise.all([someone('ana'), someone('rui')]);
  await rui.api.registrarBloqueio(ana.userId, 'spam');
  expect(await rui.api.bloqueios()).toEqual([{ user: ana.userId, motivo: 'spam', at: expect.any(Number) }]);
  const server = ana.userId.replace(/^[^:]*/, '');
  await expect(ana.api.requestFriend(ana.userId)).rejects.toMatchObject({ status: 400 });
  await expect(ana.api.requestFriend(`@ninguem-aqui${server}`)).rejects.toThrow('ninguem-aqui não tem conta aqui');
  await expect(ana.api.requestFriend(rui.userId)).rejects.toMatchObject({ status: 403 });
});

it('takes no failure of the homeserver for an answer about people and messages', async () => {
  const [ana, rui] = await Promise.all([someone('ana'), someone('rui')]);
  // These are functions, so that no request starts before the homeserver is made to fail.
  const asks: Record<string, () => Promise<unknown>> = {
    nick: () => ana.api.checkNick(localpart(rui.userId)),
    person: () => ana.api.requestFriend(rui.userId),
    search: () => ana.api.searchPeople(localpart(rui.userId)),
    message: () => ana.api.report({ kind: 'message', reason: 'spam', details: '', room_id: '!a', event_id: '$a' }),
  };
  // One call while the homeserver still answers gets ana's token recognised, so the failures below
  // come from the lookups and not from the sign-in.
  await ana.api.friends();
  const failing = vi.spyOn(running.product, 'matrix').mockRejectedValue(new MatrixRefusal(502, {}));
  onTestFinished(() => failing.mockRestore());
  // A failed lookup must not pass for a free nick, an unknown person, an empty search or a missing
  // message. The name is given to `expect` to tell which of the four broke.
  for (const [name, ask] of Object.entries(asks)) await expect(ask(), name).rejects.toMatchObject({ status: 502 });
});

it('drops a request for friendship with a block, whoever of the two made it', async () => {
  const [ana, rui, eva] = await Promise.all([someone('ana'), someone('rui'), someone('eva')]);
  // One request comes in to ana and one goes out from her. She makes both blocks, so they cover
  // the blocker as receiver and as sender.
  await rui.api.requestFriend(ana.userId);
  await ana.api.requestFriend(eva.userId);
  for (const { userId } of [rui, eva]) await ana.api.registrarBloqueio(userId, 'spam');
  expect(await ana.api.friends()).toEqual({ friends: [], incoming: [], outgoing: [] });
});

it('finds people only by what they allow, and never the nosy', async () => {
  const [ana, rui, zeca] = await Promise.all([someone('ana'), someone('rui'), someone('zeca')]);
  const nick = rui.userId.replace(/^@|:.*/g, '');
  const found = (by: typeof ana, query: string) => by.api.searchPeople(query);
  const hit = { user: rui.userId, state: 'none' };
  // The second query lacks the first letter and is in capitals, so a match may start inside the
  // nick and ignores case.
  for (const query of [nick, nick.slice(1).toUpperCase()])
    expect(await found(ana, query)).toEqual([{ ...hit, kind: 'nick' }]);
  // People don't find themselves, and two letters are too few to find anybody.
  expect([await found(rui, nick), await found(ana, nick.slice(0, 2))]).toEqual([[], []]);
  // The time in base 36 makes the name unique among the people of the shared servers.
  const goesBy = `Zé${Date.now().toString(36)}`;
  await ask(rui, 'PUT', `/profile/${rui.userId}/displayname`, { displayname: goesBy });
  // The name is found without its accent, and a hit by display name also counts as `nick`.
  expect(await found(ana, goesBy.replace('é', 'e'))).toEqual([{ ...hit, kind: 'nick' }]);

  const address = `${nick}@exemplo.com.br`;
  await rui.api.setContact({ email: address });
  await rui.api.setSearchPrefs({ por_nick: false, por_email: true });
  // Allowing the search by email isn't enough: the address counts only once it is confirmed.
  expect(await found(ana, address)).toEqual([]);
  // The message is looked up by its address, and its last six characters are the code.
  const code = running.sent.find((line) => line.includes(address))!.slice(-6);
  await rui.api.confirmContact('email', code);
  expect(await found(ana, address)).toEqual([{ ...hit, kind: 'email' }]);
  // With `por_nick` off, the display name stops finding rui too.
  expect([await found(ana, nick), await found(ana, goesBy)]).toEqual([[], []]);

  // Eleven digits: 11, a 9 and eight from the clock. From 11912345678, the copied form below
  // becomes +55 11 91234-5678.
  const phone = `119${String(Date.now()).slice(-8)}`;
  // With invisible marks around it, and a hyphen that doesn't break.
  const copied = `\u202a+55 11 ${phone.slice(2, 7)}\u2011${phone.slice(7)}\u202c`;
  await rui.api.setContact({ telefone: copied });
  await rui.api.confirmContact('telefone', running.sent.at(-1)!.slice(-6));
  await rui.api.setSearchPrefs({ por_email: false, por_telefone: true });
  expect(await found(ana, address)).toEqual([]);
  // Spaces, brackets, the country code and invisible marks make no difference: the four spellings
  // reach the same number.
  for (const query of [phone, `(11) ${phone.slice(2)}`, `+55${phone}`, copied])
    expect(await found(ana, query)).toEqual([{ ...hit, kind: 'telefone' }]);
  // Rui gave the number in its copied form and ana gives bare digits, so the check for a number in
  // use compares them without the formatting.
  await expect(ana.api.setContact({ telefone: phone })).rejects.toMatchObject({ message: 'telefone_em_uso' });

  await rui.api.setSearchPrefs({ por_email: true, so_canal_comum: true });
  const { roomId } = await channel(running, rui);
  await ask(zeca, 'POST', `/join/${encodeURIComponent(roomId)}`, {});
  // Only zeca shares a channel with rui, so the same address finds rui for him and nothing for
  // ana.
  expect([await found(ana, address), await found(zeca, address)]).toEqual([[], [{ ...hit, kind: 'email' }]]);
  await rui.api.registrarBloqueio(zeca.userId, 'spam');
  // They still share the channel, but the block outweighs it.
  expect(await found(zeca, address)).toEqual([]);

  // This stays at the end, because it uses up ana's searches and later ones could be refused. One
  // refusal among the forty is enough to reject the whole `Promise.all`.
  const many = Array.from({ length: 40 }, () => found(ana, nick));
  await expect(Promise.all(many)).rejects.toMatchObject({ status: 429 });
});

/**
 * On the first of January the birthday has come, whatever day the test runs. In 2030, 15 years ago
 * gives 2015-01-01 and an age of exactly 15.
 */
const yearsAgo = (years: number) => `${new Date().getFullYear() - years}-01-01`;

it.each([
  ['under13', 12],
  ['13-17', 15],
  ['18+', 30],
])('puts an account into the age band %s', async (band, years) => {
  const { api } = await someone();
  expect(await api.myAge()).toMatchObject({ band: 'unknown' });
  expect(await api.declareAge(yearsAgo(years))).toMatchObject({ band, age: years });
  // An age is declared once. The second date is 20 years older, so the last check would show
  // another band for the two younger rows if it had been stored.
  await expect(api.declareAge(yearsAgo(years + 20))).rejects.toMatchObject({ status: 409 });
  expect(await api.myAge()).toMatchObject({ band });
});

it('asks for the second factor once it is on, each code once and for one action', async () => {
  const ana = await someone();
  const factor = new SegundoFatorApi(running.api, () => ana.accessToken);
  const nick = ana.userId.replace(/^@|:.*/g, '');
  // Deletion needs the second factor even from an account that hasn't set one up.
  await expect(ana.api.pedirExclusao('conta', 'cansei')).rejects.toMatchObject({ status: 403, code: '2FA_NECESSARIO' });

  const { secret, otpauthUrl } = await factor.iniciar();
  expect(otpauthUrl).toContain(secret);
  // Seven characters with a letter can't be right by chance, as six random digits could.
  await expect(factor.ativar('000000x')).rejects.toMatchObject({ message: 'Código incorreto ou já usado.' });
  // Having a secret doesn't turn the factor on; only a correct code does.
  expect(await factor.exigido(nick)).toBe(false);
  // The code of the previous step is accepted too. Using it here leaves the current one for the
  // second activation, as each code works once.
  const lost = await factor.ativar(totp(secret, stepAt(Date.now()) - 1));
  const code = totp(secret);
  // Activating again stands for a client that missed the first answer. It gets new recovery codes,
  // and those of the first activation stop working, as the next line checks.
  const { recoveryCodes } = await factor.ativar(code);
  await expect(factor.confirmar(lost.recoveryCodes[0]!, 'entrar')).rejects.toMatchObject({ status: 400 });
  expect(await factor.exigido(nick)).toBe(true);
  await expect(factor.iniciar()).rejects.toMatchObject({ status: 409 });

  await expect(factor.confirmar(code, 'entrar')).rejects.toMatchObject({ status: 400 });
  // The current code was spent on the activation, so this takes the next step's, which is accepted
  // early and saves the test a wait.
  const signingIn = await factor.confirmar(totp(secret, stepAt(Date.now()) + 1), 'entrar');
  const { token } = await factor.confirmar(recoveryCodes[0]!, 'excluir-conta');
  // This is the first wrong try towards the limit of five. The four 400s further down complete it,
  // and then come the 429s. Codes refused before the last success no longer count.
  await expect(factor.confirmar(recoveryCodes[0]!, 'excluir-conta')).rejects.toMatchObject({ status: 400 });
  expect(await factor.estado()).toEqual({ enabled: true, recoveryLeft: recoveryCodes.length - 1 });

  const header = { [SEGUNDO_FATOR_HEADER]: token };
  // This token is genuine but was issued for signing in, so it must not serve for a deletion.
  const wrong = { [SEGUNDO_FATOR_HEADER]: signingIn.token };
  await expect(ana.api.pedirExclusao('conta', '', wrong)).rejects.toMatchObject({ code: '2FA_NECESSARIO' });
  expect(await ana.api.pedirExclusao('conta', 'cansei', header)).toMatchObject({ pedido: { ativo: true } });
  // With a request already open nothing new is started, so no token is asked for.
  expect(await ana.api.pedirExclusao('conta', '')).toMatchObject({ ja_existia: true });
  await ana.api.desistirExclusao();
  // The token was spent on the first deletion request, and withdrawing that doesn't make it valid
  // again.
  await expect(ana.api.pedirExclusao('conta', '', header)).rejects.toMatchObject({ code: '2FA_NECESSARIO' });

  // The used recovery code was the first of five wrong ones.
  for (const status of [400, 400, 400, 400, 429, 429])
    await expect(factor.desativar('00000x')).rejects.toMatchObject({ status });
  // A right recovery code still works after the 429s. The second round sends the same spent code,
  // which must succeed because the factor is already off.
  for (const _ of ['the answer is lost', 'a retry']) await factor.desativar(recoveryCodes[1]!);
  expect(await factor.exigido(nick)).toBe(false);
});

it('confirms a contact with the code that was sent, in five tries, for one account only', async () => {
  const [ana, rui] = await Promise.all([someone('ana'), someone('rui')]);
  const email = `${ana.userId.replace(/\W/g, '')}@exemplo.com`;
  // Reads the six digits that end the latest message, so it has to be called before anything else
  // is sent.
  const lastCode = () => running.sent.at(-1)?.match(/\d{6}$/)?.[0] ?? '';
  expect(await ana.api.setContact({ email })).toEqual({ email_pendente: email });
  // Picks another code in the rare case that the one sent is 000000.
  const wrong = lastCode() === '000000' ? '111111' : '000000';
  await expect(ana.api.confirmContact('email', wrong)).rejects.toMatchObject({
    message: 'codigo_errado',
    tries_left: 4,
  });
  await expect(ana.api.resendContact('email')).rejects.toMatchObject({ status: 429, retry_after: expect.any(Number) });
  await ana.api.confirmContact('email', lastCode());
  expect(await ana.api.contact()).toEqual({ email, email_verificado: true });
  await expect(rui.api.setContact({ email })).rejects.toMatchObject({ status: 409, message: 'email_em_uso' });
  // Giving the confirmed address again, in capitals, stores it in small letters and starts a new
  // confirmation with its own tries.
  expect(await ana.api.setContact({ email: email.toUpperCase() })).toMatchObject({ email_pendente: email });
  // All five tries are there again although one was used up before. The sixth finds the code
  // expired.
  for (const message of [...Array(5).fill('codigo_errado'), 'codigo_expirado'])
    await expect(ana.api.confirmContact('email', 'errado')).rejects.toMatchObject({ message });
  expect(await ana.api.setContact({ email: '' })).toEqual({});
});

it('creates a channel with an operator and no founder, and registers it', async () => {
  const [ana, rui] = await Promise.all([someone('ana'), someone('rui')]);
  const { roomId, name } = await channel(running, ana, { topic: 'Café' });
  // The alias is looked up by rui, who is not in the channel, so it has to be public.
  expect(
    await ask(rui, 'GET', `/directory/room/${encodeURIComponent(`#${name}${ana.userId.replace(/^[^:]*/, '')}`)}`),
  ).toMatchObject({ room_id: roomId });
  // Changing the power levels takes 150 and ana has 50, so an operator of an unregistered channel
  // can't promote anybody, herself included.
  expect(await state(ana, roomId, 'm.room.power_levels')).toMatchObject({
    users: { [ana.userId]: 50 },
    events: { 'm.room.power_levels': 150 },
  });
  expect(await state(ana, roomId, 'net.brevantis.channel')).toMatchObject({ registered: false, min_age: 13 });
  await expect(channel(running, rui, { alias: name })).rejects.toMatchObject({ status: 409 });
  // Rui has no power in the channel, so he can't register it.
  await expect(rui.api.registerChannel(roomId)).rejects.toMatchObject({ status: 403 });

  await ana.api.registerChannel(roomId);
  // Registering lifts ana from 50 to 150, which is just enough to change the power levels.
  expect(await state(ana, roomId, 'm.room.power_levels')).toMatchObject({ users: { [ana.userId]: 150 } });
  expect(await state(ana, roomId, 'net.brevantis.channel')).toMatchObject({ registered: true, owner: ana.userId });
  expect((await ana.api.channels(name)).map(({ room_id }) => room_id)).toEqual([roomId]);
  // The homeserver's own directory must list the channel too, and not only the product's search.
  const { chunk } = await ask(rui, 'POST', '/publicRooms', { filter: { generic_search_term: name } });
  expect(chunk).toMatchObject([{ room_id: roomId, num_joined_members: 1 }]);
});

it('shows the rules of a channel to who is not in it, and remembers who accepted them', async () => {
  const [ana, rui] = await Promise.all([someone('ana'), someone('rui')]);
  const { roomId } = await channel(running, ana);
  const rules = { items: ['Respeito'], version: 2, show_on_join: true };
  // The rules are written on the homeserver, past the product API, which has to pick them up from
  // there.
  await ask(ana, 'PUT', `/rooms/${encodeURIComponent(roomId)}/state/net.brevantis.channel/`, { rules });
  expect(await rui.api.rulesPreview(roomId)).toEqual(rules);
  // 0 means that no version was accepted. Storing the version and not a yes or no lets a later
  // change of the rules be told apart.
  expect(await rui.api.rulesAccepted(roomId)).toBe(0);
  await rui.api.acceptRules(roomId, 2);
  expect(await rui.api.rulesAccepted(roomId)).toBe(2);
});

it('greets in the channel with what its staff wrote, and follows what they change there', async () => {
  const ana = await someone('ana');
  const { roomId } = await channel(running, ana, { topic: 'antes' });
  const room = `/rooms/${encodeURIComponent(roomId)}`;
  const rules = { welcome: 'Oi, {nick}!', welcome_mode: 'fixed' };
  await ask(ana, 'PUT', `${room}/state/net.brevantis.channel/`, { rules, min_age: 16 });
  // The channel was created with the topic `antes`, so finding it by `depois` below proves that
  // the change arrived.
  await ask(ana, 'PUT', `${room}/state/m.room.topic/`, { topic: 'depois' });
  await ana.api.greetMe(roomId);
  // Reading backwards with a limit of one gives the latest message, which must be the greeting.
  const { chunk } = await ask(ana, 'GET', `${room}/messages?dir=b&limit=1`);
  expect(chunk).toMatchObject([{ content: { body: `Oi, ${ana.userId.replace(/^@|:.*/g, '')}!` } }]);
  expect(await ana.api.channelDiscovery([roomId])).toMatchObject({ [roomId]: { minAge: 16 } });
  // `toMatchObject` also compares the length of an array, so another channel with this word in its
  // topic would break the test.
  expect(await ana.api.channels('depois')).toMatchObject([{ room_id: roomId, min_age: 16 }]);
});

it('lets people into a closed channel by its link, as often as it says', async () => {
  const [ana, rui, bia] = await Promise.all([someone('ana'), someone('rui'), someone('bia')]);
  const { roomId, name } = await channel(running, ana, { entry_mode: 'invite', listed: false });
  await expect(rui.api.createInviteLink(roomId)).rejects.toMatchObject({ status: 403 });
  const { code } = await ana.api.createInviteLink(roomId, { max_uses: 1 });
  // Without a token, as for somebody who opens the link before having an account.
  const anonymous = productApi(running, { accessToken: '' });
  expect(await anonymous.invitePreview(code)).toMatchObject({
    state: 'valid',
    alias: name,
    members: 1,
    invite_only: true,
  });

  expect(await rui.api.acceptInvite(code)).toEqual({ room: roomId, already_member: false });
  // Here the homeserver itself has to let rui in, although the channel takes people by invitation
  // only.
  expect(await ask(rui, 'POST', `/join/${encodeURIComponent(roomId)}`, {})).toEqual({ room_id: roomId });
  // Rui's acceptance was the single use, so bia comes too late.
  await expect(bia.api.acceptInvite(code)).rejects.toMatchObject({ status: 410 });
  expect(await anonymous.invitePreview(code)).toMatchObject({ state: 'used_up' });
  // An unknown code is a normal answer of the preview and not an error.
  expect(await anonymous.invitePreview('naoexiste')).toEqual({ state: 'not_found' });
});

it('brings a reminder into the inbox when its time has come, but none of an event that was cancelled or left', async () => {
  const [ana, bia] = await Promise.all([someone(), someone()]);
  const { api } = ana;
  const { roomId } = await channel(running, ana, { registered: true });
  const event = { title: 'Festa', starts: Date.now() + 60_000 };
  // The last part of the path is the transaction id. It differs in each request, since the
  // homeserver takes a repeated one for a retry.
  const { event_id } = await ask(ana, 'PUT', `/rooms/${roomId}/send/${CHANNEL_EVENT_TYPE}/1`, event);
  await api.createReminder({ at: Date.now() + 2000, text: 'festa', room_id: roomId, event_id: `${event_id}` });
  // The event is cancelled after the reminder was made, so this must be noticed when the reminder
  // falls due.
  await ask(ana, 'PUT', `/rooms/${roomId}/redact/${event_id}/2`, {});
  const other = await ask(ana, 'PUT', `/rooms/${roomId}/send/${CHANNEL_EVENT_TYPE}/3`, event);
  await ask(bia, 'POST', `/join/${roomId}`, {});
  await bia.api.createReminder({
    at: Date.now() + 2000,
    text: 'festa',
    room_id: roomId,
    event_id: `${other.event_id}`,
  });
  // This event still stands; what holds the reminder back is that bia has left the channel.
  await ask(bia, 'POST', `/rooms/${roomId}/leave`, {});
  await expect(api.createReminder({ at: 1, text: 'tarde', room_id: '!a' })).rejects.toThrow('Esse horário já passou.');
  await api.createReminder({ at: Date.now() + 60_000, text: 'depois', room_id: '!a' });
  await api.createReminder({ at: Date.now() + 2000, text: 'agora', room_id: '!a', event_id: '$e' });
  expect(await api.inbox()).toEqual([]);
  // Three reminders fall due in this step: one for a cancelled event, one of a person who left,
  // and `agora`, the only one to arrive.
  await running.clock.advance(2000);
  expect(await api.inbox()).toMatchObject([{ title: 'agora', room_id: '!a', event_id: '$e' }]);
  // The reminder for the cancelled event is gone from the list as well, and doesn't wait for
  // another try.
  expect(await api.reminders()).toMatchObject([{ text: 'depois' }]);
  expect([await bia.api.inbox(), await bia.api.reminders()]).toEqual([[], []]);
});

it('takes a report once while it is open, and only modes that people may set', async () => {
  const { api, userId } = await someone();
  const report = { kind: 'user', reason: 'spam', user_id: userId } as const;
  // The elements are awaited in order, so the second report is sent only after the first is
  // stored.
  expect([await api.report(report), await api.report(report)]).toEqual([{ duplicate: false }, { duplicate: true }]);
  expect(await api.myReports()).toMatchObject([{ kind: 'user', target: userId, status: 'aberta' }]);
  // The status is set directly in the store. The report just made is the last one there, and once
  // it is closed the same report counts as new.
  reportsOf(running.product).at(-1)!.status = 'resolvida';
  expect(await api.report(report)).toEqual({ duplicate: false });
  // The changes apply from left to right: i and x are added, then x is taken away. The r is in the
  // result without having been asked for.
  expect(await api.setMyModes('+ix-x')).toEqual({ modes: 'ri' });
  // Operator rights can't be taken by setting a mode on oneself.
  await expect(api.setMyModes('+o')).rejects.toMatchObject({ status: 403 });
  await expect(api.networkBan(userId, 'x')).rejects.toMatchObject({ status: 403 });
});
