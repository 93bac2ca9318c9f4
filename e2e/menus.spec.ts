/*
 * Drives the menus of channels, people and messages, and checks mostly on the other person's page
 * that a choice took effect. The helpers open a menu and hand the remaining words to `choose`,
 * which presses row after row in the dialog. Tests wait for the dialog to be gone before they go
 * on with what lies beneath it. In the longer tests the steps lean on earlier ones, so their order
 * matters.
 */
import { type Browser, expect, type Page } from '@playwright/test';
import { channel, type Person, productApi } from '../server/testing';
import { path } from '../src/api/operation';
import { FORWARDED } from '../src/session/eventTypes';
import { expectAccessible } from './accessible';
import { adult, button, field, inTalk, matrix, message, nick, openAs, send, test, toTab, write } from './people';

const url = process.env.APP!;

/** Presses the rows of the open menu that begin with these words, one after the other. */
async function choose(page: Page, ...way: string[]): Promise<void> {
  // The words go into a pattern unescaped and match the start of a row's name, so a state written
  // after it does no harm. They must fit one row only, since Playwright refuses to click when
  // several match.
  for (const start of way)
    await page
      .getByRole('dialog')
      .getByRole('button', { name: new RegExp(`^${start}`) })
      .click();
}

async function inChannelMenu(page: Page, ...way: string[]): Promise<void> {
  await button(page, 'Mais opções').click();
  await choose(page, ...way);
}

/**
 * Goes through the list of who is present to one person's menu. Without further words it stops
 * there and leaves that menu open.
 */
async function inMenuOf(page: Page, who: Person, ...way: string[]): Promise<void> {
  await button(page, 'Quem está onde').click();
  await choose(page, nick(who), ...way);
}

/**
 * Retries until no dialog is left, which covers a menu that is still on its way out.
 */
const closed = (page: Page) => expect(page.getByRole('dialog')).toHaveCount(0);

/**
 * Holding the button down for half a second makes it a long press, which opens the sheet of the
 * message.
 */
const sheetOf = (page: Page, text: string) => message(page, text).click({ delay: 500 });

/** Rui, who founded a channel, and Ana, who came into it: both look at it. */
async function inChannel(browser: Browser) {
  const [rui, ana] = await Promise.all([adult('rui'), adult('ana')]);
  const { roomId, name } = await channel({ api: url, url }, rui, { registered: true });
  await matrix(ana, 'POST', path`/join/${roomId}`);
  const [ruiPage, anaPage] = await Promise.all([openAs(browser, rui), openAs(browser, ana)]);
  for (const page of [ruiPage, anaPage]) {
    await toTab(page, 'Canais');
    // Matches just the beginning, because the row's name may go on after the channel's own.
    await button(page, new RegExp(`^canal ${name}`)).click();
  }
  return { rui, ana, ruiPage, anaPage, name, roomId };
}

test('what the staff of a channel do reaches the other person', async ({ browser }) => {
  const { rui, ana, ruiPage, anaPage, name } = await inChannel(browser);
  await inMenuOf(ruiPage, ana, 'Silenciar no canal', 'Por 10 minutos');
  await closed(ruiPage);
  // Until her app knows of it, the homeserver refuses her in words of its own.
  await expect(async () => {
    await write(anaPage, 'alguém me ouve?');
    await expect(anaPage.getByText('você está silenciado neste canal até')).toBeVisible({ timeout: 1000 });
  }).toPass();
  await inMenuOf(ruiPage, ana, 'Devolver a voz');
  await closed(ruiPage);
  await expect(anaPage.getByText('você está silenciado neste canal até')).toBeHidden();
  await expect(async () => {
    // Sends again only while the text is still in the field. Once a message has gone out the field
    // is empty, so a further round just waits and doesn't write it twice.
    if (await field(anaPage).inputValue()) await button(anaPage, 'Enviar').click();
    await expect(message(ruiPage, 'alguém me ouve?')).toBeVisible({ timeout: 2000 });
  }).toPass();

  await inMenuOf(ruiPage, ana, 'Cargo no canal', 'Operador');
  await expect(anaPage.getByText(`deu operador (+o) para ${nick(ana)}.`)).toBeVisible();
  // Ana sets a mode herself, which proves that the new rank works and wasn't merely announced.
  await inChannelMenu(anaPage, 'Modos do canal', 'Sem cores');
  await expect(ruiPage.getByText('ligou o modo sem cores (+c).')).toBeVisible();

  // The first row opens a form for the reason, and the row of the same name in it carries the
  // removal out. Blocking further down takes the same two steps.
  await inMenuOf(ruiPage, ana, 'Tirar do canal');
  await ruiPage.getByRole('textbox', { name: 'Motivo (aparece para todos)' }).fill('pausa para o café');
  await choose(ruiPage, 'Tirar do canal');
  await expect(anaPage.getByText(`Você foi tirado do #${name} por ${nick(rui)}: pausa para o café`)).toBeVisible();
  await button(anaPage, 'Retornar').click();
  await write(anaPage, 'voltei');
  await expect(message(ruiPage, 'voltei')).toBeVisible();

  // The password is set before Ana is blocked, so that her way back has to pass it as well.
  await inChannelMenu(ruiPage, 'Modos do canal', 'Pôr senha');
  await ruiPage.getByRole('textbox', { name: 'Senha para entrar' }).fill('expresso');
  await choose(ruiPage, 'Pôr senha');
  await closed(ruiPage);
  await inMenuOf(ruiPage, ana, 'Bloquear no canal');
  await choose(ruiPage, 'Bloquear no canal');
  await expect(anaPage.getByText(`Você foi bloqueado no #${name}`)).toBeVisible();
  // Choosing her name among the blocked lifts the block; this has to come before she tries to
  // return.
  await inChannelMenu(ruiPage, 'Bloqueados', nick(ana));
  // The first press meets the password and brings up its field, the second one enters with what
  // was typed.
  await button(anaPage, 'Retornar').click();
  await anaPage.getByRole('textbox', { name: 'Senha do canal' }).fill('expresso');
  await button(anaPage, 'Retornar').click();
  await expect(anaPage.getByRole('textbox', { name: 'Mensagem' })).toBeVisible();
});

test('people sort their channels and choose what they hear of them', async ({ browser }) => {
  const { ruiPage: page } = await inChannel(browser);
  await inChannelMenu(page, 'Favoritar');
  await closed(page);
  await inChannelMenu(page, 'Notificações');
  await expectAccessible(page);
  await choose(page, 'Por 8 horas');
  await closed(page);
  // The menu is opened afresh to see that the choice was kept: its row now says 'silenciado'.
  // Escape then clears the way to the button beneath.
  await button(page, 'Mais opções').click();
  await expect(button(page, 'Notificações silenciado')).toBeVisible();
  await page.keyboard.press('Escape');
  await button(page, 'Voltar').click();
  await expect(page.getByText('Favoritos')).toBeVisible();
});

test('a channel is left from the end of its menu, also on a phone that lies on its side', async ({ browser }) => {
  const { anaPage: page } = await inChannel(browser);
  // At a height of 390 the menu doesn't have to fit on the screen, and the click works only if its
  // last row can be scrolled to.
  await page.setViewportSize({ width: 844, height: 390 });
  await inChannelMenu(page, 'Sair do canal');
  await closed(page);
  await expect(page.getByText('Você ainda não está em nenhum canal.')).toBeVisible();
});

test('somebody met in a channel becomes a friend to talk with', async ({ browser }) => {
  const { rui, ana, ruiPage, anaPage } = await inChannel(browser);
  await button(ruiPage, 'Quem está onde').click();
  await expectAccessible(ruiPage);
  await choose(ruiPage, nick(ana));
  await expectAccessible(ruiPage);
  // To somebody who is no friend yet, 'Conversar' offers a friend request. After the request is
  // accepted the same row opens the talk, as the end of the test shows.
  await choose(ruiPage, 'Conversar', 'Enviar pedido de amizade');
  await closed(ruiPage);
  await inMenuOf(anaPage, rui, 'Aceitar amizade');
  await closed(anaPage);
  await inMenuOf(anaPage, rui);
  await button(anaPage, 'Conversar').click();
  await expect(anaPage.getByPlaceholder(`Mensagem para ${nick(rui)}`)).toBeVisible();
});

test('people answer, react to, remember and remove messages', async ({ browser }) => {
  const { ana, rui, anaPage, ruiPage } = await inTalk(browser);
  await write(anaPage, 'cinema às 20h?');

  await sheetOf(ruiPage, 'cinema às 20h?');
  await expectAccessible(ruiPage);
  await choose(ruiPage, 'Reagir com 👍');
  await expect(button(anaPage, `👍 1: ${nick(rui)}`)).toBeVisible();

  await sheetOf(ruiPage, 'cinema às 20h?');
  await choose(ruiPage, 'Responder');
  await closed(ruiPage);
  // Nothing is clicked before typing: choosing to answer has to leave the focus in the message
  // field once the sheet is closed. The line break at the end presses Enter and sends.
  await ruiPage.keyboard.type('fechado\n');
  await expect(message(anaPage, 'fechado').getByRole('button', { name: `Resposta a ${nick(ana)}` })).toBeVisible();

  await sheetOf(ruiPage, 'cinema às 20h?');
  await choose(ruiPage, 'Lembrar-me', 'Amanhã 9h');
  await expect(ruiPage.getByText('Vou te lembrar amanhã 09:00, na Caixa de entrada.')).toBeVisible();
  await ruiPage.keyboard.press('Escape');
  // Asks the server too, so that a notice on the screen alone would not pass.
  expect(await productApi({ api: url }, rui).reminders()).toMatchObject([{ text: `Mensagem de ${nick(ana)}` }]);

  await sheetOf(anaPage, 'cinema às 20h?');
  // Removing takes two presses: the first only changes the row into a request to confirm.
  await choose(anaPage, 'Apagar', 'Toque de novo para apagar');
  await expect(message(ruiPage, 'mensagem apagada')).toBeVisible();

  // Typed as a message, this is a command: it takes the talk off Rui's own list and isn't sent as
  // text.
  await write(ruiPage, '/part');
  await expect(ruiPage.getByText('Esta conversa não está mais na sua lista.')).toBeVisible();
  await button(ruiPage, 'Voltar').click();
  await expect(ruiPage.getByText('Nenhuma conversa ainda.')).toBeVisible();
});

test('what other Matrix apps edit and forward shows as it should', async ({ browser }) => {
  const { rui, anaPage, roomId } = await inChannel(browser);
  const id = await send(rui, roomId, 'às 19h');
  await expect(message(anaPage, 'às 19h')).toBeVisible();
  // A Matrix edit is an event of its own that points at the first one. The body with the asterisk
  // is for apps that know no edits; here the text inside 'm.new_content' has to take the place of
  // the old one.
  await send(rui, roomId, {
    msgtype: 'm.text',
    body: '* às 20h',
    'm.new_content': { msgtype: 'm.text', body: 'às 20h' },
    'm.relates_to': { rel_type: 'm.replace', event_id: id },
  });
  await expect(message(anaPage, 'às 20h')).toContainText('(editada)');
  const forwarded = { sender: rui.userId, room_id: roomId, event_id: id };
  await send(rui, roomId, { msgtype: 'm.text', body: 'levem casaco', [FORWARDED]: forwarded });
  await expect(message(anaPage, 'levem casaco')).toBeVisible();
  // Three events were sent but two messages show, the edited one and the forwarded one: an edit
  // must not stand as a message of its own.
  await expect(anaPage.getByRole('article')).toHaveCount(2);
});
