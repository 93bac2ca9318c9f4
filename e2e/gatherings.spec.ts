/*
 * Tries out what a channel offers beyond talk: polls, events and the reception of newcomers. In
 * the first two tests ana runs the channel and rui is a plain member, so his page also shows what
 * a member may not do. Most steps act on one page and wait for the effect on the other. A few
 * events are sent past the pages, with times so near that the test can watch them end or begin.
 * The last test takes a new account for each kind of welcome, because it is shown on joining.
 */
import { expect, type Page, type Route } from '@playwright/test';
import { path } from '../src/api/operation';
import { CHANNEL_EVENT_TYPE } from '../src/community/events';
import { POLL_START, pollContent } from '../src/community/polls';
import { CHANNEL_EVENT } from '../src/session/eventTypes';
import { encrypt, enter, twoInChannel } from './community';
import { drawn, watchDraws } from './draws';
import {
  adult,
  answer,
  apiOf,
  button,
  field,
  matrix,
  message,
  nick,
  openAs,
  test,
  textbox,
  toTab,
  write,
} from './people';

const radio = (page: Page, name: string | RegExp) => page.getByRole('radio', { name });
/**
 * Finds the poll by a part of its name, so questions in one channel must differ.
 */
const poll = (page: Page, question: string) => page.getByRole('group', { name: `Enquete: ${question}` });

test('people vote, change their minds and end polls', async ({ browser }) => {
  const { ana, rui, anaPage, ruiPage, roomId, name } = await twoInChannel(browser);
  // The command opens the sheet filled in: 'Pizza?' as the question and 'sim' twice. The repeated
  // option is refused and the sheet stays open for correction.
  await write(anaPage, '/enquete Pizza? | sim | sim');
  await button(anaPage, 'Mandar enquete').click();
  await expect(anaPage.getByRole('alert')).toHaveText('a opção “sim” está repetida');
  await textbox(anaPage, 'Opção 2').fill('não');
  // A race: the response comes when the next sheet is open, and leaves that one alone.
  const { promise: held, resolve } = Promise.withResolvers<Route>();
  await anaPage.route('**/send/**', resolve, { times: 1 });
  await button(anaPage, 'Mandar enquete').click();
  await anaPage.keyboard.press('Escape');
  await write(anaPage, '/evento Sarau');
  await textbox(anaPage, 'Descrição').waitFor();
  await (await held).continue();
  await radio(ruiPage, /^sim/).click();
  // Attached, not visible: the event's sheet still lies over the conversation.
  await expect(anaPage.getByText('1 pessoa votou')).toBeAttached();
  await anaPage.getByRole('dialog').getByRole('button', { name: 'Fechar' }).first().click();
  // The sheet already holds the title 'Sarau', so closing it asks first.
  await button(anaPage, 'Descartar').click();
  // The name of an option carries its votes, its share and, unless the poll is anonymous, who
  // voted.
  await expect(radio(anaPage, `sim, 1 voto, 100%: ${nick(rui)}`)).toBeVisible();
  // With a single choice the vote moves: 'não' gains it and 'sim' falls back to 0.
  await radio(ruiPage, /^não/).click();
  await expect(radio(anaPage, 'sim, 0 votos')).toBeVisible();
  // Pressing the chosen option again takes the vote back, which leaves the poll without any.
  await radio(ruiPage, /^não, 1 voto/).click();
  await expect(poll(anaPage, 'Pizza?')).toContainText('Ninguém votou ainda');
  // Rui didn't make this poll, so he is offered no way to end it.
  await expect(button(ruiPage, 'Encerrar a enquete')).toHaveCount(0);
  await button(anaPage, 'Encerrar a enquete').click();
  // Ending takes a second tap on the same button, now under another name.
  await button(anaPage, 'Toque de novo para encerrar a enquete').click();
  await expect(radio(ruiPage, /^sim/)).toBeDisabled();

  // A poll that is made while answering stands on its own, and the answer waits.
  await write(ruiPage, 'e de quê?');
  await message(anaPage, 'e de quê?').press('Enter');
  await button(anaPage, 'Responder').click();
  await button(anaPage, 'Anexar').click();
  await anaPage.getByRole('button', { name: /^Enquete/ }).click();
  await textbox(anaPage, 'Pergunta').fill('Sabores');
  await textbox(anaPage, 'Opção 1').fill('atum');
  await textbox(anaPage, 'Opção 2').fill('milho');
  for (const check of ['Várias escolhas', 'Voto anônimo']) await anaPage.getByRole('switch', { name: check }).click();
  await button(anaPage, 'Mandar enquete').click();
  await expect(poll(anaPage, 'Sabores')).toBeVisible();
  await button(anaPage, 'Cancelar a resposta').click();
  // Watching starts before the channel is entered again, so its rows are counted from their first
  // drawing.
  await watchDraws(ruiPage, 'l', 'row');
  await enter(ruiPage, name);
  await ruiPage.getByRole('checkbox', { name: /^atum/ }).click();
  await expect(poll(anaPage, 'Sabores')).toContainText('1 pessoa votou · voto anônimo');
  // Forgets the drawing up to here, so that just the second vote is measured.
  await drawn(ruiPage);
  await ruiPage.getByRole('checkbox', { name: /^milho/ }).click();
  // Shares are of people, not of votes: one person chose both options, so each has 1 of 1, or
  // 100%.
  await expect(anaPage.getByRole('checkbox', { name: /, 1 voto, 100%$/ })).toHaveCount(2);
  expect((await drawn(ruiPage)).size).toBe(1);

  // Clock skew: the server's clock ends the poll, whatever the device's says.
  await ruiPage.clock.setSystemTime(Date.now() - 120_000);
  // By the device's clock, two minutes slow, the end would be some 123 seconds away. The poll must
  // close after about 3.
  const brief = { question: 'Já?', answers: ['a', 'b'], multiple: false, anonymous: false, endsAt: Date.now() + 3000 };
  await matrix(ana, 'PUT', path`/rooms/${roomId}/send/${POLL_START}/brief`, pollContent(brief));
  await expect(poll(ruiPage, 'Já?')).toContainText('encerrada');
});

test('an event is scheduled, answered and cancelled, and the server learns no title of an encrypted one', async ({
  browser,
}) => {
  const { ana, rui, anaPage, ruiPage, roomId } = await twoInChannel(browser, encrypt);
  // Asks the server what it keeps for rui: the text of each reminder and the app that it belongs
  // to.
  const reminders = async () => (await apiOf(rui).reminders()).map(({ text, app_id }) => [text, app_id]);
  await write(ruiPage, '/evento Sarau');
  await expect(ruiPage.getByRole('alert')).toHaveText('Você não pode marcar eventos neste canal.');
  // The refused command stays in the field and can be changed or copied.
  await expect(field(ruiPage)).toHaveValue('/evento Sarau');

  await write(anaPage, '/evento Sarau');
  // The third day, so that a reminder an hour before 19:30 is still ahead at whatever time the
  // test runs.
  await anaPage.getByRole('radiogroup', { name: 'Dia' }).getByRole('radio').nth(2).click();
  await textbox(anaPage, 'Hora de começar').fill('19h30');
  await radio(anaPage, 'Presencial').click();
  await textbox(anaPage, 'Local').fill('Praça');
  await button(anaPage, 'Marcar evento').click();
  for (const page of [ruiPage, anaPage]) {
    await button(page, 'Vou').click();
    // Goes on once the answer is taken, so rui stands before ana in the list below.
    await expect(button(page, 'Não vou mais')).toBeEnabled();
  }
  await button(anaPage, '2 vão. Ver a lista de presença').click();
  await expect(anaPage.getByRole('listitem')).toContainText([nick(rui), `${nick(ana)} (você)`]);
  await anaPage.keyboard.press('Escape');

  const settings = path`/rooms/${roomId}/state/${CHANNEL_EVENT}/`;
  // Writing a state event replaces its whole content, so the present settings are read and sent
  // back with voice changed.
  await matrix(ana, 'PUT', settings, { ...(await matrix(ana, 'GET', settings)), voice: { off: true } });
  await expect(button(ruiPage, 'Voz agora')).toHaveCount(0);
  await button(ruiPage, 'Quem está onde').click();
  await ruiPage.getByRole('dialog').getByText('Sarau').click();
  await button(ruiPage, /^Sarau, por/).waitFor();
  const asked: string[] = [];
  ruiPage.on('request', (request) => asked.push(...(/calls.*/.exec(request.url()) ?? [])));
  // Waits for the request about the room's calls, to know that listening works before the absence
  // of another one is checked.
  await expect.poll(() => asked).toContain(path`calls/${roomId}`);
  await button(ruiPage, /^Sarau, por/).click();
  // With voice off, opening the event must not ask for sessions.
  expect(asked).not.toContain(path`calls/${roomId}/sessions`);
  await button(ruiPage, /^Lembrar-me/).click();
  await button(ruiPage, /^1 hora antes/).click();
  await expect(ruiPage.getByRole('status')).toContainText('Vou te lembrar 1 hora antes');
  // Two reminders, one of the app 'eventos' and one without an app. Both give the time alone,
  // since the server must not learn the title 'Sarau'.
  expect(await reminders()).toEqual(['eventos', undefined].map((app) => ['Um evento começa às 19:30', app]));
  await button(ruiPage, 'Não vou mais').click();
  await expect(ruiPage.getByText('QUEM VAI · 1')).toBeVisible();
  // Withdrawing removes one of the two and leaves the other.
  expect(await reminders()).toHaveLength(1);
  await expect(button(ruiPage, 'Cancelar evento')).toHaveCount(0);

  await button(anaPage, 'Eventos').click();
  // Rui has withdrawn, so of the two who were going just ana is counted.
  await button(anaPage, /^Sarau, .*1 vai · você$/).click();
  await button(anaPage, 'Cancelar evento').click();
  await expect(anaPage.getByText('Nenhum evento marcado.')).toBeVisible();
  await button(anaPage, 'Marcar evento').click();
  await textbox(anaPage, 'Nome do evento').fill('Café');
  // Escape on a sheet with something filled in asks before closing, and the name must survive the
  // choice to go on editing.
  await anaPage.keyboard.press('Escape');
  await answer(anaPage, 'Continuar editando');
  const today = radio(anaPage, /^Hoje/);
  await today.hover();
  // A plain vertical turn of the wheel has to move a row that runs sideways.
  await anaPage.mouse.wheel(0, 120);
  await expect(today, 'the wheel moves the row of days').not.toBeInViewport();
  await radio(anaPage, /^Amanhã/).click();
  // A bare 0 is midnight, which for today would already be past. Hence the choice of tomorrow
  // above.
  await textbox(anaPage, 'Hora de começar').fill('0');
  // Looked for in the dialog, as the list of events behind it has a button of the same name.
  await anaPage.getByRole('dialog').getByRole('button', { name: 'Marcar evento' }).click();
  await expect(button(anaPage, /^Café, amanhã 0h/)).toBeVisible();
  await button(anaPage, 'Voltar').click();
  // The cancelled event no longer counts.
  await expect(button(anaPage, 'Eventos, 1')).toBeVisible();

  // Near enough to begin while its details are open: 'AGORA' has to appear by itself, without
  // opening them again.
  const soon = { title: 'Já', starts: Date.now() + 8000 };
  await matrix(ana, 'PUT', path`/rooms/${roomId}/send/${CHANNEL_EVENT_TYPE}/soon`, soon);
  await button(anaPage, 'Já. Abrir detalhes do evento').click();
  await expect(anaPage.getByText('AGORA', { exact: true })).toBeVisible();
});

test('newcomers are received as the editor says', async ({ browser }) => {
  test.slow();
  const { anaPage, ruiPage, name } = await twoInChannel(browser);
  await ruiPage.close();
  // Saves one kind of welcome and then lets a new account join, so each newcomer meets the welcome
  // set just before. Gives back the newcomer's page and nick.
  const edit = async (mode: string, fill: () => Promise<void>) => {
    await write(anaPage, '/boas-vindas');
    // Nothing is changed yet. In the later rounds this also shows that the editor opens with the
    // saved welcome.
    await expect(button(anaPage, 'Salvar')).toBeDisabled();
    await radio(anaPage, mode).click();
    await fill();
    await button(anaPage, 'Salvar').click();
    // The editor closes once the welcome is saved. Joining sooner could still show the previous
    // one.
    await expect(anaPage.getByRole('dialog')).toHaveCount(0);
    const who = await adult('lia');
    const page = await openAs(browser, who);
    await toTab(page, 'Canais');
    await button(page, /^Descobrir canais/)
      .first()
      .click();
    await page.getByRole('textbox').fill(name);
    await page.getByRole('button', { name: /^Entrar/ }).click();
    return { page, nick: nick(who) };
  };

  const fixed = await edit('Mensagem fixa', () => textbox(anaPage, 'Mensagem de boas-vindas').fill('Oi, {nick}!'));
  await expect(message(fixed.page, `Oi, ${fixed.nick}!`)).toBeVisible();
  await fixed.page.close();
  // With a single message to draw from, the random choice is certain. '{Apelido}' is replaced by
  // the nick just like '{nick}'.
  const random = await edit('Mensagem aleatória', () => textbox(anaPage, 'Mensagem 1').fill('Chegou {Apelido}'));
  await expect(message(random.page, `Chegou ${random.nick}`)).toBeVisible();
  await random.page.close();
  const { page } = await edit('Cartão com regras', async () => {
    await button(anaPage, 'Adicionar regra').click();
    await textbox(anaPage, 'Regra 1').fill('Sem spoiler.');
    await expect(anaPage.getByText('1 regra · quem entra aceita antes de falar')).toBeVisible();
  });
  await expect(page.getByText('Sem spoiler.')).toBeVisible();
  // The rules must be accepted before the newcomer can write, and so before the command below.
  await button(page, 'Li e aceito').click();
  // The command works without its hyphen too. A member who may not edit the welcome gets a preview
  // of the card and no button to save.
  await write(page, '/boasvindas');
  await expect(page.getByRole('group', { name: 'Prévia do cartão de boas-vindas' })).toContainText('1. Sem spoiler.');
  await expect(button(page, 'Salvar')).toHaveCount(0);
});
