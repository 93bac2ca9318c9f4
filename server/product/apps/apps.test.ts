/*
 * Plays the channel apps end to end, from a person's request to the messages that the app's
 * account posts. `withApp` sets up a channel with one app active and hands back helpers; a test
 * then acts through the product API or as a Matrix user and reads the outcome from the room. All
 * tests share one set of servers and its clock, which they move by hand, so rounds, polls and
 * retries run when a test advances it. Spies on `net.product` act on that shared object too, and
 * each test that sets one has to restore it.
 */
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import type { ZembarooConfig } from '../../../src/api/apps';
import { path } from '../../../src/api/operation';
import { type Json, list, record, text } from '../../../src/base/json';
import { pause } from '../../../src/base/promises';
import { blankAgent } from '../../../src/channels/agentForm';
import { parseCard } from '../../../src/community/botCards';
import { parseGameCard, validateCard } from '../../../src/community/gameCards';
import { ZEMBAROO_THEMES } from '../../../src/community/zembaroo';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { MODES_EVENT } from '../../../src/text/modesState';
import { localpart } from '../../../src/text/nick';
import { ask, channel, person, productApi, servers, type TestServers } from '../../testing';
import { MatrixRefusal } from '../matrix';
import { DEFAULT_CONFIG } from './quiz/config';
import { isListening } from './quiz/game';
import { isRight, questionsOf } from './quiz/questions';

let net: TestServers;
beforeAll(async () => {
  net = await servers();
});
afterAll(() => net.stop());

const someone = async (name: string) => {
  const who = await person(net, name);
  return { ...who, nick: localpart(who.userId), api: productApi(net, who) };
};
type Someone = Awaited<ReturnType<typeof someone>>;

/** A channel of ana's with that app switched on, in which rui and bia are members. */
async function withApp(app: string, config: Partial<ZembarooConfig> = {}) {
  const [ana, rui, bia] = await Promise.all([someone('ana'), someone('rui'), someone('bia')]);
  const { roomId } = await channel(net, ana, { registered: true });
  const inRoom = (who: Someone, method: string, step: string, body?: object) =>
    ask(who, method, path`/rooms/${roomId}` + step, body);
  const state = (type: string, key = '') => inRoom(ana, 'GET', path`/state/${type}/${key}`);
  // State is written whole, so the present content is read first and the fields are laid over it.
  // `errcode` and `error` are dropped because the reply for an event that isn't set yet would
  // otherwise be saved as content. The merge is shallow: a nested map such as `users` has to be
  // passed complete.
  const patch = async (type: string, fields: Json) => {
    const { errcode, error, ...before } = await state(type);
    await inRoom(ana, 'PUT', `/state/${type}/`, { ...before, ...fields });
  };
  const bot = net.product.userId(app);
  /** The contents of the bot's messages, the newest first. */
  const said = async () =>
    list((await inRoom(ana, 'GET', '/messages?dir=b&limit=100')).chunk)
      .map(record)
      .filter(({ sender, type }) => sender === bot && type === 'm.room.message')
      .map(({ content, event_id }): Json => ({ ...record(content), event_id }));
  // An edit is a message of its own, so after one this is the edit, with the new card under
  // `m.new_content`.
  const last = async () => (await said())[0]!;
  const send = (who: Someone, content: string | Json) =>
    inRoom(
      who,
      'PUT',
      `/send/m.room.message/${crypto.randomUUID()}`,
      typeof content === 'string' ? { msgtype: 'm.text', body: content } : content,
    );

  for (const who of [rui, bia]) await inRoom(who, 'POST', '/join', {});
  // The app must be listed in the channel before it is activated: `botFor` refuses with 409 while
  // `apps` lacks its id.
  await patch(CHANNEL_EVENT, { apps: [app] });
  await ana.api.appActivated(app, roomId);
  if (app === 'zembaroo') await ana.api.zembaroo(roomId, 'setConfig', { ...DEFAULT_CONFIG, pausa: 0, ...config });
  // Advancing by 0 runs what is already due, so the first question can be read with `last` once
  // this resolves.
  const start = async () => {
    await ana.api.zembaroo(roomId, 'start');
    await net.clock.advance(0);
  };
  return { ana, rui, bia, roomId, bot, inRoom, state, patch, said, last, send, start };
}

const ALL = ZEMBAROO_THEMES.flatMap(({ id }) => questionsOf(id));
/**
 * Finds the question by its text inside the message, which works because no two questions share a
 * text. The first spelling is the one shown as a choice.
 */
const rightAnswer = ({ body }: Json) => ALL.find((question) => text(body).includes(question.text))!.right[0]!;

function roundOf(message: Json) {
  const { round = '', choices = [], ends = 0 } = parseGameCard(message)!;
  const isTheOne = ({ label }: { label: string }) => label === rightAnswer(message);
  return { round, ends, right: choices.find(isTheOne)!.id, wrong: choices.find((one) => !isTheOne(one))!.id };
}

it('has questions for the longest game of each theme, all different, each fit for a card', () => {
  // Asks by label, where `ALL` asks by id, so both have to name a theme.
  expect(ZEMBAROO_THEMES.map(({ label }) => questionsOf(label).length)).toEqual([20, 20, 20, 20, 20]);
  expect(new Set(ALL.map((question) => question.text)).size).toBe(100);
  for (const question of ALL) {
    const labels = [...new Set([question.right[0], ...question.wrong])];
    const choices = labels.map((label, id) => ({ id: `${id}`, label }));
    // Five distinct labels mean that no wrong choice repeats another or the right answer.
    expect([labels.length, validateCard({ title: question.text, choices }, 0)]).toEqual([5, '']);
    expect(question.right.filter((answer) => !isRight(question, answer, 0))).toEqual([]);
  }
  // A subject counts as a theme across the whole bank, whatever its case, accents and outer
  // spaces: 5 questions under `geral` and 6 under `brasil` make 11.
  expect(questionsOf(' HISTORIA ')).toHaveLength(11);
});

// Each row has the right answer, what was written, the slips forgiven and whether it counts.
// "clorfia" lacks two letters of "clorofila", so it fails with 1 slip and passes with 2; the
// swapped letters of "juptier" cost just one. Forgiveness has limits: "outro" is one letter from
// "Ouro" and "nitrogenio" two from "Hidrogênio", yet neither counts with 2, nor does another digit
// or a line that names two answers.
it.each<[string, string, number, boolean]>([
  ['Júpiter', ' o JUPITER! ', 0, true],
  ['Júpiter', 'jupter', 0, false],
  ['Júpiter', 'jupter', 1, true],
  ['Júpiter', 'juptier', 1, true],
  ['Clorofila', 'clorfia', 1, false],
  ['Clorofila', 'clorfia', 2, true],
  ['Hidrogênio', 'nitrogenio', 2, false],
  ['Japão', 'no Japão', 0, true],
  ['1989', 'em 1989', 0, true],
  ['Ouro', 'outro', 2, false],
  ['Sputnik 1', 'sputnik 2', 2, false],
  ['Júpiter', 'saturno ou jupiter', 2, false],
])('for %s, "%s" with %i slips forgiven counts: %s', (right, written, typos, counts) => {
  expect(isRight({ text: '', right: [right], wrong: [] }, written, typos)).toBe(counts);
});

it('plays rounds on cards, keeps the answer until their end, and adds the games up', async () => {
  const { ana, rui, bia, roomId, said, last, start } = await withApp('zembaroo', {
    perguntas: 2,
    segundos: 400,
    pausa: 0,
    nivel: 'extremo',
  });
  const answer = (who: Someone, round: string, value: string) => who.api.answerRound('zembaroo', roomId, round, value);
  await start();
  await expect(start()).rejects.toThrow('Já tem um jogo');
  const { round, right, wrong, ends } = roundOf(await last());
  // A precision of -2 accepts a difference below 50, so the round may last 150 to 250 seconds:
  // about half of the 400 in `segundos`, at the level `extremo`.
  expect((ends - net.clock.now()) / 1000).toBeCloseTo(200, -2);

  await expect(answer(rui, round, 'z')).rejects.toThrow('opção desconhecida');
  // Both answers are sent at once and exactly one may be taken. Which one wins is open, hence the
  // sorting.
  const twice = await Promise.allSettled([answer(rui, round, wrong), answer(rui, round, wrong)]);
  expect(twice.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  await expect(answer(rui, round, right)).rejects.toThrow('você já respondeu');
  // Leaves 100 seconds of the round, so that ana answers about halfway through.
  await net.clock.advance(ends - net.clock.now() - 100_000);
  await answer(ana, round, right);
  // While the round is open, its state gives the number of answers and one's own, but not which
  // choice is right.
  const open = { mine: { value: right }, answered: 2, closed: false, ends_at: ends };
  expect(await ana.api.round('zembaroo', roomId, round)).toEqual(open);
  expect((await ana.api.zembaroo(roomId, 'ranking')).ranking).toEqual([]);

  await net.clock.advance(101_000);
  await expect(answer(bia, round, right)).rejects.toThrow('a rodada já acabou');
  const { mine, ...result } = await ana.api.round('zembaroo', roomId, round);
  expect(result).toMatchObject({ answer: right, results: [{ correct: false }, { correct: true }] });
  expect(mine?.points).toBeCloseTo(225, -2);

  // Nobody answers the second question, so ana's total in the podium must equal her points from
  // the first. Rui, who scored nothing, isn't in it.
  await net.clock.advance(201_000);
  const [end, second, first] = (await said()).map(parseGameCard);
  expect(second?.title).not.toBe(first?.title);
  expect(end).toMatchObject({ body: `1º ${ana.nick} · ${mine?.points} pontos`, data: { kind: 'podium' } });

  await start();
  const again = roundOf(await last());
  for (const who of [ana, rui]) await answer(who, again.round, again.right);
  // Stopping in the middle of a round closes it, but the answers already given still score.
  await ana.api.zembaroo(roomId, 'stop');
  await expect(answer(bia, again.round, again.right)).rejects.toThrow('a rodada já acabou');
  const { ranking, me } = await rui.api.zembaroo(roomId, 'ranking');
  expect([ranking?.map(({ name }) => name), me?.rank]).toEqual([[ana.nick, rui.nick], 2]);
  // The first game gave ana less than 275 points, so a total above 500 shows that the stopped game
  // was added to it.
  expect(ranking?.[0]?.points).toBeGreaterThan(500);
  await ana.api.zembaroo(roomId, 'resetRanking');
  expect(await rui.api.zembaroo(roomId, 'ranking')).toEqual({ ranking: [], me: null });
});

it('lets the first three right lines score, each person once, and no edit', async () => {
  const { ana, rui, bia, roomId, inRoom, last, send, start } = await withApp('zembaroo', {
    modo: 'texto',
    segundos: 300,
    perguntas: 1,
  });
  const [leo, zeca] = await Promise.all([someone('leo'), someone('zeca')]);
  for (const who of [leo, zeca]) await inRoom(who, 'POST', '/join', {});
  await start();
  const right = rightAnswer(await last());
  // An edit that holds the right answer arrives before all the others, and must not put zeca among
  // the winners.
  await send(zeca, { msgtype: 'm.text', body: `* ${right}`, 'm.new_content': { msgtype: 'm.text', body: right } });
  await send(rui, 'não faço ideia');
  // Rui's second line must not use up a place, so bia and ana take the other two and leo comes too
  // late. The colour code and the capitals have to be ignored in the comparison.
  for (const who of [rui, rui, bia, ana, leo]) await send(who, `\u000304${right.toUpperCase()}`);
  // The round could last up to 300 seconds; that the game is over after 2 shows that the third
  // right line ends it.
  await net.clock.advance(2000);
  expect(parseGameCard(await last())?.title).toBe('Fim de jogo');
  const { ranking = [] } = await ana.api.zembaroo(roomId, 'ranking');
  expect(ranking.map(({ name }) => name).sort()).toEqual([ana.nick, bia.nick, rui.nick]);
});

it('plays in plain text too, where the first letter that somebody writes counts', async () => {
  const { rui, bia, said, last, send, start } = await withApp('zembaroo', { so_texto: true, perguntas: 1 });
  await start();
  const question = await last();
  // A choice's line has its letter and two more characters before the label, so `slice(3)` leaves
  // the label and `[0]` takes the letter.
  const letter = text(question.body)
    .split('\n')
    .find((line) => line.slice(3) === rightAnswer(question))![0]!;
  await send(rui, letter.toLowerCase());
  // Bia writes a wrong letter first, so her right one no longer counts and the podium below holds
  // rui alone.
  for (const line of [letter === 'A' ? 'B' : 'A', letter]) await send(bia, line);
  await net.clock.advance(21_000);
  const game = (await said()).slice(0, 4);
  expect(game.filter((message) => parseGameCard(message) || !message['m.mentions'])).toEqual([]);
  expect(game[0]?.body).toMatch(new RegExp(`^Fim de jogo\n1º ${rui.nick} · \\d+ pontos$`));
});

it('checks who asks, and what is saved', async () => {
  const { ana, rui, roomId, patch } = await withApp('zembaroo');
  const stranger = await someone('zeca');
  const statuses = async ({ api }: Someone) => {
    const all = [];
    // The order matters. `setConfig` comes before `start`, so ana's pass opens the game to
    // everybody and rui's second pass may start and stop it. `stop` follows `start` because a
    // running game refuses another start.
    for (const op of ['config', 'ranking', 'setConfig', 'resetRanking', 'start', 'stop'] as const) {
      const sent = op === 'setConfig' ? { ...DEFAULT_CONFIG, quem_inicia: 'todos' } : undefined;
      all.push(await api.zembaroo(roomId, op, sent).then(() => 200, statusOf));
    }
    return [...all, await api.appActivated('zembaroo', roomId).then(() => 200, statusOf)];
  };
  const statusOf = (error: { status: number }) => error.status;
  expect(await statuses(rui)).toEqual([200, 200, 403, 403, 403, 403, 403]);
  expect(await statuses(ana)).toEqual([200, 200, 200, 200, 200, 200, 200]);
  expect(await statuses(rui)).toEqual([200, 200, 403, 403, 200, 200, 403]);
  expect(await statuses(stranger)).toEqual([403, 403, 403, 403, 403, 403, 403]);

  // Each object has a single key, so the template gives the start of the message, such as "tema:
  // ". `constructor` is a name that plain objects inherit, which a careless lookup of levels would
  // accept.
  for (const wrong of [{ tema: ' ' }, { perguntas: 0 }, { segundos: 1.5 }, { nivel: 'constructor' }, { so_texto: 1 }])
    await expect(ana.api.zembaroo(roomId, 'setConfig', { ...DEFAULT_CONFIG, ...wrong })).rejects.toThrow(
      `${Object.keys(wrong)}: `,
    );
  const origami = { ...DEFAULT_CONFIG, tema: 'origami', theme: 'origami' };
  for (const op of ['setConfig', 'start'] as const)
    await expect(ana.api.zembaroo(roomId, op, origami)).rejects.toThrow('perguntas sobre “origami”');

  await patch('m.room.encryption', { algorithm: 'm.megolm.v1.aes-sha2' });
  await expect(ana.api.appActivated('zembaroo', roomId)).rejects.toThrow('canais criptografados');
  // The channel is still encrypted, but `block` looks at the list of apps first; either reason
  // gives 409.
  await patch(CHANNEL_EVENT, { apps: [] });
  expect(await statuses(ana)).toEqual([409, 409, 409, 409, 409, 409, 409]);
});

it.each(['switched off', 'put out', 'silenced'])('ends the game and its timers when it is %s', async (how) => {
  const { ana, roomId, bot, inRoom, state, patch, said, start } = await withApp('zembaroo');
  await start();
  if (how === 'switched off') await patch(CHANNEL_EVENT, { apps: [] });
  if (how === 'put out') await inRoom(ana, 'POST', '/kick', { user_id: bot });
  // `say` takes a voice for the account, level 10, which is not enough where writing needs 50. The
  // homeserver then refuses the message.
  if (how === 'silenced') await patch('m.room.power_levels', { events_default: 50 });
  // Shorter than the minute between two checks of `watchStays`, so it is the game's own timers
  // that have to notice and leave.
  await net.clock.advance(22_000);
  expect(isListening(net.product.channels.get(roomId)!)).toBe(false);
  expect((await said()).filter((message) => parseGameCard(message)?.round)).toHaveLength(1);
  // A silenced account is still wanted in the channel, so it ends its game but stays.
  expect((await state('m.room.member', bot)).membership).toBe(how === 'silenced' ? 'join' : 'leave');
});

it('goes on with its game after the homeserver has failed for a moment', async () => {
  const { last, start } = await withApp('zembaroo');
  await start();
  const quiet = vi.spyOn(console, 'error').mockReturnValue();
  // Only a 403 becomes a `Refusal` that ends the game; a 502 has to pass as a temporary failure.
  // It hits every request the product sends during the next 2 seconds.
  const failing = vi.spyOn(net.product, 'matrix').mockRejectedValue(new MatrixRefusal(502, {}));
  await net.clock.advance(2000);
  for (const spy of [failing, quiet]) spy.mockRestore();
  await net.clock.advance(20_000);
  expect(parseGameCard(await last())?.body).toMatch(/^Pergunta [2-9] de 10/);
});

it('speaks in a slow, moderated channel, and as its operator gives newcomers a voice', async () => {
  const { bot, inRoom, state, patch, last, start } = await withApp('zembaroo', { voz_automatica: true });
  const levels = async () => record((await state('m.room.power_levels')).users);
  const newcomer = async () => {
    const who = await someone('leo');
    await inRoom(who, 'POST', '/join', {});
    await net.clock.advance(2000);
    return (await levels())[who.userId];
  };
  await patch(MODES_EVENT, { slow: 600 });
  await patch('m.room.power_levels', { events_default: 10 });
  // Without a role of its own the account can't hand out voices, so the newcomer gets no level.
  expect(await newcomer()).toBeUndefined();
  await start();
  expect(parseGameCard(await last())?.round).toBeTruthy();
  await patch('m.room.power_levels', { users: { ...(await levels()), [bot]: 50 } });
  const { matrix } = net.product;
  // Fails only the first `PUT` and then removes itself, while reads go through. The newcomer's
  // voice below therefore has to come from a second attempt.
  const failing = vi.spyOn(net.product, 'matrix').mockImplementation(async (token, method, address, content) => {
    if (method !== 'PUT') return matrix(token, method, address, content);
    failing.mockRestore();
    throw new MatrixRefusal(502, {});
  });
  const quiet = vi.spyOn(console, 'error').mockReturnValue();
  expect(await newcomer()).toBe(10);
  quiet.mockRestore();
});

it('takes a voice without undoing a role that is given meanwhile', async () => {
  const { ana, bot, roomId, state, patch } = await withApp('zembaroo');
  await patch('m.room.power_levels', { events_default: 10 });
  const { matrix } = net.product;
  // Holds back each write of the power levels by 300 ms after they were read. Without the
  // channel's mutex, `start` and `createAgent` would both begin from the same levels, and the
  // later write would erase the other's entry.
  const slow = vi.spyOn(net.product, 'matrix').mockImplementation(async (token, method, address, content) => {
    if (method === 'PUT' && address.includes('m.room.power_levels')) await pause(300);
    return matrix(token, method, address, content);
  });
  onTestFinished(() => slow.mockRestore());
  const agent = { ...blankAgent(), name: 'Vigia', api_key: 'chave-secreta-de-teste-123' };
  await Promise.all([ana.api.zembaroo(roomId, 'start'), ana.api.createAgent(roomId, agent)]);
  const { users } = await state('m.room.power_levels');
  expect(users).toMatchObject({ [bot]: 10, [(await ana.api.botUsers()).at(-1)!]: 50 });
});

it('checks a click against the card that the app stored, and edits its message', async () => {
  const { ana, rui, bia, roomId, inRoom, last, send } = await withApp('sorteio');
  const { event_id, ...posted } = await last();
  const click = ({ api }: Someone, button: string, id = event_id) => api.clickCard(roomId, text(id), button);
  const shown = async () => parseCard(posted, record((await last())['m.new_content']))?.state;

  // The copy has the same content as the real card but another event id and sender, so the app
  // doesn't know it.
  const forged = await send(rui, posted);
  await expect(click(bia, 'participar', forged.event_id)).rejects.toMatchObject({ status: 404 });
  await expect(click(await someone('zeca'), 'participar')).rejects.toMatchObject({ status: 403 });
  await expect(click(rui, 'ganhar')).rejects.toThrow('botão desconhecido');
  await expect(click(ana, 'sortear')).rejects.toThrow('Ninguém está participando');
  // Clicks at the same moment must still draw different numbers, 1 and 2, in either order.
  const answers = await Promise.all([click(rui, 'participar'), click(bia, 'participar')]);
  expect(answers.map((answer) => answer.private?.match(/\d/)?.[0]).sort()).toEqual(['1', '2']);
  await expect(click(rui, 'participar')).rejects.toThrow('você já respondeu');
  await expect(click(rui, 'sortear')).rejects.toThrow('Só operadores (@) ou acima');
  expect(await shown()).toEqual({ closed: false, counts: { participar: 2 } });

  // People who have left can't win, though their entries are kept: once bia is back she is the
  // only candidate, which makes the draw below predictable.
  for (const { userId } of [rui, bia]) await inRoom(ana, 'POST', '/kick', { user_id: userId });
  await expect(click(ana, 'sortear')).rejects.toThrow('Ninguém está participando');
  await inRoom(bia, 'POST', '/join', {});
  await click(ana, 'sortear');
  const number = answers[1]!.private!.match(/\d/)![0];
  expect(await shown()).toMatchObject({ closed: true, result: `Saiu o número ${number}: ganhou ${bia.nick}!` });
  await expect(click(ana, 'participar')).rejects.toThrow('Encerrado');
});

it('closes its card and leaves once it is switched off', async () => {
  const { ana, bot, state, patch, last } = await withApp('sorteio');
  expect(await ana.api.appBotUsers()).toContain(bot);
  await patch(CHANNEL_EVENT, { apps: [] });
  // Just past `LOOK_MS`, as the account finds out by polling that it was switched off.
  await net.clock.advance(61_000);
  expect(parseCard(record((await last())['m.new_content']))?.state.closed).toBe(true);
  expect((await state('m.room.member', bot)).membership).toBe('leave');
});

it('keeps the names of the apps from everybody else', async () => {
  const body = JSON.stringify({ username: 'zembaroo', password: 'segredo de teste', auth: { type: 'm.login.dummy' } });
  expect((await fetch(`${net.url}/_matrix/client/v3/register`, { method: 'POST', body })).status).toBe(400);
});
