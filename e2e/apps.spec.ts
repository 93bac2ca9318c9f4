/*
 * Plays the apps of a channel, a quiz and a raffle, with an operator and a member in two browsers
 * at once. `withApp` prepares the people, the channel and the pages, and each test then calls
 * `enter` itself, after any settings it needs. The servers run inside the test's own process, so
 * `round` reads the live state of the quiz and `endRound` moves the servers' clock to the end of a
 * round. Answers have to be seen on the server before `endRound` is called, or they could come too
 * late to count.
 */
import { type Browser, expect, type Page } from '@playwright/test';
import { PAGE } from '../scripts/buildPage';
import { DEFAULT_CONFIG } from '../server/product/apps/quiz/config';
import { quizOf } from '../server/product/apps/quiz/state';
import { type RunningServers, startServers } from '../server/start';
import { channel, productApi } from '../server/testing';
import { path } from '../src/api/operation';
import { cardContent } from '../src/community/gameCards';
import { CHANNEL_EVENT } from '../src/session/eventTypes';
import { expectAccessible } from './accessible';
import { drawn, watchDraws } from './draws';
import { adult, button, field, matrix, nick, openAs, send, test, write } from './people';
import { COMPACT, walk } from './screens';

// So long that no round times out: each ends when the servers' clock is moved, which the browsers' clocks don't follow.
const ROUND_MS = 600_000;

let net: RunningServers;
test.beforeEach(async () => {
  // New servers for each test, so that neither a clock that was moved nor a ranking is carried
  // into the next one.
  net = await startServers({ page: PAGE });
});
test.afterEach(() => net.stop());

/** Ana's channel with that app switched on. She reads it in the modern look, and rui, a member, in the compact one. */
async function withApp(browser: Browser, app: string) {
  const { url } = net;
  const [ana, rui] = await Promise.all([adult('ana', url), adult('rui', url)]);
  const { roomId, name } = await channel({ api: url, url }, ana);
  const api = productApi({ api: url }, ana);
  await matrix(rui, 'POST', path`/join/${roomId}`);
  // The app is listed in the room's state and announced to the product API before either page
  // opens.
  await matrix(ana, 'PUT', path`/rooms/${roomId}/state/${CHANNEL_EVENT}/`, { apps: [app] });
  await api.appActivated(app, roomId);
  const [anaPage, ruiPage] = await Promise.all([openAs(browser, ana), openAs(browser, rui)]);
  const enter = (page: Page) => walk(page, ['Canais', `canal ${name}`]);
  await walk(ruiPage, COMPACT);
  const quiz = quizOf(net.product.channels.get(roomId)!);
  // A function, not a value, as the quiz replaces its round while a test runs.
  const round = () => quiz.game?.round;
  const endRound = async () => {
    await expect.poll(round).toBeTruthy();
    // Else the quiz would poll the room for each second that the clock skips.
    quiz.readAt = round()!.endsAt;
    // Moves the clock by just what is left: with a round that ends at 600 000 and a clock at 2000,
    // by 598 000.
    await net.clock.advance(quiz.readAt - net.clock.now());
  };
  return { ana, rui, anaPage, ruiPage, roomId, api, enter, round, endRound };
}

/**
 * Playwright refuses to click when several elements match, hence `first`.
 */
const close = (page: Page) => page.getByRole('dialog').getByRole('button', { name: 'Fechar' }).first().click();

test('two play a quiz on cards, see their results and the ranking, and its operator wipes it', async ({ browser }) => {
  const { ana, rui, anaPage, ruiPage, roomId, api, enter, round, endRound } = await withApp(browser, 'zembaroo');
  // Two questions make the game end with the second `endRound`. `segundos` counts seconds, so 600
  // 000 ms become 600.
  await api.zembaroo(roomId, 'setConfig', { ...DEFAULT_CONFIG, perguntas: 2, segundos: ROUND_MS / 1000, pausa: 0 });
  test.slow();
  await watchDraws(anaPage, 'l');
  await Promise.all([anaPage, ruiPage].map(enter));

  await write(ruiPage, '/zembaroo');
  const unknown = 'comando /zembaroo não existe · digite // para mandar uma barra';
  await expect(ruiPage.getByRole('alert')).toHaveText(unknown);
  await button(ruiPage, 'Abrir Zembaroo').click();
  await button(ruiPage, 'Iniciar').click();
  await expect(ruiPage.getByRole('dialog').getByRole('alert')).toHaveText(/^Neste canal só quem cuida dele/);
  await close(ruiPage);
  await write(anaPage, '/zembaroo');
  await expect(anaPage.getByRole('radio', { name: '2 perguntas' })).toBeChecked();
  await anaPage.getByRole('textbox', { name: 'Outro tema' }).pressSequentially('brasileirão');
  await button(anaPage, 'Iniciar').click();
  // A theme without questions starts no game, so the panel stays open for another choice.
  await expect(anaPage.getByRole('alert')).toContainText('Não tenho perguntas sobre “brasileirão”');
  await anaPage.getByRole('radio', { name: 'Ciência' }).click();
  await button(anaPage, 'Iniciar').click();
  await expect(anaPage.getByText('Jogo iniciado: acompanhe no canal.')).toBeVisible();
  await close(anaPage);

  await expect.poll(round).toBeTruthy();
  // Kept from the first round, since `round()` gives a different one once the clock has been
  // moved.
  const { id, question, choices, endsAt } = round()!;
  const card = (page: Page) => page.getByRole('group', { name: `Zembaroo: ${question.text}` });
  const choice = (page: Page, label?: string) =>
    card(page)
      .getByRole('radio')
      .filter({ has: page.getByText(label!, { exact: true }) });
  // A member's message that copies the quiz card, with the id of the real round. It has to show as
  // plain text: drawn as a card, it would add its own choices to the radio buttons counted below.
  await send(rui, roomId, cardContent('zembaroo', 'Zembaroo', { title: 'Falsa?', choices, round: id, ends: endsAt }));
  await expect(anaPage.getByText('[Zembaroo] Falsa?')).toBeVisible();
  await expect(anaPage.getByRole('radio')).toHaveCount(5);

  const timer = card(anaPage).getByRole('timer');
  await drawn(anaPage);
  // Reads the text now and waits until it differs, which shows that the countdown runs.
  await expect(timer).not.toHaveText((await timer.textContent())!);
  await choice(anaPage, question.right[0]).click();
  await expect(card(anaPage)).toContainText('Resposta enviada.');
  expect((await drawn(anaPage)).size).toBe(1);
  await expectAccessible(anaPage);

  await choice(ruiPage, question.wrong[0]).click();
  // Both answers must have reached the server before Rui's page reloads, or the reload could cut
  // his off.
  await expect.poll(() => round()?.answers.size).toBe(2);
  await ruiPage.reload();
  await enter(ruiPage);
  // After the reload the page lets him press another choice. The server refuses it, and his first
  // answer is the one ticked.
  await choice(ruiPage, question.right[0]).click();
  await expect(card(ruiPage).getByRole('alert')).toHaveText('você já respondeu');
  await expect(choice(ruiPage, question.wrong[0])).toBeChecked();

  // The server's clock is behind at first for Rui. Ana's first answer says nothing of the right choice, the next is lost.
  await ruiPage.route('**/rounds/*', (route) => route.fulfill({ json: { closed: false } }), { times: 1 });
  // Gets one entry for each request whose address contains `rounds`, also for those that the
  // routes below answer or abort.
  const asked: string[] = [];
  anaPage.on('request', (request) => asked.push(...(/rounds/.exec(request.url()) ?? [])));
  await anaPage.route('**/rounds/*', (route) => route.fulfill({ json: { results: [] } }), { times: 1 });
  await endRound();
  await expect(card(ruiPage)).toContainText('Não foi dessa vez: 0 pontos · 1 acertou');
  // An empty list of results reads as no answer given, though Ana did answer. The real results
  // replace this after a later reload.
  await expect(card(anaPage)).toContainText('Você não respondeu · 0 acertaram');
  await anaPage.route('**/rounds/*', (route) => route.abort(), { times: 1 });
  await anaPage.reload();
  await enter(anaPage);
  await expect(card(anaPage).getByRole('alert')).toHaveText('Não deu para ver o resultado agora.');
  // The made-up answer and the aborted request are the two. A third would mean that the page had
  // asked again by itself after the failure.
  expect(asked).toHaveLength(2);
  await anaPage.reload();
  await enter(anaPage);
  await expect(card(anaPage)).toContainText(/Você acertou: \+\d+ pontos · 1 acertou/);
  await expect(choice(ruiPage, question.wrong[0])).toHaveAccessibleName(/a sua, errada$/);

  // Nobody answers the second question, so the ranking rests on the first, where only Ana was
  // right.
  await endRound();
  await button(ruiPage, 'Abrir o ranking do Zembaroo').click();
  await expect(ruiPage.getByRole('listitem', { name: `1º lugar, ${nick(ana)},` })).toBeVisible();
  await expect(button(ruiPage, 'Zerar ranking')).toBeHidden();
  await write(anaPage, '/ranking');
  await button(anaPage, 'Zerar ranking').click();
  // The first press only asks. Her entry has to be there still, and goes with the second press.
  await expect(anaPage.getByText(`${nick(ana)} (você)`)).toBeVisible();
  await button(anaPage, 'Zerar para todos?').click();
  await expect(anaPage.getByText('Ninguém pontuou ainda.')).toBeVisible();
});

test('a member starts a quiz of written answers from its card, and the operator stops it', async ({ browser }) => {
  const { ana, rui, anaPage, ruiPage, roomId, api, enter, round, endRound } = await withApp(browser, 'zembaroo');
  const config = { ...DEFAULT_CONFIG, modo: 'texto', quem_inicia: 'todos', segundos: ROUND_MS / 1000, pausa: 0 };
  await api.zembaroo(roomId, 'setConfig', config);
  await Promise.all([anaPage, ruiPage].map(enter));
  await button(ruiPage, 'Abrir Zembaroo').click();
  // He may start the quiz, but the choice of theme stays closed to him.
  await expect(ruiPage.getByRole('radio', { name: 'Ciência' })).toBeDisabled();
  await close(ruiPage);
  await write(ruiPage, '/zembaroo');
  await button(ruiPage, 'Iniciar').click();
  await close(ruiPage);

  await expect(anaPage.getByText(/^Pergunta 1 de 10/)).toBeVisible();
  const { question } = round()!;
  // Written answers are ordinary messages in the channel, and count in lower case too.
  for (const page of [ruiPage, anaPage]) await write(page, question.right[0]!.toLowerCase());
  await expect.poll(() => round()?.answers.size).toBe(2);
  await endRound();
  await expect(ruiPage.getByText(`Resposta: ${question.right[0]}. Pontos: `)).toBeVisible();

  await write(anaPage, '/zembaroo');
  await button(anaPage, 'Parar').click();
  const podium = ruiPage.getByRole('group', { name: 'Zembaroo: Jogo encerrado' });
  // Both answered rightly, so both have to be named.
  for (const player of [ana, rui]) await expect(podium).toContainText(nick(player));
});

test('a bot card answers its presser alone, and keeps a button for operators', async ({ browser }) => {
  const { ana, rui, anaPage, ruiPage, enter } = await withApp(browser, 'sorteio');
  await Promise.all([anaPage, ruiPage].map(enter));
  await expect(button(ruiPage, 'Sortear')).toBeDisabled();
  await button(ruiPage, 'Participar').click();
  const reply = (page: Page) => page.getByText('O seu número é o 1.');
  await expect(reply(ruiPage)).toBeVisible();
  // The count on the button reaches everybody, the reply only the one who pressed.
  await expect(button(anaPage, 'Participar, 1')).toBeVisible();
  await expect(reply(anaPage)).toBeHidden();

  await button(anaPage, 'Sortear').click();
  // Rui is the only one taking part, so the winner is certain.
  await expect(ruiPage.getByText(`ganhou ${nick(rui)}!`)).toBeVisible();
  await expect(button(ruiPage, 'Participar, 1')).toBeDisabled();
  await button(anaPage, 'Dispensar').click();
  await expect(anaPage.getByText('Só você vê isto')).toBeHidden();

  // Signs Rui out and Ana in on the same page, to see that his private reply isn't left for the
  // next account.
  await walk(ruiPage, ['Voltar', 'Você', 'Menu', 'Sair desta conta', 'Já tenho conta']);
  await ruiPage.getByRole('textbox', { name: 'Apelido' }).fill(nick(ana));
  await ruiPage.getByLabel('Senha', { exact: true }).fill(ana.password);
  await ruiPage.keyboard.press('Enter');
  await enter(ruiPage);
  await expect(field(ruiPage)).toBeVisible();
  // Comes before the check for the reply: once the card is there, a missing reply means something.
  await expect(button(ruiPage, 'Participar, 1')).toBeVisible();
  await expect(reply(ruiPage)).toBeHidden();
});
