/*
 * Signs people in and out through the browser and checks which session is left afterwards, in the
 * page, in its storage and on the server. Accounts are made over the API, then enter fills in the
 * form, and the small helpers tell whether the page shows an error, the chats or the landing
 * screen. Several tests watch for the logout request, because a session begun with a correct
 * password has to be ended when the sign-in does not go through. Tabs of one browser context share
 * their storage, which the last tests build on.
 */
import { expect, type Page, test } from '@playwright/test';
import { stepAt, totp } from '../server/product/account/totp';
import { otherDevice, type Person } from '../server/testing';
import { SegundoFatorApi } from '../src/api/secondFactor';
import { localpart } from '../src/text/nick';
import { expectAccessible } from './accessible';
import { adult, button, matrix, openAs, startAs, toMenu, toTab, toTalks } from './people';

const url = process.env.APP!;

/**
 * Filtered by text, since more than one alert may be on the page at a time.
 */
const alert = (page: Page, text: string) => expect(page.getByRole('alert').filter({ hasText: text })).toBeVisible();
const inside = (page: Page) => expect(page.getByRole('tab', { name: 'Conversas' })).toBeVisible();
const landing = (page: Page) => expect(page.getByText('Entre na')).toBeVisible();

/** Types nick and password and sends them, by keyboard alone once the form is open. */
async function enter(page: Page, { userId, password }: Pick<Person, 'userId' | 'password'>): Promise<void> {
  await page.getByRole('textbox', { name: 'Apelido' }).fill(localpart(userId));
  // One Tab has to lead from the nick straight to the password; another focusable element in
  // between would receive the password instead.
  await page.keyboard.press('Tab');
  await page.keyboard.type(password);
  await page.keyboard.press('Enter');
}

test('a wrong password is refused, the right one stays after a reload, and signing out ends it', async ({ page }) => {
  const ana = await adult();
  await page.goto(url);
  await button(page, 'Já tenho conta').click();
  await enter(page, { ...ana, password: 'errada' });
  await alert(page, 'Apelido ou senha não conferem.');
  // A leading space and capitals, as a phone keyboard may add them, must not keep the right
  // password from working.
  await enter(page, { ...ana, userId: ` ${ana.userId.toUpperCase()}` });
  await inside(page);

  await page.reload();
  await toMenu(page);
  // The handler never answers, so the logout request hangs. Signing out has to finish on the
  // device without waiting for the server, and the reload shows that nothing was left in storage.
  await page.route('**/logout', () => {});
  await button(page, 'Sair desta conta').click();
  await landing(page);
  await page.reload();
  await landing(page);
});

test('an account with two-step verification wants its code, and takes a recovery code in its place', async ({
  page,
}) => {
  const ana = await adult();
  const factor = new SegundoFatorApi(url, () => ana.accessToken);
  const { secret } = await factor.iniciar();
  // Uses the code of the step before, so that the code of the present step has not been spent when
  // the sign-in below needs one.
  const { recoveryCodes } = await factor.ativar(totp(secret, stepAt(Date.now()) - 1));
  await page.goto(url);
  await button(page, 'Já tenho conta').click();

  // Stands for a network that answers with its own web page: the status is a success but the body
  // is no JSON. It has to count as no connection, not as "no second step needed".
  await page.route('**/2fa/exigido*', (route) => route.fulfill({ body: '<html>Bem-vindo ao hotel' }), { times: 1 });
  await enter(page, ana);
  await alert(page, 'Sem conexão com o servidor. Tente de novo.');
  await enter(page, ana);
  const code = page.getByRole('textbox', { name: 'Código' });
  await expect(code).toBeFocused();
  await code.fill('12345');
  await button(page, 'Entrar').click();
  await alert(page, 'Digite os 6 dígitos do app autenticador ou um código de recuperação.');
  await page.keyboard.press('Escape');
  await button(page, 'Entrar com apelido e senha').click();
  // The password was already accepted, so a session exists on the server although the code is
  // missing. Cancelling has to end it, and the status 200 proves that the server did so.
  const ended = page.waitForRequest((request) => request.url().endsWith('/logout'));
  await button(page, 'Cancelar').click();
  expect((await (await ended).response())?.status()).toBe(200);
  await expect(page.getByRole('textbox', { name: 'Apelido' })).toHaveValue(localpart(ana.userId));

  await enter(page, ana);
  // Puts a space after the third digit, turning 123456 into "123 456", the way authenticator apps
  // show it.
  await code.fill(totp(secret).replace(/^.../, '$& '));
  await page.keyboard.press('Enter');
  await inside(page);
  await toMenu(page);
  await button(page, 'Sair desta conta').click();

  await button(page, 'Já tenho conta').click();
  await enter(page, ana);
  // Recovery codes contain letters, so the field switches its keyboard. The typing goes on without
  // a click, which needs the focus to be back in the field, and the capitals must not matter.
  await button(page, 'Usar letras').click();
  await expect(code).toHaveAttribute('inputmode', 'text');
  await page.keyboard.type(recoveryCodes[0]!.toUpperCase());
  await page.keyboard.press('Enter');
  await inside(page);
});

test('a provider signs people on, whose way back leaves no token behind', async ({ page }) => {
  // The first request to this address fails, and the provider buttons have to be there and work
  // all the same.
  await page.route('**/v3/login', (route) => route.abort(), { times: 1 });
  await page.goto(url);
  await button(page, 'Entrar com Apple').click();
  await alert(page, 'Entrar com Apple ainda não está ativo neste servidor.');
  await button(page, 'Entrar com Google').click();
  // The time in base 36 makes a fresh name for the run, so the provider brings somebody without an
  // account, who is then asked for a birth date.
  await page.getByLabel('Seu nome').fill(`zoe${Date.now().toString(36)}`);
  await page.getByRole('button', { name: 'Entrar' }).click();
  await expect(page.getByText('Quando você nasceu?')).toBeVisible();
  expect(page.url()).not.toContain('loginToken');
});

test('a link with a login token that nobody asked for signs nobody in by itself', async ({ page, request }) => {
  // The return address has a query of its own and is therefore encoded; otherwise its parameter
  // could be read as part of the outer address.
  const way = `${url}/_matrix/client/v3/login/sso/redirect/google?redirectUrl=${encodeURIComponent(`${url}/?a=1`)}`;
  const form = { name: `eva${Date.now().toString(36)}` };
  // Sends the provider's form outside the page and does not follow the redirect, because the link
  // with the token is in the Location header. The page that opens it has not asked for a sign-in.
  const link = (await request.post(way, { form, headers: { origin: url }, maxRedirects: 0 })).headers().location!;

  await page.goto(link);
  const question = page.getByRole('dialog', { name: 'Entrar com o acesso que este link trouxe?' });
  await question.getByRole('button', { name: 'Agora não' }).click();
  await landing(page);
  // The token is gone from the address, while the parameter that was there before stays.
  expect(page.url()).toBe(`${url}/?a=1`);
  // Opening the refused link once more must neither ask again nor sign in.
  await page.goto(link);
  await landing(page);
  await expect(question).toBeHidden();
  await expect(button(page, 'Entrar com Google')).toBeEnabled();
});

test('a server that is away is told of, and a sign-in that can not be checked is ended', async ({ page }) => {
  const ana = await adult();
  await page.goto(url);
  await button(page, 'Já tenho conta').click();
  await page.route('**/_matrix/**', (route) => route.abort());
  await enter(page, ana);
  await alert(page, `Sem conexão com ${url}.`);

  await page.unroute('**/_matrix/**');
  // The password passes now, but whether a second step is needed can not be found out. Letting the
  // person in would skip that step, so the new session is ended and the error shown.
  await page.route('**/v1/2fa/**', (route) => route.abort());
  const ended = page.waitForRequest((request) => request.url().endsWith('/logout'));
  await enter(page, ana);
  expect((await (await ended).response())?.status()).toBe(200);
  await alert(page, 'Sem conexão com o servidor. Tente de novo.');

  await page.unroute('**/v1/2fa/**');
  await enter(page, ana);
  await inside(page);
});

test('the terms can be read before there is an account', async ({ page }) => {
  await page.goto(url);
  await expectAccessible(page);
  await button(page, 'Criar conta').click();
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Termos de Uso' }).press('Enter');
  await expect(page.getByRole('group', { name: 'Termos de Uso', exact: true })).toBeVisible();
  await expectAccessible(page);
  await button(page, 'Voltar').click();
  // Going back from the terms returns to the form for a new account, not to the landing screen.
  await expect(page.getByRole('textbox', { name: 'Senha' })).toBeVisible();
});

test('a sign-in that was ended elsewhere leads back to the start, while it runs or after a reload', async ({
  browser,
}) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const page = await openAs(browser, ana);
  await inside(page);
  // A second session of the same account, since the first one's token no longer works after the
  // logout below.
  const phone = await otherDevice(ana);
  await Promise.all([matrix(ana, 'POST', '/logout'), matrix(rui, 'POST', '/logout')]);
  // Ends the pending long poll of the sync.
  await matrix(phone, 'PUT', `/user/${ana.userId}/account_data/test`);
  // The list is built before the loop runs: the first page was open when its session ended, the
  // second starts with one that has already ended. Both have to show the message and drop the
  // stored session.
  for (const ended of [page, await startAs(browser, rui)]) {
    await alert(ended, 'Esta sessão foi encerrada. Entre de novo.');
    expect(await ended.evaluate(() => localStorage['bv.session'])).toBeUndefined();
    await ended.context().close();
  }
});

test('a tab that stands at the sign-in goes on with what another tab has signed in', async ({ page, context }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  // The three tabs are brought to the form before anybody signs in, so none of them has read a
  // stored session yet.
  const [other, third] = [await context.newPage(), await context.newPage()];
  for (const tab of [page, other, third]) {
    await tab.goto(url);
    await button(tab, 'Já tenho conta').click();
  }
  await enter(page, ana);
  await inside(page);
  const isAna = async (tab: Page) => {
    await toTab(tab, 'Você');
    await expect(tab.getByText(localpart(ana.userId)).first()).toBeVisible();
  };

  await test.step('when somebody signs in there as well', async () => {
    // Rui's password is right, but the browser already holds ana's session. His new one is ended
    // on the server and the tab goes on as ana.
    const ended = other.waitForRequest((request) => request.url().endsWith('/logout'));
    await enter(other, rui);
    expect((await (await ended).response())?.status()).toBe(200);
    await isAna(other);
  });
  await test.step('when it comes to the front', async () => {
    // Sends the event by hand, as the browser does when a tab is shown or hidden; the tab then
    // picks up the session that another one stored.
    await third.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    await isAna(third);
  });
});

test('a start says what it waits for: its code, the server, another tab', async ({ page, context }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  await page.goto(url);
  // Puts a session where the app looks for it at its start. The value is passed as an argument
  // because the function runs in the page and can not see the test's variables.
  await page.evaluate((creds) => localStorage.setItem('bv.session', creds), JSON.stringify(ana));
  // Two failures are laid over each other: the app's code can not be loaded, and the server does
  // not answer. Lifting the first alone lets the chats open and brings the message about the
  // second into view.
  await page.route(/openAccount/, (route) => route.abort());
  await page.route(/_matrix/, (route) => route.abort());
  await page.reload();
  await alert(page, 'Não deu para abrir o Vorla.');
  await page.unroute(/openAccount/);
  await button(page, 'Tentar de novo').click();
  await toTalks(page);
  await expect(page.getByText('Sem conexão com o servidor. Tentando de novo…')).toBeVisible();
  await page.unroute(/_matrix/);

  // The tab opened last takes over and the first one pauses, which is why its message is expected
  // before anything is clicked there.
  const other = await context.newPage();
  await other.goto(url);
  await alert(page, 'O Vorla está aberto em outra aba.');
  await toMenu(other);
  await button(other, 'Sair desta conta').click();
  await button(other, 'Já tenho conta').click();
  await enter(other, rui);
  await inside(other);
  // Meanwhile the account was changed in the other tab. Taking over has to read the stored session
  // afresh and show rui, not ana, whom this tab had open, and now the other tab pauses.
  await button(page, 'Usar aqui').click();
  await toTab(page, 'Você');
  await expect(page.getByText(localpart(rui.userId)).first()).toBeVisible();
  await alert(other, 'O Vorla está aberto em outra aba.');
});
