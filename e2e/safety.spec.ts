/*
 * Plays reporting, blocking, silencing with an appeal, and staff watching a channel through the
 * browser, against servers of its own. The tests share one net, started before the first and
 * stopped after the last, and create their own people in it. Pages act for the users, staff decide
 * on reports and appeals through the API, and some results are read straight from the server's
 * state. Steps build on one another, so their order within a test matters.
 */
import { expect, type Page } from '@playwright/test';
import { PAGE } from '../scripts/buildPage';
import { type Report, reportsOf } from '../server/product/safety/reports';
import { somebody } from '../server/product/safety/testing';
import { type RunningServers, startServers } from '../server/start';
import { channel } from '../server/testing';
import { path } from '../src/api/operation';
import { CHANNEL_EVENT } from '../src/session/eventTypes';
import { expectAccessible } from './accessible';
import { drawn, watchDraws } from './draws';
import { setting } from './openSetting';
import { button, friendsTalk, matrix, message, nick, openAs, restart, send, test, toTab, write } from './people';

let net: RunningServers & { api: string };
test.beforeAll(async () => {
  const running = await startServers({ page: PAGE });
  net = { ...running, api: running.url };
});
test.afterAll(() => net.stop());

const OFFLINE = 'sem conexão com o servidor';

/**
 * A string name matches any part of a button's name, ignoring case, and the first match is taken,
 * so the name passed in must be distinctive.
 */
const open = (page: Page, name: string) => page.getByRole('button', { name }).first().click();

async function openChannel(page: Page, name: string): Promise<void> {
  await toTab(page, 'Canais');
  await open(page, name);
}

const close = (page: Page) => page.keyboard.press('Escape');

test('a report from an encrypted talk silences its author, who appeals and writes again', async ({ browser }) => {
  test.slow();
  const [ana, rui, staff] = [
    await somebody(net, 'ana'),
    await somebody(net, 'rui'),
    await somebody(net, 'op', 30, 'operador'),
  ];
  const [hers, his] = await Promise.all([openAs(browser, ana), openAs(browser, rui)]);
  for (const page of [hers, his]) await expect(page.getByRole('tab', { name: 'Você', exact: true })).toBeVisible();
  await friendsTalk(ana, rui);
  await Promise.all([hers, his].map(restart));
  await open(his, nick(ana));
  await open(hers, nick(rui));
  await write(hers, 'um segredo meu');
  await expect(message(his, 'um segredo meu')).toBeVisible();
  // Each message is seen on the other side before the next is written, which fixes the order that
  // the report's context is compared with.
  for (const text of ['olha aqui', 'uma ofensa']) {
    await write(his, text);
    await expect(message(hers, text)).toBeVisible();
  }

  const report = async () => {
    // Holds the press for 600 ms, long enough to bring up the message's actions.
    await message(hers, 'uma ofensa').click({ delay: 600 });
    await button(hers, 'Denunciar mensagem').click();
  };
  await report();
  // Sent without a reason first: the form must refuse and stay open to be filled in.
  await button(hers, 'Enviar denúncia').click();
  await expect(hers.getByText('escolha um motivo')).toBeVisible();
  await hers.getByRole('radio', { name: 'Outro motivo' }).click();
  await hers.getByLabel('Detalhes da denúncia').fill('foi ontem também');
  await expectAccessible(hers);
  // This click takes her own message out of the excerpt, so no part of the stored report may hold
  // its text.
  await hers.getByRole('checkbox', { name: `Incluir mensagem de ${nick(ana)}` }).click();
  // The box starts ticked, as the second report shows by trying to block without touching it; here
  // the click turns blocking off.
  await hers.getByRole('checkbox', { name: 'Também bloquear' }).click();
  await expect(hers.getByText('só o trecho escolhido vai para a equipe.')).toBeVisible();
  // Only the first attempt is cut off, so the second press shows that the form kept its contents
  // after the failure.
  await hers.route('**/v1/reports', (route) => route.abort(), { times: 1 });
  await button(hers, 'Enviar denúncia').click();
  await expect(hers.getByText(OFFLINE)).toBeVisible();
  await button(hers, 'Enviar denúncia').click();
  await expect(hers.getByText('Denúncia enviada.')).toBeVisible();
  await close(hers);

  const seen = (await staff.api.operReport(reportsOf(net.product).at(-1)!.id)) as Report;
  expect([seen.details, seen.context?.map(({ body }) => body)]).toEqual([
    'foi ontem também',
    ['olha aqui', 'uma ofensa'],
  ]);
  expect(JSON.stringify(seen)).not.toContain('segredo meu');

  // A second report of the same message joins the first: the id stays, and the reasons add up to
  // 'outro' and 'spam'.
  await report();
  await hers.getByRole('radio', { name: 'Spam' }).click();
  // Without a limit on times, blocking keeps failing until unroute, while the report itself still
  // goes through.
  await hers.route('**/m.ignored_user_list', (route) => route.abort());
  await button(hers, 'Enviar denúncia').click();
  await expect(hers.getByText('Denúncia enviada.')).toBeVisible();
  expect((await staff.api.operReport(seen.id)) as Report).toMatchObject({ reasons: ['outro', 'spam'] });
  await expect(hers.getByText(`Não deu para bloquear ${nick(rui)}`)).toBeVisible();
  await hers.unroute('**/m.ignored_user_list');
  await button(hers, `Bloquear ${nick(rui)}`).click();
  await expect(hers.getByText(`Você bloqueou ${nick(rui)}.`)).toBeVisible();

  await staff.api.operReportAction(seen.id, 'silenciar', 'ofensas');
  await write(his, 'e agora?');
  await expect(his.getByText('você está silenciado pela equipe').first()).toBeVisible();
  await button(his, 'Voltar').click();
  await expect(his.getByRole('alert')).toContainText(/silenciado pela equipe até .*: ofensas/);
  await button(his, 'Contestar').click();
  // The dialog's button has the same name as the one that opened it, hence the search inside the
  // dialog.
  await his.getByRole('dialog').getByRole('button', { name: 'Contestar' }).click();
  await his.getByPlaceholder('Conte o seu lado').fill('foi mal');
  await button(his, 'Enviar pedido').click();
  await his.getByPlaceholder('Escreva para a equipe').fill('não repito');
  await his.route('**/messages', (route) => route.abort(), { times: 1 });
  await button(his, 'Enviar').click();
  await expect(his.getByText(OFFLINE)).toBeVisible();
  await button(his, 'Enviar').click();
  // One entry is the appeal and one the reply; a third would mean that the aborted attempt had
  // been kept as well.
  await expect(his.getByText('Você · ')).toHaveCount(2);

  await staff.api.operTicketDecision((await rui.api.myTickets()).tickets[0]!.id, 'levantada', 'desta vez passa');
  await his.reload();
  await button(his, /^Caixa de entrada/).click();
  await open(his, 'Sanção levantada');
  const help = his.getByRole('dialog', { name: 'Pedir ajuda à equipe' });
  await help.getByRole('button', { name: 'Sanção levantada' }).click();
  await expect(help.getByText('desta vez passa')).toBeVisible();
  await restart(his);
  await expect(his.getByText('Seu silêncio acabou.')).toBeVisible();
  await button(his, 'Entendi').click();
  await expect(button(his, 'Entendi')).toBeHidden();
  await open(his, nick(ana));
  // Listening starts before the write, or a quick answer could be missed. Its status proves that
  // the server takes his messages again.
  const sent = his.waitForResponse(/\/send\//);
  await write(his, 'voltei');
  expect((await sent).ok()).toBe(true);

  await hers.reload();
  await setting(hers, 'Suas denúncias');
  await expect(hers.getByRole('group', { name: `Mensagem ${nick(rui)}, Outro motivo, Resolvida` })).toContainText(
    'providências',
  );
});

test('people and channels are reported from their menus, and only staff watch', async ({ browser }) => {
  const [ana, rui] = [await somebody(net, 'ana'), await somebody(net, 'rui')];
  const { roomId, name } = await channel(net, rui);
  await ana.joins(roomId);
  const page = await openAs(browser, ana);
  // Needs the entry to be on screen already, and closes the form at the end so that the next menu
  // can be reached.
  const report = async (entry: string) => {
    await button(page, entry).click();
    await page.getByRole('radio', { name: 'Spam' }).click();
    await button(page, 'Enviar denúncia').click();
    await expect(page.getByText('Denúncia enviada.')).toBeVisible();
    await close(page);
  };
  await openChannel(page, name);
  await button(page, 'Mais opções').click();
  await report('Denunciar canal');
  await open(page, 'Quem está onde');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: nick(rui) })
    .click();
  await report('Denunciar');
  // The latest report comes first: the person, then the channel.
  expect((await ana.api.myReports()).map(({ target }) => target)).toEqual([rui.userId, `#${name}`]);

  await write(page, `/watch #${name}`);
  await expect(page.getByRole('alert')).toHaveText('só a equipe da rede pode fazer isso');
});

test('staff watch a channel unseen, a row for each new line, and join it by its rules', async ({ browser }) => {
  const [rui, staff] = [await somebody(net, 'rui'), await somebody(net, 'mod', 30, 'moderador')];
  // Staff get a channel of their own to type the command in, since they must not be members of the
  // watched one.
  const [own, { roomId, name }] = [await channel(net, staff), await channel(net, rui)];
  await matrix(rui, 'PUT', path`/rooms/${roomId}/state/${CHANNEL_EVENT}/`, {
    rules: { items: ['Seja gentil'], version: 1, show_on_join: true },
  });
  for (let line = 0; line < 200; line += 1) await send(rui, roomId, `linha ${line}`);
  const page = await openAs(browser, staff);
  await watchDraws(page, 'row');
  await openChannel(page, own.name);
  await write(page, `/watch #${name}`);
  await expect(page.getByText('linha 199')).toBeVisible();
  await expect(page.getByText('Assistindo invisível · 1 no canal')).toBeVisible();

  const poll = () => page.waitForResponse(/watch\?poll=1/);
  // The first poll gives the opening draws time to end, then drawn drops them. The second lies
  // inside the measured stretch: had it redrawn old rows, their ids would stand beside the new
  // event's in the set.
  await poll();
  await drawn(page);
  await poll();
  const event = await send(rui, roomId, 'acabou de chegar');
  await expect(page.getByText('acabou de chegar')).toBeVisible();
  expect(await drawn(page)).toEqual(new Set([event]));
  expect(net.hs.rooms.get(roomId)!.members.has(staff.userId)).toBe(false);

  await button(page, 'Entrar no canal').click();
  await expect(page.getByText('Seja gentil')).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('dialog').getByRole('button', { name: /aceit/i }).click();
  await expect(page.getByRole('textbox', { name: 'Mensagem' })).toBeVisible();
  expect(net.hs.rooms.get(roomId)!.members.has(staff.userId)).toBe(true);
});
