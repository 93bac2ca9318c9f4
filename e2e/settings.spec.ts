/*
 * Changes settings in the browser and reopens the screens to see what was kept. A test starts on
 * one setting through openSetting and moves on with again, which makes the page show stored values
 * and not just the last click. Some answers are delayed or cut off on purpose, to show that quick
 * choices do not undo each other and that a failed one can be repeated. Where the outcome depends
 * on the server, data is put there directly.
 */
import { expect, type Page, type Route } from '@playwright/test';
import { productApi } from '../server/testing';
import { WRITE_COLOR_EVENT } from '../src/text/format';
import { localpart } from '../src/text/nick';
import { expectAccessible } from './accessible';
import { again, openSetting } from './openSetting';
import { adult, button, holdBack, matrix, test } from './people';

const url = process.env.APP!;

/**
 * The same choices, such as "Público", stand in several groups on one screen, so the group has to
 * narrow the search first.
 */
const option = (page: Page, group: string, name: string) =>
  page.getByRole('radiogroup', { name: group }).getByRole('radio', { name });

test('privacy, colours and groupings are kept', async ({ browser }) => {
  // Triples the time limit, as this one test walks through several screens and waits for held
  // answers.
  test.slow();
  const { page } = await openSetting(browser, 'Privacidade');
  const asks = page.getByRole('switch', { name: 'Perguntar antes de receber mensagens diretas' });
  const byMail = page.getByRole('switch', { name: 'Pelo e-mail' });
  const byPhone = page.getByRole('switch', { name: 'Pelo telefone' });
  await expect(asks).toBeChecked();
  const { promise: answered, resolve: answer } = Promise.withResolvers<void>();
  // The server gets the request at once and does the work; only its answer waits until answer() is
  // called. The second switch is thus clicked while the page does not yet know how the first one
  // went.
  const late = async (route: Route) => {
    const response = await route.fetch();
    await answered;
    await route.fulfill({ response });
  };
  await page.route('**/v1/me/busca', late, { times: 1 });
  await byMail.click();
  await byPhone.click();
  answer();
  await asks.click();
  // Listening starts before the click that causes the request. Inside this function "answer" is
  // the response and hides the function of that name above.
  const colored = page.waitForResponse(
    (answer) => answer.url().endsWith(WRITE_COLOR_EVENT) && answer.request().method() === 'PUT',
  );
  await page.getByRole('radio', { name: 'rosa', exact: true }).click();
  await expect(asks).not.toBeChecked();
  await expect(byPhone).toBeChecked();
  await expect(page.getByRole('radio', { name: 'rosa', exact: true })).toBeChecked();
  // The radio can look chosen before the server has the colour, so the stored write is awaited
  // before the screen is opened again.
  await colored;
  // The stored choices are still on their way when another one is made.
  await holdBack(page, '**/v1/me/busca');
  await again(page, 'Privacidade');
  await expect(asks).not.toBeChecked();
  await page.getByRole('switch', { name: 'Pelo apelido' }).click();
  // The click on another switch came before the stored choices did, and must not have reset the
  // e-mail one that was set earlier.
  await expect(byMail).toBeChecked();
  await expect(page.getByRole('radio', { name: 'rosa', exact: true })).toBeChecked();

  await again(page, 'Privacidade das publicações');
  await expect(option(page, 'Story', 'Público')).toBeChecked();
  // The promise hands over the held request itself, so the choice for "Live" is made while the one
  // for "Story" has not reached the server. Both have to be there after reopening, and the
  // untouched group keeps "Público".
  const { promise: saving, resolve: hold } = Promise.withResolvers<Route>();
  await page.route('**/v1/me/privacy', hold, { times: 1 });
  await option(page, 'Story', 'Somente amigos').click();
  await option(page, 'Live', 'Amigos e seguidores').click();
  await (await saving).continue();
  await expect(option(page, 'Live', 'Amigos e seguidores')).toBeChecked();
  await again(page, 'Privacidade das publicações');
  await expect(option(page, 'Story', 'Somente amigos')).toBeChecked();
  await expect(option(page, 'Live', 'Amigos e seguidores')).toBeChecked();
  await expect(option(page, 'Publicação', 'Público')).toBeChecked();

  await again(page, 'Pessoas nos canais');
  // With saving cut off, the choice ends in an error. The same radio is clicked again once
  // requests pass, so a failed choice must not block its own repetition.
  await page.route('**/account_data/**', (route) => route.abort());
  await page.getByRole('radio', { name: 'Por cargo' }).click();
  await expect(page.getByRole('alert')).toContainText('sem conexão');
  await page.unroute('**/account_data/**');
  await page.getByRole('radio', { name: 'Por cargo' }).click();
  await page.keyboard.press('Escape');
  // The list shows the chosen value beside the setting's name, before the screen itself is
  // reopened.
  await expect(button(page, 'Pessoas nos canais Por cargo')).toBeVisible();
  await again(page, 'Pessoas nos canais');
  await expect(page.getByRole('radio', { name: 'Por cargo' })).toBeChecked();
});

test('apps are installed, outside apps lose their access, and blocked people are let go', async ({ browser }) => {
  const ana = await adult('ana');
  const rui = await adult('rui');
  // A block has two halves: the Matrix ignore list and the product's own record, which carries the
  // reason "spam". Both are written before the page opens, because the entry is looked up by its
  // count, "Bloqueados 1".
  await matrix(ana, 'PUT', `/user/${ana.userId}/account_data/m.ignored_user_list`, {
    ignored_users: { [rui.userId]: {} },
  });
  await productApi({ api: url }, ana).registrarBloqueio(rui.userId, 'spam');
  const { page } = await openSetting(browser, 'Bloqueados 1', ana);
  await expect(page.getByText(/^bloqueado em .* · spam$/)).toBeVisible();
  // Unblocking fails while the ignore list can not be written, and the person has to stay in the
  // list so that the button can be pressed again.
  await page.route('**/m.ignored_user_list', (route) => route.abort());
  await button(page, `Desbloquear ${localpart(rui.userId)}`).click();
  await expect(page.getByRole('alert')).toContainText('sem conexão');
  await page.unroute('**/m.ignored_user_list');
  await button(page, `Desbloquear ${localpart(rui.userId)}`).click();
  await expect(page.getByText('Ninguém bloqueado.')).toBeVisible();

  await again(page, 'Apps instalados');
  await button(page, 'Tirar Agendar da minha conta').click();
  await expect(page.getByText('Agendar tirado da sua conta.')).toBeVisible();
  // Reopening shows that the removal was stored: the app is now offered for installing.
  await again(page, 'Apps instalados');
  await button(page, 'Instalar Agendar').click();
  await button(page, 'Instalar para mim').click();
  await expect(button(page, 'Tirar Agendar da minha conta')).toBeVisible();

  await again(page, 'Apps com acesso');
  await expect(page.getByText('Nenhum app de fora tem acesso à sua conta.')).toBeVisible();
});

test('aliases are made and taken away', async ({ browser }) => {
  const { page } = await openSetting(browser, 'Aliases');
  await button(page, 'Novo alias').click();
  const command = page.getByRole('textbox', { name: 'Comando do alias' });
  await page.getByRole('textbox', { name: 'Texto do alias' }).fill('Ação!');
  // The command is made from the text: "Ação!" loses its accents, its capital and the exclamation
  // mark and becomes /acao.
  await expect(command).toHaveValue('/acao');
  await command.fill('/me');
  await expect(page.getByRole('alert')).toHaveText('/me já é um comando do app; escolha outro nome');
  await expect(button(page, 'Salvar alias')).toBeDisabled();
  // Once the command has been written by hand, a new text no longer replaces it: "HAHA" leaves it
  // alone, and just the capital is lowered, giving /risada.
  await command.fill('/Risada');
  await page.getByRole('textbox', { name: 'Texto do alias' }).fill('HAHA');
  await expect(command).toHaveValue('/risada');
  await button(page, 'Salvar alias').click();
  // /hua was not made in this test, yet it can be deleted like one's own, and must stay away after
  // reopening.
  await button(page, 'Apagar /hua').click();
  await expect(button(page, 'Apagar /hua')).toBeHidden();

  await again(page, 'Aliases');
  await expect(page.getByText('Meus aliases')).toBeVisible();
  await expect(page.getByText('HAHA', { exact: true })).toBeVisible();
  await expect(button(page, 'Apagar /hua')).toBeHidden();
  await button(page, 'Apagar /risada').click();
  // The heading goes away with the last alias of one's own.
  await expect(page.getByText('Meus aliases')).toBeHidden();
});

test('the help tells what to type and leads to the staff', async ({ browser }) => {
  const { page, who } = await openSetting(browser, 'Ajuda, atalhos e comandos');
  await expectAccessible(page);
  // Pairs a tab with a text that has to show once the tab is open.
  for (const [tab, text] of [
    ['Comandos', '/join #canal [senha]'],
    ['Modos', 'voz: Pode falar mesmo com o canal moderado (+m).'],
    ['Cores', 'azul-marinho'],
    ['Atalhos', 'nova linha'],
  ] as const) {
    await page.getByRole('tab', { name: tab }).click();
    await expect(page.getByText(text)).toBeVisible();
  }
  await button(page, 'Entrar no #ajuda').click();
  await expect(page.getByRole('alert')).toContainText('o canal de ajuda ainda não existe neste servidor');
  // The button works by the alias #ajuda, which is unique on the server. The first press therefore
  // fails only as long as no other test has made that room; after this call the same press leads
  // into it.
  await matrix(who, 'POST', '/createRoom', { preset: 'public_chat', room_alias_name: 'ajuda' });
  await button(page, 'Entrar no #ajuda').click();
  await expect(page.getByRole('heading', { name: /ajuda/ })).toBeVisible();
});

test('a setting is found by typing, without accents', async ({ browser }) => {
  const { page } = await openSetting(browser, 'Salvos');
  await page.keyboard.press('Escape');
  const search = page.getByRole('textbox', { name: 'Buscar nas configurações' });
  await search.fill('zzz');
  await expect(page.getByText('Nenhuma configuração com "zzz".')).toBeVisible();
  await button(page, 'Limpar busca').click();
  await expectAccessible(page);
  // Capitals and a plain C still find "Segurança", while entries that do not match disappear.
  await search.fill('SEGURANCA');
  await expect(button(page, 'Segurança')).toBeVisible();
  await expect(button(page, 'Salvos')).toBeHidden();
  await button(page, 'Voltar para Você').click();
  await button(page, /^Configurações/).click();
  // The search starts empty after leaving the settings, so the last query does not hide entries on
  // the next visit.
  await expect(search).toHaveValue('');
});
