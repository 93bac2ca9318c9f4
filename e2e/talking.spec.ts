/*
 * Follows conversations between people from both ends: typing, delivery and reading, encryption,
 * threads, time zones and a page changed by a translator. What one person does on a page, or
 * through `matrix` and `send` straight at the server, has to show up on the other's page. A person
 * who only has to act needs no browser, so the last two tests open just the page that is watched.
 * The rooms are made first and the pages after, and a conversation stays closed for as long as its
 * unread state is being checked.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { path } from '../src/api/operation';
import { expectAccessible, expectSpoken } from './accessible';
import {
  adult,
  button,
  encryptedRoom,
  field,
  friendsTalk,
  matrix,
  message,
  nick,
  openAs,
  openInTurn,
  send,
  test,
  textbox,
  write,
} from './people';

/**
 * Exact, so 'Conversas' doesn't match 'Conversas, 1 não lida'; finding it later means that the
 * count is gone.
 */
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true });

test('friends see how far their messages got, and nobody else reads them', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const roomId = await friendsTalk(ana, rui);
  const [anaPage, ruiPage] = await openInTurn(browser, [ana, rui]);
  await button(anaPage, nick(rui)).click();
  // Matches just the start of the label, because the rest changes with unread messages and
  // mentions.
  const row = button(ruiPage, new RegExp(`^${nick(ana)}`));
  // Types one more letter in each round, since a typing notice passes and a single one could be
  // missed.
  await expect(async () => {
    await field(anaPage).pressSequentially('a');
    await expect(row).toContainText('está digitando…', { timeout: 1000 });
  }).toPass();

  await write(anaPage, `chega às 8, @${nick(rui)}? https://vorla.app/mapa`);
  await expect(anaPage.getByRole('img', { name: 'Recebida' })).toBeVisible();
  // Rui hasn't opened the conversation yet, so the message counts as unread. Opening the row below
  // is what turns 'Recebida' into 'Lida' for Ana.
  await expect(button(ruiPage, `${nick(ana)}, 1 não lida, menciona você`)).toBeVisible();
  await expect(tab(ruiPage, 'Conversas, 1 não lida')).toBeVisible();
  await row.click();
  await expect(anaPage.getByRole('img', { name: 'Lida' })).toHaveCount(2);
  const link = ruiPage.getByRole('link', { name: 'https://vorla.app/mapa' });
  await expect(link).toHaveAttribute('href', 'https://vorla.app/mapa');
  await expect(link).toHaveAttribute('rel', /noopener/);

  // Listening starts together with the writing: an announcement may be gone by the time the
  // message is seen.
  await Promise.all([expectSpoken(anaPage, `${nick(rui)}: chego`), write(ruiPage, 'chego')]);
  await expect(message(anaPage, 'chego')).toBeVisible();
  await expect(anaPage.getByText('cifrada de ponta a ponta')).toBeVisible();
  await button(ruiPage, 'Voltar').click();
  await expect(tab(ruiPage, 'Conversas')).toBeVisible();
  // Asks the server for the room's events, newest first, as it keeps them. The event type is
  // readable even where the content isn't, so two `m.room.encrypted`, one from each person, and no
  // `m.room.message` show that neither text was sent in the clear.
  const { chunk } = await matrix(ana, 'GET', path`/rooms/${roomId}/messages?dir=b&limit=100`);
  const types = chunk.map(({ type }: { type: string }) => type);
  expect(types.filter((type: string) => type === 'm.room.encrypted')).toHaveLength(2);
  expect(types).not.toContain('m.room.message');
});

test('people talk in the threads of a group', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  await friendsTalk(ana, rui);
  await encryptedRoom(ana, [rui], { name: 'Viagem' });
  const [anaPage, ruiPage] = await openInTurn(browser, [ana, rui]);
  for (const page of [anaPage, ruiPage]) await button(page, /^Viagem/).click();

  await write(anaPage, 'quem leva a barraca?');
  // Holding the button down for 500 ms makes this a long press, which brings up the actions for
  // the message.
  await message(ruiPage, 'quem leva a barraca?').click({ delay: 500 });
  await ruiPage.getByRole('button', { name: 'Abrir fio' }).click();
  await expect(ruiPage.getByText('nenhuma resposta ainda')).toBeVisible();
  await write(ruiPage, 'eu levo');
  await button(anaPage, 'Abrir o fio, 1 resposta no fio').click();
  await expect(message(anaPage, 'eu levo')).toBeVisible();
  // The command itself isn't shown, but the line counts as a reply: with 'eu levo' the thread has
  // 2.
  await write(anaPage, '/me leva a lanterna');
  await expect(message(ruiPage, 'leva a lanterna')).toBeVisible();
  await expect(ruiPage.getByText('2 respostas')).toBeVisible();
  await expectAccessible(ruiPage);
  // This command sends nothing. It opens the poll form with the rest of the line as the question,
  // and leaving the form has to be confirmed.
  await write(anaPage, '/enquete Saímos às 8h?');
  await expect(textbox(anaPage, 'Pergunta')).toHaveValue('Saímos às 8h?');
  await anaPage.keyboard.press('Escape');
  await button(anaPage, 'Descartar').click();

  await button(anaPage, 'Voltar').click();
  // Back in the group, the reply must stay inside its thread and not appear among the messages.
  await expect(message(anaPage, 'eu levo')).toHaveCount(0);
  await message(anaPage, 'quem leva a barraca?').click({ delay: 500 });
  await button(anaPage, 'Responder').click();
  await write(anaPage, '/me olha a previsão');
  await expect(message(anaPage, 'olha a previsão')).toBeVisible();
  await expect(anaPage.getByRole('img', { name: `Lida por ${nick(rui)}` })).toBeVisible();
});

test('all times are those of where a traveller is', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const invite = [ana.userId];
  // Ana leaves this invitation unanswered, so it is shown as a contact request. The group below is
  // joined, which gives the second place where a time is shown.
  await matrix(rui, 'POST', '/createRoom', { invite, is_direct: true, preset: 'trusted_private_chat' });
  const { room_id } = await matrix(rui, 'POST', '/createRoom', { name: 'Viagem', preset: 'public_chat' });
  await matrix(ana, 'POST', path`/join/${room_id}`);
  await send(rui, room_id, 'boa viagem');
  const page = await openAs(browser, ana);
  // The time zone of an open page can be changed only through Chromium's own protocol;
  // Playwright's option is fixed when the context is made.
  const devtools = await page.context().newCDPSession(page);
  const flyTo = async (timezoneId: string) => {
    await devtools.send('Emulation.setTimezoneOverride', { timezoneId });
    // The phone comes out of the pocket.
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  };
  // Sets the first zone itself, so the result doesn't depend on that of the machine. Lisbon is
  // three or four hours ahead of São Paulo: 15:10 has to become 18:10 or 19:10, without a reload.
  const expectOtherTime = async (place: Locator) => {
    const time = place.getByText(/\d\d:\d\d|ontem/).last();
    await flyTo('America/Sao_Paulo');
    const before = (await time.textContent())!;
    await flyTo('Europe/Lisbon');
    await expect(time).not.toHaveText(before);
  };
  await expectOtherTime(page.getByRole('group', { name: 'Pedido de contato' }));
  await button(page, /^Viagem/).click();
  await expectOtherTime(page.getByRole('region', { name: 'Mensagens' }));
});

/** Does to the page what a browser's translator does: an element takes the place of each text, also of later ones. */
function translate(): void {
  // Collects the texts before it replaces any, since taking the current node out of the page would
  // end the walk. Texts already inside a `font` are passed over.
  const swap = () => {
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    const texts: Text[] = [];
    while (walker.nextNode()) texts.push(walker.currentNode as Text);
    for (const text of texts.filter(({ parentElement }) => parentElement?.localName !== 'font'))
      text.replaceWith(Object.assign(document.createElement('font'), { textContent: text.data }));
  };
  // The swap itself sets this off again. The second pass finds every text in a `font` and changes
  // nothing, which ends the loop.
  new MutationObserver(swap).observe(document.body, { childList: true, subtree: true, characterData: true });
  swap();
}

test.describe('in a browser that speaks English', () => {
  // Replaces the Portuguese locale of the configuration for this group, though the texts awaited
  // stay Portuguese.
  test.use({ locale: 'en-US' });

  test('a translated page goes on telling what is new', async ({ browser }) => {
    const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
    const roomId = await friendsTalk(ana, rui);
    await matrix(rui, 'POST', path`/join/${roomId}`);
    const type = (typing: boolean) =>
      matrix(rui, 'PUT', path`/rooms/${roomId}/typing/${rui.userId}`, { typing, timeout: 60_000 });
    const page = await openAs(browser, ana);
    const row = button(page, new RegExp(`^${nick(rui)}`));
    await expect(row).toBeVisible();
    // Runs inside the page, so `translate` can use nothing from outside its own body. From now on
    // the text nodes that the app made are out of the page, and writing to those would change
    // nothing visible.
    await page.evaluate(translate);
    // Two rounds, so the row has to go from typing to message and back again after it was
    // translated.
    for (const text of ['oi', 'tudo bem?']) {
      await type(true);
      await expect(row).toContainText('está digitando…');
      await send(rui, roomId, text);
      await type(false);
      await expect(row).toContainText(text);
    }
  });
});
