/*
 * Drives two accounts' browser pages through sending in a chat: pictures, files, voice, slash
 * commands, held-back answers and scheduled messages. Setup goes over the server's API, then the
 * pages are used as a person would, and what one page sends is looked for on the other or on a
 * later screen. Failures and delays come from intercepted requests, so a route has to be in place
 * before the action that sends the request. Within a test the steps build on each other, since
 * messages, drafts and open rooms carry over.
 */
import { readFile } from 'node:fs/promises';
import { type Browser, expect, type Page, type Route } from '@playwright/test';
import { PICTURES, paint } from '../server/demo/pictures';
import { channel } from '../server/testing';
import { path } from '../src/api/operation';
import { MODES_EVENT } from '../src/text/modesState';
import { expectAccessible, expectSpoken } from './accessible';
import {
  adult,
  button,
  encryptedRoom,
  field,
  holdBack,
  matrix,
  message,
  openAs,
  openInTurn,
  send,
  test,
  toMenu,
  toTab,
  write,
} from './people';
import { attach, drag, inPreview, largePhoto } from './photos';

/**
 * Read once when the module loads, so the address has to be in the environment before this file is
 * imported.
 */
const url = process.env.APP!;

/** Ana and Rui, who both look at an encrypted group. */
async function inGroup(browser: Browser) {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  await encryptedRoom(ana, [rui], { name: 'Viagem' });
  const pages = await openInTurn(browser, [ana, rui]);
  for (const page of pages) await button(page, /^Viagem/).click();
  return pages;
}

/**
 * The index has to exist in PICTURES, as nothing checks it here; photo(1) gives foto1.png, the
 * name that later lookups rely on.
 */
const photo = (index: number) => ({
  name: `foto${index}.png`,
  mimeType: 'image/png',
  buffer: Buffer.from(paint(PICTURES[index]!)),
});

const FILM = 'server/demo/mar.webm';

/** Returns what ends the page's next recording, as a browser does when the microphone is unplugged. */
async function unplugging(page: Page): Promise<() => Promise<unknown>> {
  // The recorders stay in the page and a handle to their array comes back, because a MediaRecorder
  // can not be copied out of the browser. The patch catches only recordings begun after this call.
  const recorders = await page.evaluateHandle(() => {
    const begun: MediaRecorder[] = [];
    // Kept before the method is replaced; calling it through the prototype afterwards would make
    // the replacement call itself without end.
    const { start } = MediaRecorder.prototype;
    MediaRecorder.prototype.start = function () {
      begun.push(this);
      start.call(this);
    };
    return begun;
  });
  // Takes the first recorder that was started, so it may be called only once a recording runs;
  // before that the array is empty and the call fails.
  return () =>
    recorders.evaluate(
      ([recorder]) =>
        new Promise((resolve) => {
          // Set before stop() so that the event can not be missed. It resolves to null because the
          // result has to travel from the page back to the test.
          recorder!.onstop = () => resolve(null);
          recorder!.stop();
        }),
    );
}

test('photos, files and voice messages reach the other person', async ({ browser }) => {
  const [ana, rui] = await inGroup(browser);
  await attach(ana, 'Foto', largePhoto('foto0.jpg'));
  await inPreview(ana, 'Enviar');
  await expect(button(rui, 'Foto foto0.jpg')).toBeVisible();
  await attach(ana, 'Foto', photo(1));
  await inPreview(ana, 'Enviar');
  await expect(rui.getByRole('group', { name: '2 fotos' })).toBeVisible();
  await attach(ana, 'Documento', { name: 'roteiro.html', mimeType: 'text/html', buffer: Buffer.from('<b>sol</b>') });
  const unplug = await unplugging(ana);
  await button(ana, 'Gravar mensagem de voz').click();
  // The lookahead passes over the label while it still reads 0:00, so the recording has some
  // length before it is cut off.
  await expect(ana.getByLabel(/^Gravando, (?!0:00)/)).toBeVisible();
  await unplug();
  await expect(ana.getByLabel(/^O microfone parou/)).toBeVisible();
  await expectSpoken(ana, 'O microfone parou');
  await button(ana, 'Enviar mensagem de voz').click();

  // One download fails and the next goes through, which lets the same play button show the error
  // first and then the retry.
  await rui.route('**/media/download/**', (route) => route.fulfill({ status: 404 }), { times: 1 });
  await button(rui, 'Tocar áudio').click();
  await expect(rui.getByRole('alert')).toHaveText('não deu para baixar o áudio (404) · toque para tentar de novo');
  await button(rui, 'Tocar áudio').click();
  await expect(button(rui, 'Pausar áudio')).toBeVisible();
  // The play button comes back by itself here, without a click on pause, so this waits for the
  // recording to play to its end.
  await expect(button(rui, 'Tocar áudio')).toBeVisible();
  await expectAccessible(rui);
  const shown = button(rui, 'Foto foto1.png').locator(':has(> img)');
  await expect(shown, 'transparent pictures lie on the theme').toHaveCSS('background-color', 'rgba(0, 0, 0, 0)');
  await button(rui, 'Foto foto1.png').click();
  await expect(rui.getByRole('img', { name: 'foto1.png' })).toBeVisible();
  await button(rui, 'Foto anterior').click();
  const first = rui.getByRole('img', { name: 'foto0.jpg' });
  // The finger moves left, from 0.8 to 0.2 across at an unchanged height of 0.5, which has to
  // bring the next picture, foto1.png.
  await drag(
    first,
    [
      [0.8, 0.5],
      [0.2, 0.5],
    ],
    'touch',
  );
  await expect(rui.getByRole('img', { name: 'foto1.png' })).toBeVisible();
  await rui.keyboard.press('Escape');

  // The wait begins before the click and is awaited after it; the other way round, a quick
  // download could be over before anyone listens.
  const download = rui.waitForEvent('download');
  await button(rui, /^Documento roteiro.html/).click();
  expect((await readFile(await (await download).path())).toString()).toBe('<b>sol</b>');
  // The HTML file has to be saved and not opened: a second page in the context would mean that its
  // markup was shown in a tab.
  expect(rui.context().pages()).toHaveLength(1);

  await attach(ana, 'Documento', { name: 'mar.webm', mimeType: 'video/webm', buffer: await readFile(FILM) });
  await button(rui, /^Vídeo mar.webm/).click();
  await expect(rui.locator('video')).toHaveJSProperty('paused', false);
  await rui.keyboard.press('Escape');

  await button(rui, 'Fotos e arquivos').click();
  // foto0.jpg and foto1.png make the 2; roteiro.html is the 1 under files, and its 10 B are the
  // ten characters of <b>sol</b>. The video and the voice message raise neither number.
  await expect(rui.getByRole('tab', { name: 'Fotos 2' })).toBeVisible();
  await expectAccessible(rui);
  await rui.getByRole('tab', { name: 'Arquivos 1' }).click();
  await expect(button(rui, /^Arquivo roteiro.html, 10 B/)).toBeVisible();
});

test('what could not be sent comes back', async ({ browser }) => {
  const [ana, rui] = await inGroup(browser);
  await ana.route('**/upload**', (route) => route.abort());
  await button(ana, 'Gravar mensagem de voz').click();
  await expect(ana.getByLabel(/^Gravando, (?!0:00)/)).toBeVisible();
  await button(ana, 'Enviar mensagem de voz').click();
  await expect(ana.getByText('Áudio não enviado')).toBeVisible();
  await expectAccessible(ana);
  // Leaving the room and coming back shows that the unsent recording outlives the open chat.
  // Uploads are let through again before the retry, and the count of one on the other side rules
  // out a double send.
  await button(ana, 'Voltar').click();
  await ana.unroute('**/upload**');
  await button(ana, /^Viagem/).click();
  await button(ana, 'Enviar de novo').click();
  await expect(button(rui, 'Tocar áudio')).toHaveCount(1);
  await expect(ana.getByText('Áudio não enviado')).toBeHidden();

  // Unlike a broken connection, this refusal would come again for the same file, so no retry is
  // offered and discarding is the way out.
  const tooLarge = { status: 413, json: { errcode: 'M_TOO_LARGE' } };
  await ana.route('**/upload**', (route) => route.fulfill(tooLarge), { times: 1 });
  await attach(ana, 'Documento', { name: 'mar.webm', mimeType: 'video/webm', buffer: await readFile(FILM) });
  await expect(ana.getByRole('alert')).toHaveText('grande demais para o servidor');
  await expect(button(ana, 'Enviar de novo')).toBeHidden();
  await button(ana, 'Descartar o arquivo').click();

  // The handler just hands over the route, which leaves the join unanswered until fulfill below.
  // The text typed in between has to end up under the command that comes back.
  const asked = Promise.withResolvers<Route>();
  await ana.route('**/join/**', asked.resolve);
  await field(ana).fill('/join #praia');
  await button(ana, 'Enviar').click();
  await expect(field(ana)).toBeFocused();
  await ana.keyboard.type('e agora?');
  await (await asked.promise).fulfill({ status: 403, json: { errcode: 'M_FORBIDDEN', error: 'fechado' } });
  await expect(field(ana)).toHaveValue('/join #praia\ne agora?');
});

test('what is typed while a command opens a room goes along, below the draft that is there', async ({ browser }) => {
  const [rui, ana] = await Promise.all([adult('rui'), adult('ana')]);
  const found = () => channel({ api: url, url }, rui);
  const [praia, forno, bolo] = await Promise.all([found(), found(), found()]);
  await matrix(ana, 'POST', path`/join/${praia.roomId}`);
  await matrix(ana, 'POST', '/createRoom', { name: 'Viagem' });
  const page = await openAs(browser, ana);
  // Each line break is typed as Enter, so a trailing empty string presses Enter after the last
  // line. Keys go to whatever has the focus, hence the check first.
  const type = async (...lines: string[]) => {
    await expect(field(page)).toBeFocused();
    await page.keyboard.type(lines.join('\n'), { delay: 30 });
  };
  await toTab(page, 'Canais');
  await button(page, new RegExp(`^canal ${praia.name}`)).click();
  await type('olha isso');
  await button(page, 'Voltar').click();
  await toTab(page, 'Conversas');
  await button(page, /^Viagem/).click();

  // The Enter after the command sends it, while the one after "oi gente" just breaks the line,
  // since the join is pending. Once the room opens, both lines stand below its draft "olha isso",
  // and the next Enter sends what came along and leaves the draft.
  const joined = await holdBack(page, '**/join/**');
  await type(`/join #${praia.name}`, 'oi gente', 'tudo');
  await expect(field(page)).toHaveValue('oi gente\ntudo');
  joined(true);
  await expect(field(page)).toHaveValue('olha isso\noi gente\ntudo');
  await type(' bem?', '');
  await expect(message(page, 'oi gente tudo bem?')).toBeVisible();
  await expect(field(page)).toHaveValue('olha isso\n');

  // The first join is still held when the second command is given. The second one wins: its room
  // opens with "oi" and "olá", and the late answer makes ana a member without moving her text. The
  // server is polled so that the checks below run after that join has happened.
  const late = await holdBack(page, '**/join/**');
  await type(`/join #${forno.name} senha123`, 'oi', `/join #${bolo.name}`, 'olá');
  await expect(page.getByRole('heading', { name: bolo.name })).toBeVisible();
  await expect(field(page)).toHaveValue('oi\nolá');
  late(true);
  await expect.poll(async () => (await matrix(ana, 'GET', '/joined_rooms')).joined_rooms).toContain(forno.roomId);
  await button(page, 'Voltar').click();
  await toTab(page, 'Canais');
  await button(page, new RegExp(`^canal ${praia.name}`)).click();
  await expect(field(page)).toHaveValue('olha isso');
  await expect(page.getByRole('article')).toHaveCount(1);

  await button(page, 'Voltar').click();
  await toTab(page, 'Conversas');
  await button(page, /^Viagem/).click();
  await type(`/join #${praia.name}`, 'voltei');
  await expect(field(page)).toHaveValue('olha isso\nvoltei');
  // Three empty lines joined make two Enters: the first sends "voltei", which came along, and the
  // second sends the draft that was left.
  await type('', '', '');
  await expect(message(page, 'olha isso')).toBeVisible();

  await type(`/join #${forno.name}`, '');
  await expect(page.getByRole('heading', { name: forno.name })).toBeVisible();
  const again = await holdBack(page, '**/join/**');
  await type(`/join #${praia.name}`, 'leite');
  // With the join pending, the send button breaks the line just as Enter does, which gives
  // "leite", "pão" and an empty last line.
  await button(page, 'Enviar').click();
  await type('pão', '');
  again(false);
  await expect(field(page)).toHaveValue(`/join #${praia.name}\nleite\npão\n`);
  // After the refusal the command stands above the text again. The first Enter runs /clear, typed
  // on the empty last line, and the second sends the returned join, which now opens the room and
  // takes the two lines along.
  await type('/clear', '', '');
  await expect(page.getByRole('heading', { name: praia.name })).toBeVisible();
  await expect(field(page)).toHaveValue('leite\npão\n');

  await button(page, 'Voltar').click();
  await button(page, /^Viagem/).click();
  await type(`/join #${praia.name}`, '');
  await expect(field(page)).toHaveValue('leite\npão');
  // Long enough to read it.
  await page.evaluate(() => {
    // Moves the page's clock on by a second without waiting. The original function is kept, or the
    // new one would call itself. After that time the draft counts as one text with the addition,
    // so a single Enter sends it whole.
    const { now } = Date;
    Date.now = () => now() + 1000;
  });
  await type(' e café', '');
  await expect(message(page, 'leite pão e café')).toBeVisible();
});

test('an answer that slow mode holds back stays one', async ({ browser }) => {
  const [rui, ana] = await Promise.all([adult('rui'), adult('ana')]);
  const { roomId, name } = await channel({ api: url, url }, rui, { registered: true });
  await matrix(ana, 'POST', path`/join/${roomId}`);
  await matrix(rui, 'PUT', path`/rooms/${roomId}/state/${MODES_EVENT}/`, { slow: 60 });
  await send(rui, roomId, 'às 19h?');
  const page = await openAs(browser, ana);
  await toTab(page, 'Canais');
  await button(page, new RegExp(`^canal ${name}`)).click();
  // This first message starts the 60 seconds of slow mode, so the answer that follows is held
  // back. Both its text and its link to the question have to survive.
  await write(page, 'oi');
  // A press held for 500 ms opens the message's menu, where a short click would not do.
  await message(page, 'às 19h?').click({ delay: 500 });
  await button(page, 'Responder').click();
  await write(page, 'fechado');
  await expect(page.getByText(/^modo lento: espere \d+s para mandar outra mensagem$/)).toBeVisible();
  await expect(field(page)).toHaveValue('fechado');
  await expect(button(page, 'Cancelar a resposta')).toBeVisible();
});

test('a message is scheduled, and taken back', async ({ browser }) => {
  const [ana] = await inGroup(browser);
  await field(ana).fill('/agendar bom dia!');
  await button(ana, 'Enviar').click();
  const sheet = ana.getByRole('dialog', { name: 'Agendar mensagem' });
  await expect(sheet.getByRole('textbox', { name: 'Mensagem a agendar' })).toHaveValue('bom dia!');
  // Escape on a filled sheet asks before throwing the text away, and going on keeps it.
  await ana.keyboard.press('Escape');
  await button(ana, 'Continuar editando').click();
  await sheet.getByRole('textbox', { name: 'Outra data e hora' }).fill('ontem');
  await ana.keyboard.press('Enter');
  await expect(sheet.getByRole('alert')).toContainText('Não entendi o horário.');
  await expectAccessible(ana);
  await sheet.getByRole('textbox', { name: 'Outra data e hora' }).fill('amanhã 9');
  // One send fails, and the sheet has to keep text and time: the button below succeeds without
  // anything being filled in again.
  await ana.route('**/send/**', (route) => route.abort(), { times: 1 });
  await ana.keyboard.press('Enter');
  await expect(sheet.getByRole('alert')).toContainText('sem conexão');
  await sheet.getByRole('button', { name: 'Agendar', exact: true }).click();
  await expect(sheet.getByText('Agendada para amanhã 09:00.')).toBeVisible();
  await ana.keyboard.press('Escape');
  await button(ana, 'Voltar').click();

  await toMenu(ana);
  await button(ana, 'Configurações').click();
  await button(ana, 'Lembretes e agendadas').click();
  await expect(ana.getByText('Mensagem · amanhã 09:00 · Viagem')).toBeVisible();
  await expectAccessible(ana);
  await button(ana, 'Cancelar: bom dia!').click();
  await expect(ana.getByText('Nada marcado.')).toBeVisible();
});
