/*
 * Runs channels through the interface as their owner, as a visitor with an invite link and as
 * staff with requests and integrations. A change made in one page is checked from outside it, in
 * somebody else's page or by a direct request to the server, so a switch that merely looks changed
 * does not pass. Within a test the steps build on each other, and the confirmation on the screen
 * is awaited before a check that depends on the change.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, type Page } from '@playwright/test';
import { ask, channel, person } from '../server/testing';
import { CHANNEL_EVENT } from '../src/session/eventTypes';
import { adult, apiOf, button, field, matrix, message, nick, openAs, see, send, test, textbox, write } from './people';
import { walk } from './screens';

/**
 * A function, so that the address is read when a test runs and not when the module loads.
 */
const servers = () => ({ url: process.env.APP!, api: process.env.APP! });

/**
 * Only clicks; whoever needs the change to be in force waits for its sign on the page.
 */
const flip = (page: Page, name: string) => page.getByRole('switch', { name, exact: true }).click();

/**
 * Waits for the confirmation, so that a request sent right afterwards already meets the new
 * setting.
 */
async function enter(page: Page, name: string, text: string, confirmation: string): Promise<void> {
  await textbox(page, name).fill(text);
  await textbox(page, name).press('Enter');
  await see(page, confirmation);
}

const settingsOf = (name: string) => ['Canais', `canal ${name}`, 'Mais opções', 'Configurações do canal'];

test('a channel is made, registered and run, and its settings act on somebody else', async ({ browser }) => {
  test.slow();
  const [ana, bia] = await Promise.all([adult('ana'), adult('bia')]);
  const name = `c-${nick(ana)}`;
  const page = await openAs(browser, ana);
  await walk(page, ['Canais', 'Criar canal', 'Com senha']);
  // The typed # is not doubled: the address shown below has just one.
  await textbox(page, 'Nome do canal').fill(`#${name}`);
  await textbox(page, 'CEP do canal').fill('50030230');
  await see(page, `Disponível. Endereço: #${name}`);
  await see(page, 'Recife · PE');
  await button(page, 'Criar canal').first().click();
  await see(page, 'Diga a senha do canal.');
  await page.getByLabel('Senha do canal').fill('abre');
  // With joining cut off, the channel gets created but its maker is not in it. The page has to say
  // so and offer to finish, not to open the channel.
  await page.route('**/join/**', (route) => route.abort());
  await button(page, 'Criar canal').first().click();
  await see(page, 'Canal criado, mas faltou aplicar');
  await expect(button(page, 'Abrir o canal'), 'nobody is in it yet').toHaveCount(0);
  await page.unroute('**/join/**');
  // The second click arrives while the retry may still be running and must not disturb it.
  await button(page, 'Criar canal').last().dblclick();
  await walk(page, ['Mais opções', 'Registrar canal']);
  await button(page, 'Registrar').click();
  await walk(page, ['Mais opções', 'Configurações do canal', 'Modos']);

  // If the search finds nothing, the id becomes empty and the first knock below fails its check.
  const [{ room_id: room = '' } = {}] = await apiOf(ana).channels(name);
  // Tries to join as bia directly at the server and returns the reason for the refusal, or
  // undefined once she is in. A success makes her a member, so the knock that succeeds has to be
  // the last.
  const knock = async () => (await ask(bia, 'POST', `/join/${room}`, {})).error;
  expect(await knock()).toContain('senha');
  await button(page, 'Tirar').click();
  await see(page, 'Senha tirada');
  // The owner alone fills a channel for one person, so the next knock finds it full.
  await enter(page, 'Limite de pessoas', '1', 'Limite definido');
  expect(await knock()).toContain('cheio');
  await button(page, 'Tirar').click();
  await see(page, 'Limite tirado');
  // Flipped one right after the other, without waiting: the second change must not undo the first.
  for (const mode of ['Moderado', 'Só convite']) await flip(page, mode);
  for (const mode of ['Moderado', 'Só convite']) await expect(page.getByRole('switch', { name: mode })).toBeChecked();
  expect(await knock()).toContain('convidado');

  await walk(page, ['Voltar', 'Bloqueados e exceções']);
  // The order isolates each rule. The exception lets her past "Só convite", so the next refusal
  // can only come from the block, and the exception to that finally lets her in.
  await enter(page, 'Adicionar em Exceções de convite', nick(bia), 'Adicionado em +I');
  await enter(page, 'Adicionar em Bloqueados', 'bia*', 'Adicionado em +b');
  // The focus stays in the field, ready for the next entry.
  await expect(textbox(page, 'Adicionar em Bloqueados')).toBeFocused();
  expect(await knock()).toContain('bloqueado');
  await enter(page, 'Adicionar em Exceções de bloqueio', nick(bia), 'Adicionado em +e');
  expect(await knock()).toBeUndefined();

  const other = await openAs(browser, bia);
  await walk(other, ['Canais', `canal ${name}`]);
  // The channel is moderated and she has no voice yet, so her message is refused until the role
  // below is given.
  await write(other, 'posso?');
  await see(other, 'Sua mensagem não foi enviada');
  await walk(page, ['Voltar', 'Cargos']);
  // Part of a nickname, with an @ before it, is enough to find the person.
  await textbox(page, 'Apelido').fill('@bi');
  await page.getByRole('group', { name: 'Pessoas no canal' }).getByRole('button').click();
  await walk(page, ['+ Voz', 'Cadastrar']);
  await see(page, 'Cargo cadastrado');
  await see(other, 'deu voz (+v)');
  await write(other, 'agora eu falo');
  await walk(page, ['Voltar', 'Voltar']);
  await expect(message(page, 'agora eu falo')).toBeVisible();

  await walk(page, ['Mais opções', 'Configurações do canal', 'Modos']);
  await flip(page, 'Cifrado de ponta a ponta');
  await button(page, 'Cifrar canal').click();
  await see(page, 'Canal cifrado');
  await walk(page, ['Voltar', 'Regras']);
  // The tags must show up as plain text. The 20 repeats add 280 characters, so that the rules
  // outgrow the low window set below.
  await textbox(page, 'Regra 1').fill(`Sem <b>spam</b>${' nem correntes'.repeat(20)}`);
  await button(page, 'Salvar regras').click();
  await see(other, 'Sem <b>spam</b>');
  await other.setViewportSize({ width: 640, height: 240 });
  // A ratio of 1 asks for the whole button in view: long rules may scroll, but must not push it
  // out.
  await expect(button(other, 'Li e aceito')).toBeInViewport({ ratio: 1 });
  await walk(page, ['Voltar', 'Voltar']);
  // What was written before the channel was encrypted must stay readable.
  await expect(message(page, 'agora eu falo')).toBeVisible();
  await write(page, 'só entre nós');
  await expect(message(other, 'só entre nós')).toBeVisible();
});

test('a visitor follows an invite link through sign-up and rules, and dead links say so', async ({ browser }) => {
  test.slow();
  const ana = await adult('ana');
  const { roomId, name } = await channel(servers(), ana, { registered: true, entry_mode: 'invite' });
  const rules = { items: ['Respeito'], version: 1, show_on_join: true };
  // Writing a state event replaces its whole content, so registered has to be given again beside
  // the rules.
  await matrix(ana, 'PUT', `/rooms/${roomId}/state/${CHANNEL_EVENT}/`, { registered: true, rules });
  const page = await openAs(browser, ana);
  await walk(page, ['Canais', `canal ${name}`, 'Mais opções', 'Convidar por link']);
  // The locator is looked up anew at each use, so the same one yields the first link here and the
  // new link further down.
  const address = page.getByText(/\/c\/\w+$/);
  const first = (await address.textContent())!;
  await walk(page, ['Validade e usos', '1 uso', 'Gerar link novo']);
  await expect(address).not.toHaveText(first);
  const link = (await address.textContent())!;
  await button(page, `Desativar o link ${first.split('/').at(-1)}`).click();
  await expect(button(page, /^Desativar o link/)).toHaveCount(1);

  // A new context shares no session with the owner, so this is a visitor who is not signed in.
  const visitor = await (await browser.newContext()).newPage();
  await visitor.goto(link);
  await see(visitor, `${nick(ana)} te convidou para`);
  await button(visitor, 'Criar conta').click();
  await see(visitor, `você vai direto para #${name}`);
  // The time in base 36 keeps the nickname from clashing with one from an earlier run.
  await textbox(visitor, 'Apelido').fill(`lia-${Date.now().toString(36)}`);
  await textbox(visitor, 'Senha').fill('segredo de teste');
  await textbox(visitor, 'Senha').press('Enter');
  await button(visitor, 'Continuar').waitFor();
  // Reloads halfway through: both the sign-up and the invitation that led to it must survive.
  await visitor.reload();
  await textbox(visitor, 'Dia do nascimento').click();
  // Typed in one go from the day's field, so the digits have to run on into month and year.
  await visitor.keyboard.type('01011990');
  await visitor.keyboard.press('Enter');
  await walk(visitor, ['Agora não', 'Entrar no Vorla', 'Cancelar']);
  await see(visitor, 'Entrada cancelada.');
  expect(Object.keys((await matrix(ana, 'GET', `/rooms/${roomId}/joined_members`)).joined)).toHaveLength(2);
  await walk(visitor, [`Entrar em #${name}`, 'Aceito']);
  await expect(field(visitor)).toBeEditable();
  await visitor.reload();
  await walk(visitor, ['Canais', `canal ${name}`]);
  // The accepted rules are remembered, so opening the channel after a reload does not ask again.
  await expect(visitor.getByRole('dialog')).toHaveCount(0);

  const other = await channel(servers(), ana);
  const { code } = await apiOf(ana).createInviteLink(other.roomId, {});
  // Swaps only the code at the end of the address, which leads to the second channel.
  await visitor.goto(link.replace(/\w+$/, code));
  await button(visitor, 'Agora não').waitFor();
  await visitor.reload();
  // Holds the request back, so that the dialog is closed while joining is still under way. The
  // channel must open all the same once the answer comes.
  const api = Promise.withResolvers<void>();
  await visitor.route('**/accept', (route) => api.promise.then(() => route.continue()));
  await button(visitor, `Entrar em #${other.name}`).click();
  await visitor.keyboard.press('Escape');
  await expect(visitor.getByRole('dialog')).toHaveCount(0);
  api.resolve();
  await see(visitor, other.name);
  await expect(field(visitor)).toBeEditable();

  await visitor.goto(first);
  await see(visitor, 'Este convite foi desativado por quem cuida do canal.');
  // The link allowed one use, which the visitor has spent. A newcomer is told so and can still
  // reach the sign-in form.
  const late = await (await browser.newContext()).newPage();
  await late.goto(link);
  await see(late, 'Este convite já foi usado o número máximo de vezes.');
  await walk(late, ['Continuar para o Vorla', 'Já tenho conta', 'Apelido']);
});

test('staff answers requests and sets up a webhook, an agent and the widget', async ({ browser }) => {
  test.slow();
  const [ana, bia, caio] = await Promise.all([adult('ana'), adult('bia'), person(servers(), 'caio')]);
  const { roomId, name } = await channel(servers(), ana, { registered: true, entry_mode: 'invite' });
  // Markup and 300 letters without a break, to see that such a request can still be answered.
  for (const who of [bia, caio]) await apiOf(who).pedirEntrada(roomId, `<i>${'a'.repeat(300)}`);
  const page = await openAs(browser, ana);
  // Only the first load fails, which brings up the button to try again, and that has to work.
  await page.route('**/pedidos', (route) => route.abort(), { times: 1 });
  await walk(page, [...settingsOf(name), 'Pedidos de entrada', 'Tentar de novo']);
  await walk(page, [`Aprovar ${nick(bia)}`, `Recusar ${nick(caio)}`]);
  await see(page, 'Nenhum pedido esperando.');
  // A declined request leaves the door shut for him, while the approved one lets bia open the
  // channel below.
  expect(await ask(caio, 'POST', `/join/${roomId}`, {})).toHaveProperty('error');
  const other = await openAs(browser, bia);
  await walk(other, ['Canais', `canal ${name}`]);

  await walk(page, ['Voltar', 'Integrações']);
  await textbox(page, 'Nome da integração').fill('Deploy'.repeat(7));
  // Seven times "Deploy" makes 42 letters, of which the field keeps 40.
  await expect(textbox(page, 'Nome da integração')).toHaveValue('Deploy'.repeat(7).slice(0, 40));
  await enter(page, 'Nome da integração', 'Deploy', 'Integração criada');
  const url = (await page.getByLabel('URL do webhook').textContent())!;
  // Sent from the test itself, without any session: the address alone is enough, until deleting
  // the integration turns the 200 into a 404.
  const post = async () => (await fetch(url, { method: 'POST', body: 'v2 no ar' })).status;
  expect(await post()).toBe(200);
  await expect(message(other, 'v2 no ar')).toContainText('Deploy');
  await button(page, 'Apagar Deploy').click();
  await see(page, 'Nenhuma integração ainda.');
  expect(await post()).toBe(404);

  await walk(page, ['Voltar', 'Agentes', 'Novo agente']);
  await textbox(page, 'Nome do agente').fill('Vigia');
  await page.getByLabel('Chave de API').fill('chave-de-teste-0123456789');
  await walk(page, ['Buscar modelos', 'modelo-de-teste', 'Criar agente', 'Testar conexão']);
  await see(page, /Vigia respondeu: .*não roda modelos/);
  await button(page, 'Editar').click();
  await textbox(page, 'Instruções').fill('Seja breve');
  // One failed save must keep the typed instructions in the form.
  await page.route('**/agents/*', (route) => route.abort(), { times: 1 });
  await button(page, 'Salvar').click();
  await see(page, 'sem conexão com o servidor');
  await expect(textbox(page, 'Instruções')).toHaveValue('Seja breve');
  await button(page, 'Apagar Vigia').click();
  await see(page, 'Nenhum agente neste canal.');

  await walk(page, ['Voltar', 'Modos']);
  await flip(page, 'Só convite');
  await see(page, 'Só convite desligado');
  let code = '';
  // Reads the code at each request. The site has to run first, because its port goes into the list
  // of allowed sites before the widget's code is copied.
  const site = createServer((_, reply) => reply.setHeader('content-type', 'text/html').end(code)).listen();
  try {
    const { port } = site.address() as AddressInfo;
    await walk(page, ['Voltar', 'Widget para sites']);
    await flip(page, 'Widget ligado');
    // Entered with a slash at the end, which must not keep the site from matching.
    await textbox(page, 'Sites autorizados').fill(`http://localhost:${port}/`);
    await button(page, 'Salvar').click();
    code = (await page.getByLabel('Código do widget').textContent())!;
    // The tag must appear as text in the widget, and 3000 letters without a break must not make it
    // scroll sideways, which the difference of 0 below checks.
    await send(bia, roomId, `<img src=x onerror=alert(1)>${'a'.repeat(3000)}`);
    // A frame locator is resolved at each use, so it serves both addresses visited below.
    const frame = other.frameLocator('iframe');
    await other.goto(`http://localhost:${port}`);
    await expect(frame.getByText('<img src=x')).toBeVisible();
    expect(await frame.getByRole('main').evaluate((main) => main.scrollWidth - main.clientWidth)).toBe(0);
    // The same server under another host name is another origin, which is not on the list, so the
    // widget turns it away.
    await other.goto(`http://127.0.0.1:${port}`);
    await expect(frame.getByText('Este canal não está disponível aqui.')).toBeVisible();
  } finally {
    // Closed even after a failed check, so that the server does not outlive the test.
    site.close();
  }

  // She leaves by a direct request while her page still shows the channel's settings, and the page
  // has to notice by itself.
  await matrix(ana, 'POST', `/rooms/${roomId}/leave`);
  await see(page, 'Canal não encontrado');
});
