/*
 * These tests leave a screen while something is unfinished, then check that it is kept, reported
 * or asked about. `held` stops a request midway, so that a test can walk away before it lets the
 * request fail or succeed. `asksFirst` tells whether the page still considers something unsaved.
 * Drafts, failed uploads, unsent messages and open forms all pass through this pattern, and each
 * needs its interception in place before the click that sends the request.
 */
import { type Browser, expect, type Page, type Route } from '@playwright/test';
import { channel } from '../server/testing';
import { path } from '../src/api/operation';
import { CHANNEL_EVENT } from '../src/session/eventTypes';
import {
  adult,
  answer,
  button,
  encryptedRoom,
  field,
  matrix,
  message,
  openAs,
  send,
  test,
  toMenu,
  toTab,
  toTalks,
  write,
} from './people';
import { attach } from './photos';
import { walk } from './screens';

/**
 * `APP` must be set before the tests load; the `!` satisfies the type checker and supplies no
 * value.
 */
const url = process.env.APP!;

/** Ana in an encrypted group of her own. */
async function inGroup(browser: Browser): Promise<Page> {
  const ana = await adult('ana');
  await encryptedRoom(ana, [], { name: 'Viagem' });
  const page = await openAs(browser, ana);
  await button(page, /^Viagem/).click();
  return page;
}

/** Intercepts the next request to that address, which stays pending until the test answers it. */
async function held(page: Page, address: string): Promise<{ request: Promise<Route> }> {
  // The promise is returned inside an object because an async function waits for a promise that it
  // returns: `await held(...)` would then hang until the request came, before the test could cause
  // it. With `times: 1` a second attempt reaches the server, which the retry of an upload relies
  // on.
  const { promise, resolve } = Promise.withResolvers<Route>();
  await page.route(address, resolve, { times: 1 });
  return { request: promise };
}

/** Whether the browser would ask before it leaves the page. */
const asksFirst = (page: Page) => page.evaluate(() => !dispatchEvent(new Event('beforeunload', { cancelable: true })));

test('typed text stays with its room and its thread', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const { roomId, name } = await channel({ api: url, url }, rui);
  await matrix(ana, 'POST', path`/join/${roomId}`);
  await send(rui, roomId, 'quem vem?');
  const page = await openAs(browser, ana);
  // The name is matched by its beginning, since the label of a row can go on after it, for example
  // with a count of unread messages.
  const enter = () => button(page, new RegExp(`^canal ${name}`)).click();
  const openThread = async () => {
    await message(page, 'quem vem?').press('Enter');
    await button(page, 'Abrir fio').click();
    await expect(page.getByPlaceholder('Responder no fio')).toBeVisible();
  };
  await toTab(page, 'Canais');
  await enter();
  await field(page).fill('na sala');
  await field(page).press('Escape');
  await openThread();
  // The room already holds `na sala`, so an empty field here shows that the thread has a draft of
  // its own.
  await expect(field(page)).toHaveValue('');
  await field(page).fill('no fio');
  await button(page, 'Voltar').click();
  await expect(field(page)).toHaveValue('na sala');
  await button(page, 'Voltar').click();
  await enter();

  // The rules arrive while Ana has a draft in the room. She has to accept them before she can
  // write again, and both drafts must outlast that step.
  const rules = { items: ['Sem spam'], version: 1, show_on_join: true };
  await matrix(rui, 'PUT', path`/rooms/${roomId}/state/${CHANNEL_EVENT}/`, { registered: true, rules });
  await button(page, 'Li e aceito').click();
  await expect(field(page)).toHaveValue('na sala');
  await openThread();
  await expect(field(page)).toHaveValue('no fio');

  await button(page, 'Voltar').click();
  await button(page, 'Voltar').click();
  await toMenu(page);
  // Neither draft is on the screen now, yet signing out must still ask. Cancelling has to leave
  // the draft in place, which the last lines check.
  await button(page, 'Sair desta conta').click();
  await expect(page.getByRole('dialog', { name: 'Sair e perder o que não foi enviado?' })).toBeVisible();
  await answer(page, 'Cancelar');
  await button(page, 'Voltar').click();
  await toTab(page, 'Canais');
  await enter();
  await expect(field(page)).toHaveValue('na sala');
});

test('another tab takes the account from one that holds something only when it is told to', async ({ browser }) => {
  const page = await inGroup(browser);
  await field(page).fill('ainda escrevendo');
  // Leaving the room first shows that a draft counts even when its field is not on the screen.
  await button(page, 'Voltar').click();
  const other = await page.context().newPage();
  await other.goto(`${url}/c/abc123`);
  await button(other, 'Usar aqui').click();
  const question = other.getByRole('dialog', { name: 'Usar o Vorla aqui?' });
  // Refusing leaves the account with the first tab, which the next step goes on using.
  await question.getByRole('button', { name: 'Cancelar' }).click();

  await test.step('a link to the app opens in the same tab', async () => {
    await button(page, /^Viagem/).click();
    await expect(field(page)).toHaveValue('ainda escrevendo');
    await write(page, url);
    await page.getByRole('link', { name: url, exact: true }).click();
    await expect(page.getByRole('tab', { name: 'Início' })).toHaveAttribute('aria-selected', 'true');
    await toTalks(page);
    await button(page, /^Viagem/).click();
    await write(page, `${url}/c/abc123`);
    await page.getByRole('link', { name: `${url}/c/abc123` }).click();
    await expect(page.getByText('Convite não encontrado. Confira o link.')).toBeVisible();
    await page.keyboard.press('Escape');
    // The two pages are the first tab and `other`; a link that opened a tab of its own would make
    // three.
    expect(page.context().pages()).toHaveLength(2);
  });

  await test.step('a form on the screen counts as well', async () => {
    await walk(page, ['Voltar', 'Novo', 'Criar canal']);
    await page.getByRole('textbox', { name: 'Nome do canal' }).fill('quase pronto');
    await button(other, 'Usar aqui').click();
    await question.getByRole('button', { name: 'Usar aqui' }).click();
    // The invitation in the address of `other` is looked up after the tab takes the account, so
    // the question has not lost it.
    await expect(other.getByText('Convite não encontrado. Confira o link.')).toBeVisible();
    await other.keyboard.press('Escape');
    await toTalks(other);
    await expect(page.getByText('O Vorla está aberto em outra aba.')).toBeVisible();
  });
});

test('a file whose upload fails behind the back waits in its room, and the browser asks before it is lost', async ({
  browser,
}) => {
  const page = await inGroup(browser);
  const script = { name: 'roteiro.txt', mimeType: 'text/plain', buffer: Buffer.from('sol') };
  const upload = await held(page, '**/upload**');
  await attach(page, 'Documento', script);
  await button(page, 'Voltar').click();
  // The inner `await` waits until the upload has really begun, the outer one makes it fail. By
  // then the room is closed, so the failure has no screen of its own to appear on.
  await (await upload.request).abort();
  await button(page, /^Viagem/).click();
  await expect(page.getByText('Arquivo não enviado · roteiro.txt')).toBeVisible();
  expect(await asksFirst(page)).toBe(true);
  await button(page, 'Enviar de novo').click();
  // Exactly one document must remain: the retry replaces the failed entry and adds no second one.
  await expect(button(page, /^Documento roteiro.txt/)).toHaveCount(1);
  // The answer is polled because the page may stop guarding the file a moment after it shows it as
  // sent.
  await expect.poll(() => asksFirst(page)).toBe(false);

  await page.context().setOffline(true);
  await write(page, 'sem rede');
  await expect(page.getByText('não enviada, toque para reenviar')).toBeVisible();
  expect(await asksFirst(page)).toBe(true);

  await test.step('but not about what went with a conversation that was left', async () => {
    // Offline, the file fails as the text did, so the room holds two unsent things when it is
    // left.
    await attach(page, 'Documento', script);
    await expect(page.getByText('Arquivo não enviado · roteiro.txt')).toBeVisible();
    // The connection has to return before the next line, since leaving a conversation needs the
    // server.
    await page.context().setOffline(false);
    await walk(page, ['Mais opções', 'Sair da conversa', 'Sair']);
    await expect(button(page, /^Viagem/)).toBeHidden();
    await expect.poll(() => asksFirst(page)).toBe(false);
  });
});

test('a text that no server takes stays in the field', async ({ browser }) => {
  const page = await inGroup(browser);
  // In UTF-8 these are 50,000 bytes, which alone would fit in a Matrix event. Encryption writes
  // them in base64, about 66,700 characters, and that exceeds the limit of 65,536 bytes.
  const long = 'ã'.repeat(25_000);
  await write(page, long);
  await expect(page.getByRole('alert')).toContainText('Mensagem longa demais.');
  await expect(field(page)).toHaveValue(long);
});

test('a change that fails after its screen has gone is told, and one that succeeds leads nowhere', async ({
  browser,
}) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const { roomId, name } = await channel({ api: url, url }, rui);
  const rules = { items: ['Sem spam'], version: 1, show_on_join: true };
  await matrix(rui, 'PUT', path`/rooms/${roomId}/state/${CHANNEL_EVENT}/`, { registered: true, rules });
  await matrix(ana, 'POST', path`/join/${roomId}`);
  const page = await openAs(browser, ana);
  const row = button(page, new RegExp(`^canal ${name}`));
  // Refuses the rules and goes back while the request to leave is still pending. Returning
  // `leave.request` from an async function waits for it, so the caller receives the intercepted
  // route itself and decides how it ends.
  const leaveAndGo = async () => {
    const leave = await held(page, '**/leave');
    await row.click();
    await button(page, 'Não aceito, sair').click();
    await button(page, 'Voltar').click();
    return leave.request;
  };
  await toTab(page, 'Canais');
  // After this failure Ana is still a member, which is why the row can be opened a second time
  // below.
  await (await leaveAndGo()).abort();
  await expect(page.getByRole('alert')).toContainText('O que você pediu há pouco não foi feito: sem conexão');

  const leaving = await leaveAndGo();
  await button(page, 'Descobrir canais').click();
  // The wait is set up before the request continues, or a quick response could pass unseen.
  const answered = page.waitForResponse('**/leave');
  await leaving.continue();
  await (await answered).finished();
  // Filling this field shows that the page is still on the search for channels: the success did
  // not pull it elsewhere.
  await page.getByRole('textbox', { name: 'Buscar canais' }).fill(name);
  await button(page, 'Voltar').click();
  await expect(row).toBeHidden();

  await matrix(ana, 'POST', '/createRoom', { name: 'Viagem' });
  await toTab(page, 'Conversas');
  await button(page, /^Viagem/).click();
  // The join is held while Ana moves to another tab; once it succeeds, the channel must appear in
  // the list there without being opened.
  const join = await held(page, '**/join/**');
  await write(page, `/join #${name}`);
  await button(page, 'Voltar').click();
  await toTab(page, 'Canais');
  await (await join.request).continue();
  await expect(row).toBeVisible();

  await toTab(page, 'Você');
  // An old notice is closed so that it cannot satisfy the last check, whose text is the same as
  // the start of the earlier alert.
  await button(page, 'Fechar aviso').click();
  await button(page, 'Menu').click();
  await button(page, 'Configurações').click();
  await button(page, 'Privacidade das publicações').click();
  // A checked option shows that the saved settings have loaded; before that, an unchecked one need
  // not be a change.
  await expect(page.getByRole('radio', { checked: true }).first()).toBeVisible();
  const saving = await held(page, '**/*privac*');
  await page.getByRole('radio', { checked: false }).first().click();
  await page.keyboard.press('Escape');
  await (await saving.request).abort();
  await expect(page.getByRole('alert')).toContainText('O que você pediu há pouco não foi feito');
});
