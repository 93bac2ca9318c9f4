import { readFileSync } from 'node:fs';
import { type Browser, expect, type Page, test } from '@playwright/test';
import { totp } from '../server/product/totp';
import { otherDevice, type Person, person, productApi } from '../server/testing';
import { SegundoFatorApi } from '../src/api/secondFactor';
import { localpart } from '../src/text/nick';
import { expectAccessible } from './accessible';
import { adult, matrix, openAs } from './people';

const url = process.env.APP!;

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const option = (page: Page, group: string, name: string) =>
  page.getByRole('radiogroup', { name: group }).getByRole('radio', { name });

/** Opens one sheet of the settings, on a page that has just loaded. */
async function setting(page: Page, name: string): Promise<void> {
  await page.getByRole('tab', { name: 'Você' }).click();
  await button(page, /^Configurações/).click();
  await button(page, new RegExp(`^${name}`))
    .first()
    .click();
}

async function again(page: Page, name: string): Promise<void> {
  await page.reload();
  await setting(page, name);
}

async function open(browser: Browser, name: string, who?: Person): Promise<{ page: Page; who: Person }> {
  const somebody = who ?? (await adult('ana'));
  const page = await openAs(browser, somebody);
  await setting(page, name);
  return { page, who: somebody };
}

test('privacy, colours and groupings are kept', async ({ browser }) => {
  const { page } = await open(browser, 'Privacidade');
  const asks = page.getByRole('switch', { name: 'Perguntar antes de receber mensagens diretas' });
  const byMail = page.getByRole('switch', { name: 'Pelo e-mail' });
  await expect(asks).toBeChecked();
  await asks.click();
  await byMail.click();
  await page.getByRole('radio', { name: 'rosa', exact: true }).click();
  await expect(asks).not.toBeChecked();
  await expect(page.getByRole('radio', { name: 'rosa', exact: true })).toBeChecked();
  await again(page, 'Privacidade');
  await expect(asks).not.toBeChecked();
  await expect(byMail).toBeChecked();
  await expect(page.getByRole('radio', { name: 'rosa', exact: true })).toBeChecked();

  await again(page, 'Privacidade das publicações');
  await option(page, 'Story', 'Somente amigos').click();
  await expect(option(page, 'Story', 'Somente amigos')).toBeChecked();
  await again(page, 'Privacidade das publicações');
  await expect(option(page, 'Story', 'Somente amigos')).toBeChecked();
  await expect(option(page, 'Live', 'Público')).toBeChecked();

  await again(page, 'Pessoas nos canais');
  await page.getByRole('radio', { name: 'Por cargo' }).click();
  await page.keyboard.press('Escape');
  await expect(button(page, 'Pessoas nos canais Por cargo')).toBeVisible();
  await again(page, 'Pessoas nos canais');
  await expect(page.getByRole('radio', { name: 'Por cargo' })).toBeChecked();
});

test('an e-mail address counts once its code has come back', async ({ browser }) => {
  const { page, who } = await open(browser, 'E-mail e telefone');
  const address = `${localpart(who.userId)}@exemplo.com`;
  await page.getByRole('textbox', { name: 'E-mail', exact: true }).fill(address);
  await button(page, 'Enviar código').first().click();
  await expect(page.getByText('Mandamos um código de 6 dígitos.')).toBeVisible();
  await expect(button(page, /^Reenviar em \d+ s$/)).toBeDisabled();

  const sent = readFileSync(process.env.SENT!, 'utf8');
  const code = new RegExp(`para ${address}: (\\d{6})`).exec(sent)![1]!;
  const field = page.getByRole('textbox', { name: 'Código de 6 dígitos do e-mail' });
  await field.fill(code === '000000' ? '111111' : '000000');
  await button(page, 'Confirmar').click();
  await expect(page.getByRole('alert')).toHaveText('Código errado. Restam 4 tentativas.');
  await field.fill(`${code.slice(0, 3)} ${code.slice(3)}`);
  await page.keyboard.press('Enter');
  await expect(page.getByText('E-mail confirmado.')).toBeVisible();

  await again(page, 'E-mail e telefone');
  await expect(page.getByRole('textbox', { name: 'E-mail', exact: true })).toHaveValue(address);
  await expect(page.getByText('Confirmado', { exact: true })).toBeVisible();
  await page.getByRole('textbox', { name: 'E-mail', exact: true }).fill('');
  await button(page, 'Remover').click();
  await expect(page.getByText('E-mail removido.')).toBeVisible();
});

test('friends may see the birthday', async ({ browser }) => {
  const { page } = await open(browser, 'Aniversário');
  await expect(page.getByText('Data guardada: 17 de maio.')).toBeVisible();
  await page.getByRole('radio', { name: 'Amigos veem' }).click();
  await expect(page.getByText('Salvo.')).toBeVisible();
  await again(page, 'Aniversário');
  await expect(page.getByRole('radio', { name: 'Amigos veem' })).toBeChecked();
});

test('other devices get a name and lose their session', async ({ browser }) => {
  const ana = await adult('ana');
  const other = await otherDevice(ana);
  const { page } = await open(browser, 'Aparelhos conectados 2', ana);
  await button(page, `${other.deviceId}. Tocar para renomear`).click();
  await page.getByRole('textbox', { name: 'Nome do aparelho' }).fill('Tablet da sala');
  await page.keyboard.press('Enter');
  await button(page, 'Encerrar a sessão em Tablet da sala').click();
  await button(page, 'Encerrar').click();
  await page.getByRole('textbox', { name: 'Senha' }).fill('errada');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Senha errada. Tente de novo.')).toBeVisible();

  await test.step('closing the sheet gives the question up', async () => {
    await button(page, 'Encerrar a sessão em Tablet da sala').click();
    await button(page, 'Encerrar').click();
    await expect(page.getByText('Confirme que é você')).toBeVisible();
    await page.keyboard.press('Escape');
    await button(page, 'Aparelhos conectados 2').click();
    await expect(button(page, 'Encerrar a sessão em Tablet da sala')).toBeEnabled();
  });

  await button(page, 'Encerrar a sessão em Tablet da sala').click();
  await button(page, 'Encerrar').click();
  await page.getByRole('textbox', { name: 'Senha' }).fill(ana.password);
  await button(page, 'Continuar').click();
  await expect(page.getByText('Sessão encerrada em Tablet da sala.')).toBeVisible();
  await expect(matrix(other, 'GET', '/account/whoami')).rejects.toThrow('M_UNKNOWN_TOKEN');
});

test("the export is a file with the account's data", async ({ browser }) => {
  const { page, who } = await open(browser, 'Exportar meus dados');
  const download = page.waitForEvent('download');
  await page.getByRole('dialog').getByRole('button', { name: 'Exportar meus dados' }).click();
  const file = await download;
  expect(file.suggestedFilename()).toMatch(/^vorla-meus-dados-ana-\w+-\d{4}-\d\d-\d\d\.json$/);
  expect(JSON.parse(readFileSync(await file.path(), 'utf8'))).toMatchObject({
    conta: who.userId,
    produto: { conta: who.userId },
    matrix: { aparelhos: [{ id: who.deviceId }] },
  });
  await expect(page.getByText('Arquivo gerado.')).toBeVisible();
});

test('the deletion of an account needs a code, and can be taken back', async ({ browser }) => {
  const { page, who } = await open(browser, 'Excluir minha conta');
  await button(page, 'Manter a conta e pedir só a exclusão dos dados').click();
  await page.getByRole('textbox', { name: 'Motivo (opcional)' }).fill('vou viajar');
  await button(page, 'Enviar pedido').click();
  await expect(page.getByRole('alert')).toContainText('Ative a verificação em duas etapas');

  const factor = new SegundoFatorApi(url, () => who.accessToken);
  const { secret } = await factor.iniciar();
  const { recoveryCodes } = await factor.ativar(totp(secret));
  await button(page, 'Enviar pedido').click();
  await button(page, 'Cancelar').click();
  await expect(page.getByRole('textbox', { name: 'Motivo (opcional)' })).toHaveValue('vou viajar');
  await expect(page.getByRole('alert')).toBeHidden();

  await button(page, 'Enviar pedido').click();
  await button(page, 'Usar letras').click();
  await page.getByRole('textbox', { name: 'Código' }).fill(recoveryCodes[0]!);
  await page.keyboard.press('Enter');
  await expect(page.getByText('Pedido enviado. A equipe responde em até 15 dias.')).toBeVisible();

  await again(page, 'Excluir minha conta');
  await expect(page.getByText('Pedido de exclusão dos dados: aberto.')).toBeVisible();
  await button(page, 'Desistir do pedido').click();
  await button(page, 'Desistir do pedido').click();
  await expect(page.getByText('Pedido cancelado.')).toBeVisible();
  await expect(button(page, 'Pedir exclusão da conta e dos dados')).toBeVisible();
});

test('apps are installed, outside apps lose their access, and blocked people are let go', async ({ browser }) => {
  const ana = await adult('ana');
  const rui = await adult('rui');
  await matrix(ana, 'PUT', `/user/${ana.userId}/account_data/m.ignored_user_list`, {
    ignored_users: { [rui.userId]: {} },
  });
  await productApi({ api: url }, ana).registrarBloqueio(rui.userId, 'spam');
  const { page } = await open(browser, 'Bloqueados 1', ana);
  await expect(page.getByText(/^bloqueado em .* · spam$/)).toBeVisible();
  await button(page, `Desbloquear ${localpart(rui.userId)}`).click();
  await expect(page.getByText('Ninguém bloqueado.')).toBeVisible();

  await again(page, 'Apps instalados');
  await button(page, 'Tirar Agendar da minha conta').click();
  await expect(page.getByText('Agendar tirado da sua conta.')).toBeVisible();
  await again(page, 'Apps instalados');
  await button(page, 'Instalar Agendar').click();
  await button(page, 'Instalar para mim').click();
  await expect(button(page, 'Tirar Agendar da minha conta')).toBeVisible();

  await again(page, 'Apps com acesso');
  await expect(page.getByText('Nenhum app de fora tem acesso à sua conta.')).toBeVisible();
});

test('aliases are made and taken away', async ({ browser }) => {
  const { page } = await open(browser, 'Aliases');
  await button(page, 'Novo alias').click();
  const command = page.getByRole('textbox', { name: 'Comando do alias' });
  await page.getByRole('textbox', { name: 'Texto do alias' }).fill('Ação!');
  await expect(command).toHaveValue('/acao');
  await command.fill('/me');
  await expect(page.getByRole('alert')).toHaveText('/me já é um comando do app; escolha outro nome');
  await expect(button(page, 'Salvar alias')).toBeDisabled();
  await command.fill('/Risada');
  await page.getByRole('textbox', { name: 'Texto do alias' }).fill('HAHA');
  await expect(command).toHaveValue('/risada');
  await button(page, 'Salvar alias').click();
  await button(page, 'Apagar /hua').click();
  await expect(button(page, 'Apagar /hua')).toBeHidden();

  await again(page, 'Aliases');
  await expect(page.getByText('Meus aliases')).toBeVisible();
  await expect(page.getByText('HAHA', { exact: true })).toBeVisible();
  await expect(button(page, 'Apagar /hua')).toBeHidden();
  await button(page, 'Apagar /risada').click();
  await expect(page.getByText('Meus aliases')).toBeHidden();
});

test('the help tells what to type and leads to the staff', async ({ browser }) => {
  const { page, who } = await open(browser, 'Ajuda, atalhos e comandos');
  await expectAccessible(page);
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
  await matrix(who, 'POST', '/createRoom', { preset: 'public_chat', room_alias_name: 'ajuda' });
  await button(page, 'Entrar no #ajuda').click();
  await expect(page.getByRole('heading', { name: /ajuda/ })).toBeVisible();
});

test('an age that the server could not be asked for can be given later', async ({ browser }) => {
  const page = await openAs(browser, await person({ url }, 'ana'));
  await page.route('**/v1/me/age', (route) => route.abort());
  await page.reload();
  await page.getByRole('tab', { name: 'Você' }).waitFor();
  await page.unroute('**/v1/me/age');
  await setting(page, 'Idade Não informada');
  await button(page, 'Informar idade').click();
  await page.keyboard.press('Escape');
  await button(page, 'Informar idade').click();
  await page.getByRole('textbox', { name: 'Dia do nascimento' }).click();
  await page.keyboard.type('17051990');
  await page.keyboard.press('Enter');
  await button(page, 'Agora não').click();
  await button(page, 'Entrar no Vorla').click();
  await expect(page.getByText('18+', { exact: true }).last()).toBeVisible();
  await expect(button(page, 'Informar idade')).toBeHidden();
  await page.keyboard.press('Escape');
  await expect(button(page, 'Idade 18+')).toBeVisible();
});

test('a setting is found by typing, without accents', async ({ browser }) => {
  const { page } = await open(browser, 'Salvos');
  await page.keyboard.press('Escape');
  const search = page.getByRole('textbox', { name: 'Buscar nas configurações' });
  await search.fill('zzz');
  await expect(page.getByText('Nenhuma configuração com "zzz".')).toBeVisible();
  await button(page, 'Limpar busca').click();
  await expectAccessible(page);
  await search.fill('SEGURANCA');
  await expect(button(page, 'Segurança')).toBeVisible();
  await expect(button(page, 'Salvos')).toBeHidden();
});

const SHEETS = [
  { segur: 'Segurança', privac: 'Privacidade', publicacoes: 'Quem vê suas publicações' },
  { telefone: 'E-mail e telefone', niver: 'Aniversário', bloq: 'Bloqueados', inst: 'Apps instalados' },
  { acesso: 'Apps com acesso à sua conta', aparelhos: 'Aparelhos conectados', pessoas: 'Pessoas nos canais' },
  { exportar: 'Exportar meus dados', excluir: 'Pedir exclusão da conta e dos dados' },
];

for (const sheets of SHEETS)
  test(`everybody can use the sheets ${Object.values(sheets).join(', ')}`, async ({ browser }) => {
    const { page } = await open(browser, 'Salvos');
    await page.keyboard.press('Escape');
    for (const [typed, title] of Object.entries(sheets)) {
      await page.getByRole('textbox', { name: 'Buscar nas configurações' }).fill(typed);
      await page.keyboard.press('Tab');
      await page.keyboard.press('Tab');
      await page.keyboard.press('Enter');
      await expect(page.getByRole('heading', { name: title, exact: true })).toBeVisible();
      await expectAccessible(page);
      await page.keyboard.press('Escape');
    }
  });
