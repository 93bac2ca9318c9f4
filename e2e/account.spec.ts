/*
 * Drives the account settings in a browser: contact data, birthday, devices, data export,
 * deletion, age and two-step verification. Nearly every test gets to its screen with
 * `openSetting`, which hands back the page, changes something there, and where the change has to
 * last calls `again` with the same title before checking. Answers are held back, dropped or cut
 * off with `page.route` to see what the screen does without them. Where the screen alone is no
 * proof, a test looks at the file of sent codes, the downloaded file or the server itself.
 */
import { readFileSync } from 'node:fs';
import { expect } from '@playwright/test';
import { totp } from '../server/product/account/totp';
import { otherDevice, person } from '../server/testing';
import { SegundoFatorApi } from '../src/api/secondFactor';
import { localpart } from '../src/text/nick';
import { again, openSetting, setting } from './openSetting';
import { adult, button, matrix, startAs, test } from './people';

const url = process.env.APP!;

test('an e-mail address counts once its code has come back', async ({ browser }) => {
  const { page, who } = await openSetting(browser, 'E-mail e telefone');
  // Made from the account's own id, so the search in the file of sent codes finds the line for
  // this account.
  const address = `${localpart(who.userId)}@exemplo.com`;
  const email = page.getByRole('textbox', { name: 'E-mail', exact: true });
  // Typed in capitals on purpose: the sent file and the field are both expected to hold the
  // lower-case form further down.
  await email.fill(address.toUpperCase());
  // The record is loaded again after sending, and comes only once a code was refused.
  const { promise: refused, resolve: loadOn } = Promise.withResolvers<void>();
  // Only GET waits for `refused`. Other methods pass at once, so sending and confirming the code
  // still work while the reload hangs.
  await page.route('**/me/contato', async (route) => {
    if (route.request().method() === 'GET') await refused;
    await route.continue();
  });
  // E-mail and phone both have a button of this name: `first` is the one for the e-mail, and
  // `last` further down the one for the phone.
  await button(page, 'Enviar código').first().click();
  await expect(page.getByText('Mandamos um código de 6 dígitos.')).toBeVisible();
  await expect(button(page, /^Reenviar em \d+ s$/)).toBeDisabled();

  const sent = readFileSync(process.env.SENT!, 'utf8');
  // The file is read once, without waiting, so this has to come after the message that the code
  // was sent. With no matching line the index throws and the test ends here.
  const code = new RegExp(`para ${address}: (\\d{6})`).exec(sent)![1]!;
  const field = page.getByRole('textbox', { name: 'Código de 6 dígitos do e-mail' });
  // Must be a wrong code whatever was sent: 000000 is used unless that is the real one, then
  // 111111.
  await field.fill(code === '000000' ? '111111' : '000000');
  await button(page, 'Confirmar').click();
  const refusal = page.getByText('Código errado. Restam 4 tentativas.');
  await refusal.waitFor();
  loadOn();
  // The lower-case value shows that the held record has now arrived. Only after that does it mean
  // something that the refusal is still visible.
  await expect(email).toHaveValue(address);
  await expect(refusal).toBeVisible();
  // Sends 123456 as "123 456", so a code typed with a gap has to count too.
  await field.fill(`${code.slice(0, 3)} ${code.slice(3)}`);
  await page.keyboard.press('Enter');
  await expect(page.getByText('E-mail confirmado.')).toBeVisible();

  await again(page, 'E-mail e telefone');
  await expect(email).toHaveValue(address);
  await expect(page.getByText('Confirmado', { exact: true })).toBeVisible();
  await email.fill('');
  await button(page, 'Remover').click();
  await expect(page.getByText('E-mail removido.')).toBeVisible();

  const phone = page.getByRole('textbox', { name: 'Telefone', exact: true });
  await phone.fill('+55 11 91234-5678');
  // The code was sent, but the answer is lost.
  await page.route('**/me/contato', (route) => route.fetch().then(() => route.abort()), { times: 1 });
  // Playwright runs the matching route that was added last, so the lossy one takes the next
  // request. It is spent after that, and the earlier route, no longer holding anything back,
  // serves the rest.
  await button(page, 'Enviar código').last().click();
  await expect(page.getByRole('textbox', { name: 'Código de 6 dígitos do telefone' })).toBeVisible();
  await phone.fill('');
  await button(page, 'Remover').click();
  await expect(page.getByText('Telefone removido.')).toBeVisible();
});

test('friends may see the birthday', async ({ browser }) => {
  const { page } = await openSetting(browser, 'Aniversário');
  await expect(page.getByText('Data guardada: 17 de maio.')).toBeVisible();
  await page.getByRole('radio', { name: 'Amigos veem' }).click();
  await expect(page.getByText('Salvo.')).toBeVisible();
  await again(page, 'Aniversário');
  await expect(page.getByRole('radio', { name: 'Amigos veem' })).toBeChecked();
});

test('other devices get a name and lose their session', async ({ browser }) => {
  const ana = await adult('ana');
  const other = await otherDevice(ana);
  // The title carries the number of devices. Ana's own session and the other one make 2, so the
  // other has to exist before the page opens.
  const { page } = await openSetting(browser, 'Aparelhos conectados 2', ana);
  // A device without a name is listed by its id. After the renaming its buttons are found by the
  // new name.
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
    // The button must be usable again, not left waiting for a password that never came.
    await expect(button(page, 'Encerrar a sessão em Tablet da sala')).toBeEnabled();
  });

  await button(page, 'Encerrar a sessão em Tablet da sala').click();
  await button(page, 'Encerrar').click();
  await page.getByRole('textbox', { name: 'Senha' }).fill(ana.password);
  await button(page, 'Continuar').click();
  await expect(page.getByText('Sessão encerrada em Tablet da sala.')).toBeVisible();
  // Asks with the other device's own token, since the message on the screen doesn't prove that the
  // server has dropped the session.
  await expect(matrix(other, 'GET', '/account/whoami')).rejects.toThrow('M_UNKNOWN_TOKEN');
});

test("the export is a file with the account's data", async ({ browser }) => {
  const { page, who } = await openSetting(browser, 'Exportar meus dados');
  // The wait begins before the click and is awaited after it. Begun later, it could miss the
  // event.
  const download = page.waitForEvent('download');
  await page.getByRole('dialog').getByRole('button', { name: 'Exportar meus dados' }).click();
  const file = await download;
  expect(file.suggestedFilename()).toMatch(/^vorla-meus-dados-ana-\w+-\d{4}-\d\d-\d\d\.json$/);
  // `toMatchObject` ignores further fields but compares the length of arrays, so exactly one
  // device may be listed.
  expect(JSON.parse(readFileSync(await file.path(), 'utf8'))).toMatchObject({
    conta: who.userId,
    produto: { conta: who.userId },
    matrix: { aparelhos: [{ id: who.deviceId }] },
  });
  await expect(page.getByText('Arquivo gerado.')).toBeVisible();
});

test('the deletion of an account needs a code, and can be taken back', async ({ browser }) => {
  const { page, who } = await openSetting(browser, 'Excluir minha conta');
  await button(page, 'Manter a conta e pedir só a exclusão dos dados').click();
  await page.getByRole('textbox', { name: 'Motivo (opcional)' }).fill('vou viajar');
  await button(page, 'Enviar pedido').click();
  await expect(page.getByRole('alert')).toContainText('Ative a verificação em duas etapas');

  // Switches the second factor on beside the page, with the same access token, so the open form
  // meets the change only when it sends the request again.
  const factor = new SegundoFatorApi(url, () => who.accessToken);
  const { secret } = await factor.iniciar();
  const { recoveryCodes } = await factor.ativar(totp(secret));
  await button(page, 'Enviar pedido').click();
  await expect(button(page, 'Usar letras')).toBeVisible();
  await button(page, 'Cancelar').click();
  await expect(page.getByRole('textbox', { name: 'Motivo (opcional)' })).toHaveValue('vou viajar');
  await expect(page.getByRole('alert')).toBeHidden();

  await button(page, 'Enviar pedido').click();
  // Recovery codes aren't plain digits, so the field is switched to letters before one is filled
  // in.
  await button(page, 'Usar letras').click();
  await page.getByRole('textbox', { name: 'Código' }).fill(recoveryCodes[0]!);
  await page.keyboard.press('Enter');
  await expect(page.getByText('Pedido enviado. A equipe responde em até 15 dias.')).toBeVisible();

  await again(page, 'Excluir minha conta');
  await expect(page.getByText('Pedido de exclusão dos dados: aberto.')).toBeVisible();
  await button(page, 'Desistir do pedido').click();
  // From here on the request can't be read, while other methods pass. The final state has to show
  // without a fresh read.
  await page.route('**/v1/me/deletion-request', (route) =>
    route.request().method() === 'GET' ? route.abort() : route.fallback(),
  );
  // The first press leaves a button of the same name, and the message of success is expected only
  // after this second one.
  await button(page, 'Desistir do pedido').click();
  await expect(page.getByText('Pedido cancelado.')).toBeVisible();
  await expect(button(page, 'Pedir exclusão da conta e dos dados')).toBeVisible();
});

test('an age that the server could not be asked for can be given later', async ({ browser }) => {
  const page = await startAs(browser, await person({ url }, 'ana'));
  await page.route('**/v1/me/age', (route) => route.abort());
  await page.reload();
  await page.getByRole('tab', { name: 'Você', exact: true }).waitFor();
  // Lifted only once the app is up, so that its start has surely gone without an age.
  await page.unroute('**/v1/me/age');
  await setting(page, 'Idade Não informada');
  await button(page, 'Informar idade').click();
  await page.keyboard.press('Escape');
  await button(page, 'Informar idade').click();
  await page.getByRole('textbox', { name: 'Dia do nascimento' }).click();
  // The keys go to whatever has the focus, so the fields have to pass it on by themselves: 17,
  // then 05, then 1990.
  await page.keyboard.type('17051990');
  await page.keyboard.press('Enter');
  await button(page, 'Agora não').click();
  await button(page, 'Entrar no Vorla').click();
  await expect(page.getByText('18+', { exact: true }).last()).toBeVisible();
  await expect(button(page, 'Informar idade')).toBeHidden();
  await page.keyboard.press('Escape');
  await expect(button(page, 'Idade 18+')).toBeVisible();
});

test('two-step verification is switched on and off', async ({ browser }) => {
  const { page } = await openSetting(browser, 'Segurança');
  await button(page, 'Ativar').click();
  const secret = await page.getByText(/^[A-Z2-7]{32}$/).innerText();
  await button(page, 'Copiar segredo').click();
  await expect(button(page, 'Copiado')).toBeVisible();
  await page.getByRole('textbox', { name: 'Código' }).fill(totp(secret));
  await page.keyboard.press('Enter');
  await expect(button(page, 'Copiar códigos')).toBeVisible();
  // Has to be read before the next click, which puts the codes away.
  const codes = await page.getByText(/^(\w{5}-\w{5}\s*)+$/).innerText();
  await button(page, 'Guardei os códigos').click();

  await again(page, 'Segurança');
  await expect(page.getByText('Verificação em duas etapas ligada')).toBeVisible();
  await button(page, 'Desativar').click();
  // The first code is five characters, a hyphen and five more, 11 in all. It stands in for a code
  // made from the secret.
  await page.getByRole('textbox', { name: 'Código' }).fill(codes.slice(0, 11));
  await button(page, 'Desativar').click();
  await expect(page.getByText('Verificação em duas etapas desligada')).toBeVisible();
});
