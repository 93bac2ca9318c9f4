/*
 * Takes new accounts through the steps between registering and the app: name, photo, interests and
 * birth date. The first test stops at each step to try wrong input and a lost reply, and then asks
 * the server what it has stored. The others hurry to the age step, where the birth year or a
 * useless answer from the server decides how it ends. Each test registers an account of its own,
 * and the helpers rely on the step at which register leaves the page.
 */
import { expect, type Page, test } from '@playwright/test';
import { PICTURES, paint } from '../server/demo/pictures';
import { expectAccessible } from './accessible';
import { choose } from './photos';

/**
 * Has to be set in the environment. The exclamation mark satisfies the type checker but checks
 * nothing at run time.
 */
const url = process.env.APP!;
/**
 * Birth years are counted back from it, with 1 January as the day: that birthday has passed
 * whenever the test runs, so thisYear - 15 makes somebody of 15.
 */
const thisYear = new Date().getFullYear();

const heading = (page: Page, name: string) => expect(page.getByRole('heading', { name, exact: true })).toBeVisible();
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

async function register(page: Page): Promise<string> {
  // The time alone could be the same in two workers that run side by side, so the worker's index
  // is added.
  const nick = `lia${Date.now().toString(36)}${test.info().workerIndex}`;
  await page.goto(url);
  await press(page, 'Criar conta');
  await page.getByRole('textbox', { name: 'Apelido' }).fill(nick);
  await page.getByRole('textbox', { name: 'Senha' }).fill('segredo de teste');
  await page.keyboard.press('Enter');
  // Seeing the name step means that the account exists, and it is where bornIn starts.
  await heading(page, 'Como você quer ser chamado?');
  return nick;
}

/** Goes on to the age step and gives a birth date of that year. */
async function bornIn(page: Page, year: number): Promise<void> {
  // Keeps the suggested name, then skips the photo and the interests.
  await press(page, 'Continuar');
  await press(page, 'Pular');
  await press(page, 'Pular');
  await page.getByRole('textbox', { name: 'Dia do nascimento' }).click();
  // Typed in one run from the day field on, such as 01012010: the focus has to move on to month
  // and year by itself.
  await page.keyboard.type(`0101${year}`);
  await page.keyboard.press('Enter');
}

test('a new account gets its name, photo, interests and age band', async ({ page, request }) => {
  const nick = await register(page);
  await expectAccessible(page);
  await page.getByRole('textbox', { name: 'Nome de exibição' }).fill('Lia 2');
  await press(page, 'Continuar');
  await expect(page.getByRole('alert')).toHaveText('O apelido não pode ter espaço.');
  await page.getByRole('textbox', { name: 'Nome de exibição' }).fill('Maria-da-Conceicao-Lia');
  // 22 characters went in and 20 are left: a long name is cut, whereas one with a space is
  // refused.
  await expect(page.getByRole('textbox', { name: 'Nome de exibição' })).toHaveValue('Maria-da-Conceicao-L');
  await page.getByRole('textbox', { name: 'Nome de exibição' }).fill('Lia');
  await page.keyboard.press('Enter');

  const gallery = page.getByRole('button', { name: 'Escolher da galeria' });
  // The name and the type both claim a PNG, so the bytes themselves must give the file away.
  await choose(gallery, { name: 'foto.png', mimeType: 'image/png', buffer: Buffer.from('no picture') });
  await expect(page.getByRole('alert')).toHaveText('Escolha uma imagem (PNG, JPG, WebP ou GIF).');
  await choose(gallery, { name: 'foto.png', mimeType: 'image/png', buffer: paint(PICTURES[0]!) });
  await expect(page.getByRole('img', { name: 'Prévia da foto' })).toBeVisible();
  await press(page, 'Usar esta foto');
  await press(page, 'Games');
  await press(page, 'Livros');
  // The server does store the interests, but the page sees a failure. Trying again must then work
  // on what is already stored.
  await page.route('**/app.vorla.interests', (route) => route.fetch().then(() => route.abort()));
  await press(page, 'Continuar');
  await expect(page.getByRole('alert')).toContainText('sem conexão');
  await page.unroute('**/app.vorla.interests');
  await press(page, 'Continuar');

  // Pressed on the age step with no date given.
  await press(page, 'Continuar');
  await expect(page.getByRole('alert')).toHaveText('Informe sua data de nascimento.');
  await page.getByRole('textbox', { name: 'Dia do nascimento' }).click();
  await page.keyboard.type(`0101${thisYear - 30}`);
  await expect(page.getByText('Sua faixa: 18+')).toBeVisible();
  await expectAccessible(page);
  await page.keyboard.press('Enter');
  await press(page, 'Agora não');
  await press(page, 'Entrar no Vorla');
  await expect(page.getByRole('tab', { name: 'Conversas' })).toBeVisible();

  // The session gives the id and the token with which the test asks the server directly, past
  // anything that the page may merely be showing.
  const { userId, accessToken } = await page.evaluate(() => JSON.parse(localStorage['bv.session']));
  const account = `${url}/_matrix/client/v3`;
  const headers = { authorization: `Bearer ${accessToken}` };
  const profile = await request.get(`${account}/profile/${userId}`, { headers });
  expect(await profile.json()).toMatchObject({ displayname: 'Lia', avatar_url: expect.stringMatching(/^mxc:/) });
  const interests = await request.get(`${account}/user/${userId}/account_data/app.vorla.interests`, { headers });
  // Exactly the two choices, though they were sent twice.
  expect(await interests.json()).toEqual({ ids: ['games', 'livros'] });
  // The display name became 'Lia', but the id still holds the nick chosen at registration.
  expect(userId).toContain(nick);
});

test('an account of 13 to 17 years waits for its guardian, and can be in the app meanwhile', async ({ page }) => {
  await register(page);
  // Turns 15 this year, in the middle of the band that needs a guardian.
  await bornIn(page, thisYear - 15);
  await press(page, 'Agora não');
  await expect(page.getByText('Esperando um responsável')).toBeVisible();
  await press(page, 'Entrar no Vorla');
  await expect(page.getByRole('tab', { name: 'Conversas' })).toBeVisible();
});

test('nobody under 13 gets in, after a restart neither', async ({ page }) => {
  await register(page);
  await bornIn(page, thisYear - 10);
  await heading(page, 'Ainda não dá para usar o Vorla');
  // The refusal has to outlast the page's memory, or a reload would be a way round it.
  await page.reload();
  await heading(page, 'Ainda não dá para usar o Vorla');
  // Signing out is the one button, so there is no way back to the date.
  await expect(page.getByRole('button')).toHaveCount(1);
  await press(page, 'Sair');
  await expect(page.getByText('Entre na')).toBeVisible();
});

test('the age can wait while the server is away, and is asked for at the next start', async ({ page }) => {
  await register(page);
  // A reply does come, but with null in place of an age. The page must treat it like a missing
  // connection and offer to go on without.
  await page.route('**/v1/me/age', (route) => route.fulfill({ json: null }));
  await press(page, 'Continuar');
  await press(page, 'Pular');
  await press(page, 'Pular');
  await expect(page.getByText('Sem conexão com o servidor agora.')).toBeVisible();
  await press(page, 'Fazer depois');
  await expect(page.getByRole('tab', { name: 'Conversas' })).toBeVisible();
  // Lifted before the reload, so that the next start gets a real answer and asks for the date that
  // was put off.
  await page.unroute('**/v1/me/age');
  await page.reload();
  await heading(page, 'Quando você nasceu?');
  await expect(page.getByRole('button', { name: 'Sair' })).toBeVisible();
});
