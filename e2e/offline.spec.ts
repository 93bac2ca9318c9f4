/*
 * Takes the connection, the servers or single scripts away from a running app, and checks what
 * stays readable, what can be sent later, and how the app finds its way back. The tests drive one
 * page or two through the helpers of `people`; a second page stays connected and shows what
 * arrived. Outages come from `setOffline`, which cuts a whole browser context, or from
 * `page.route`, which touches only requests that match.
 */
import { expect, type Page } from '@playwright/test';
import { path } from '../src/api/operation';
import { FORUM_POST } from '../src/community/forum';
import { enter, twoInChannel } from './community';
import {
  adult,
  button,
  field,
  friendsTalk,
  inTalk,
  matrix,
  message,
  nick,
  openAs,
  restart,
  see,
  test,
  toTab,
  write,
} from './people';

/** The texts of the open conversation, without who wrote them and when. */
const texts = (page: Page) =>
  page
    .getByRole('article')
    .evaluateAll((lines) => lines.map((line) => line.ariaLabel?.replace(/^\S+: |, [\d:]+$/g, '')));

test('what is written without a connection waits to be sent again, and comes once', async ({ browser }) => {
  const { anaPage, ruiPage } = await inTalk(browser);
  await write(anaPage, 'entrando no túnel');
  await expect(message(ruiPage, 'entrando no túnel')).toBeVisible();

  await anaPage.context().setOffline(true);
  const waiting = ['me ouve?', 'acho que não', 'já volto'];
  for (const text of waiting) await write(anaPage, text);
  const unsent = anaPage.getByText('não enviada, toque para reenviar');
  await expect(unsent).toHaveCount(3);
  await write(ruiPage, 'te ouço mal');
  await expect(message(ruiPage, 'te ouço mal')).toBeVisible();

  await anaPage.context().setOffline(false);
  // Rui's line has to arrive before the first resend, since the order expected in `talk` puts it
  // ahead of the three that waited.
  await expect(message(anaPage, 'te ouço mal')).toBeVisible();
  for (const [index, text] of waiting.entries()) {
    await message(anaPage, text).click();
    // Counts down 2, 1, 0. Waiting for each step keeps the next click from overtaking the message
    // before it, so the three stay in the order they were written in.
    await expect(unsent).toHaveCount(2 - index);
  }
  const talk = ['entrando no túnel', 'te ouço mal', ...waiting];
  // Compares whole lists, so a message that came twice or in another place fails too.
  for (const page of [anaPage, ruiPage]) await expect.poll(() => texts(page)).toEqual(talk);
});

test('a reload begins with the conversations of before, also while the servers are away', async ({ browser }) => {
  const { rui, anaPage: page, ruiPage } = await inTalk(browser);
  // The page itself still loads, because only addresses with `/_matrix/` or `/v1/` in them are
  // aborted.
  await page.route(/\/(_matrix|v1)\//, (route) => route.abort());
  await restart(page);
  await button(page, nick(rui)).click();
  await write(ruiPage, 'cadê você?');
  await expect(message(page, 'cadê você?')).toBeHidden();
  await page.unrouteAll();
  await expect(message(page, 'cadê você?')).toBeVisible();
});

test('what goes on in a channel is stale only until the first sync is through', async ({ browser }) => {
  const { rui, anaPage: page, roomId, name } = await twoInChannel(browser);
  const { promise: gate, resolve: answer } = Promise.withResolvers<void>();
  // Holds the sync that asks for an answer at once. It goes out only after `answer()`, when the
  // post from below is already in the room, so the empty state before that cannot come from it.
  await page.route(/\/sync\?.*timeout=0/, (route) => gate.then(() => route.continue()));
  await page.reload();
  await enter(page, name);
  await button(page, 'Voz agora').click();
  await see(page, 'Nada acontecendo agora');
  await matrix(rui, 'PUT', path`/rooms/${roomId}/send/${FORUM_POST}/1`, { title: 'Quem vem?', body: 'Sábado.' });
  answer();
  await see(page, 'Quem vem?');
});

test('a tab that cannot be loaded says so, and the chat runs on', async ({ browser }) => {
  const { rui, anaPage, ruiPage } = await inTalk(browser);
  await expect(field(anaPage)).toBeVisible();

  await anaPage.context().setOffline(true);
  await write(anaPage, 'ficou esperando');
  await button(anaPage, 'Voltar').click();
  await toTab(anaPage, 'Você');
  await expect(anaPage.getByRole('alert')).toContainText('Não deu para abrir esta tela.');
  await write(ruiPage, 'cadê você?');

  await anaPage.context().setOffline(false);
  await button(anaPage, 'Tentar de novo').click();
  await expect(button(anaPage, 'Menu')).toBeVisible();
  await toTab(anaPage, 'Conversas');
  await anaPage.getByRole('button', { name: nick(rui) }).click();
  await expect(message(anaPage, 'cadê você?')).toBeVisible();
  await message(anaPage, 'ficou esperando').click();
  await expect(message(ruiPage, 'ficou esperando')).toBeVisible();
});

test('a page from before a release is renewed when it lacks a screen', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  await friendsTalk(ana, rui);
  const page = await openAs(browser, ana);
  await button(page, nick(rui)).click();
  await field(page).fill('meio escrito');
  await button(page, 'Voltar').click();
  const NEWER = '<div id="root"></div><script src="/new.js"></script>';
  // Shared by both routes: scripts fail until `/` was asked for once. That first request gets
  // `NEWER`, later ones the real page, so the reload must not be the first, or it would end on a
  // page without the app.
  let isRenewed = false;
  await page.route('**/*.js', (route) => (isRenewed ? route.fallback() : route.fulfill({ status: 404 })));
  await toTab(page, 'Você');
  await expect(page.getByRole('alert')).toContainText('Não deu para abrir esta tela.');
  await page.route(
    (address) => address.pathname === '/',
    (route) => {
      if (isRenewed) return route.fallback();
      isRenewed = true;
      return route.fulfill({ contentType: 'text/html', body: NEWER });
    },
  );
  // Not awaited yet, because the question must be caught while the click is under way; Playwright
  // dismisses a dialog that nobody listens for.
  const retry = button(page, 'Tentar de novo').click();
  const question = await page.waitForEvent('dialog');
  expect(question.type()).toBe('beforeunload');
  const reloaded = page.waitForEvent('load');
  await question.accept();
  await Promise.all([retry, reloaded]);
  await toTab(page, 'Você');
  await expect(button(page, 'Menu')).toBeVisible();
});
