/*
 * Plays how people come together in the app: as friends, through a contact request, in a channel
 * and in a group. People are made for each test, and what needs no screen, such as joining or
 * setting a channel's state, goes straight to the homeserver through `matrix`. The pages then have
 * to show the outcome. Steps build on one another inside a test, since a request, an accepted rule
 * or a joined room carries over to the next step.
 */
import { type Browser, expect, type Page } from '@playwright/test';
import { channel, type Person } from '../server/testing';
import { path } from '../src/api/operation';
import { CHANNEL_EVENT } from '../src/session/eventTypes';
import { channelKeyProof } from '../src/text/digest';
import { MODES_EVENT } from '../src/text/modesState';
import { expectAccessible } from './accessible';
import { adult, button, holdBack, listOnlyThoseOf, matrix, nick, openAs, test, toTab, write } from './people';

const url = process.env.APP!;

const joinAll = (people: Person[], roomId: string) =>
  Promise.all(people.map((one) => matrix(one, 'POST', path`/join/${roomId}`)));

/**
 * Both people get a page of their own, so that what one does can be watched arriving at the other.
 * The tuple keeps the order ana, rui, then their pages in the same order.
 */
async function two(browser: Browser) {
  const people = await Promise.all([adult('ana'), adult('rui')]);
  const pages = await Promise.all(people.map((one) => openAs(browser, one)));
  return [people[0], people[1], pages[0]!, pages[1]!] as const;
}

/** Searches for somebody in the add-friend screen. */
async function search(page: Page, who: Person): Promise<void> {
  await button(page, 'Adicionar amigo').click();
  await page.getByRole('searchbox').or(page.getByRole('textbox')).fill(nick(who));
}

test('two people find each other, become friends and start to talk', async ({ browser }) => {
  const [ana, rui, anaPage, ruiPage] = await two(browser);
  await expect(anaPage.getByText('Nenhuma conversa ainda. Procure alguém para começar.')).toBeVisible();
  await search(anaPage, rui);
  await button(anaPage, `Adicionar: ${nick(rui)}`).click();
  await expect(button(anaPage, `Pedido enviado: ${nick(rui)}`)).toBeDisabled();

  await search(ruiPage, ana);
  await expectAccessible(ruiPage);
  // Rui searches for Ana only after her button says that the request was sent. Before that his
  // result would not offer to accept anything.
  await button(ruiPage, `Aceitar: ${nick(ana)}`).click();
  await expect(button(ruiPage, `Amigos: ${nick(ana)}`)).toBeDisabled();
  await button(ruiPage, `Abrir perfil de ${nick(ana)}`).click();
  await button(ruiPage, 'Mensagem').click();
  await write(ruiPage, 'oi, achei você!');

  await button(anaPage, 'Voltar').click();
  // The unread count is part of the name, so this click also proves that the message arrived while
  // Ana was still on another screen.
  await button(anaPage, `${nick(rui)}, 1 não lida`).click();
  await expect(anaPage.getByText('oi, achei você!')).toBeVisible();
});

test('somebody who is no friend has to ask before talking', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const { roomId, name } = await channel({ api: url, url }, rui);
  // The shared channel is what the request later names as being in common; without this join there
  // would be nothing to show there.
  await joinAll([ana], roomId);
  const invite = { is_direct: true, invite: [ana.userId], preset: 'trusted_private_chat' };
  await matrix(rui, 'POST', '/createRoom', invite);

  const page = await openAs(browser, ana);
  const request = page.getByRole('group', { name: `Pedido de contato de ${nick(rui)}` });
  await expect(request).toContainText(`Em comum: #${name}`);
  await expectAccessible(page);
  await request.getByRole('button', { name: 'Recusar' }).click();
  await expect(request).toHaveCount(0);

  // A second room with the same invitation brings the request back after the refusal. The locator
  // `request` is looked up afresh at each use, so it finds the new group too.
  await matrix(rui, 'POST', '/createRoom', invite);
  await request.getByRole('button', { name: 'Adicionar como amigo' }).click();
  await expect(page.getByRole('textbox', { name: 'Mensagem' })).toBeVisible();
});

test('a channel is discovered, and entered by its rules and its password', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const { roomId, name } = await channel({ api: url, url }, rui, { registered: true, topic: 'Só \u0002samba\u0002' });
  const state = (type: string, content: object) => matrix(rui, 'PUT', path`/rooms/${roomId}/state/${type}/`, content);
  // Each call replaces the rules and takes a higher version, 1, 2 and then 3, so that rules
  // accepted earlier no longer cover the new ones.
  const rule = (text: string, version: number) =>
    state(CHANNEL_EVENT, { registered: true, rules: { items: [text], version, show_on_join: true } });
  await rule('Sem spam', 1);

  const page = await openAs(browser, ana);
  await toTab(page, 'Canais');
  await expect(page.getByText('Você ainda não está em nenhum canal.')).toBeVisible();
  await listOnlyThoseOf(page, rui);
  // Notes which kind of search request the page makes from here on, one word for each matching
  // address. A search sent while typing would add 'channels?q' and break the exact list expected
  // further down.
  const asked: string[] = [];
  page.on('request', (request) => asked.push(...(request.url().match(/publicRooms|channels\?q|discovery/) ?? [])));
  await button(page, 'Descobrir canais').click();
  await page.getByRole('textbox', { name: 'Buscar canais' }).fill(`#${name}`);
  await expect(page.getByRole('heading', { level: 2 })).toHaveText([`#${name}`]);
  await expect(page.getByText('Só samba')).toBeVisible();
  await expectAccessible(page);

  const enter = button(page, `Entrar em #${name}`);
  const rules = page.getByRole('dialog', { name: `Regras de #${name}` });
  await enter.click();
  await expect(rules).toContainText('1. Sem spam');
  await button(page, 'Cancelar').click();
  await test.step('whoever goes back while entering is shown no channel', async () => {
    // The join is held until the dialog has gone, so its answer reaches somebody who already went
    // back. The join itself still counts, which is why the channel can then be left from the list.
    const join = await holdBack(page, '**/join/**');
    await enter.click();
    await button(page, 'Aceito').click();
    await page.keyboard.press('Escape');
    await expect(rules).toHaveCount(0);
    join(true);
    await button(page, `Sair de #${name}`).click();
    await button(page, `Confirmar saída de #${name}`).click();
  });

  // The channel's state holds a proof worked out from the room and the password, not the password
  // itself. It is set while Ana is outside, so that her next attempt has to ask for it.
  await state(MODES_EVENT, { key: channelKeyProof(roomId, 'batuque') });
  await rule('Sem flood', 2);
  // Rules come before the password: version 2 has to be accepted first, and only then does the
  // alert ask for one. A wrong password keeps her at the field to try again.
  await enter.click();
  await button(page, 'Aceito').click();
  await expect(page.getByRole('alert')).toHaveText('Este canal pede senha.');
  await expect(rules).toHaveCount(0);
  await page.getByRole('textbox', { name: 'Senha do canal' }).fill('pagode');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('Senha errada. Tente de novo.');
  await page.getByRole('textbox', { name: 'Senha do canal' }).fill('batuque');
  await button(page, `Entrar em #${name} com a senha`).click();
  await expect(page.getByRole('textbox', { name: 'Mensagem' })).toBeVisible();
  // Typing asked nothing.
  expect(asked).toEqual(['publicRooms', 'discovery']);

  await button(page, 'Voltar').click();
  // The search outlives the visit to the channel, so it has to be cleared before the list of own
  // channels is looked at.
  await expect(page.getByRole('textbox', { name: 'Buscar canais' })).toHaveValue(`#${name}`);
  await button(page, 'Limpar busca').click();
  await page.getByRole('tab', { name: 'Seus canais' }).click();
  await button(page, `Sair de #${name}`).click();
  await button(page, `Confirmar saída de #${name}`).click();
  await expect(page.getByText('Você ainda não está em nenhum canal público.')).toBeVisible();

  await test.step('the channel opens also from a list that leaves it out by then', async () => {
    // Without the password and with new rules, the row leads straight from the dialog into the
    // channel. Having been joined, the channel no longer belongs among those not yet entered, yet
    // it must still open.
    await state(MODES_EVENT, {});
    await rule('Sem gritos', 3);
    await page.getByRole('tab', { name: 'Que você ainda não entrou' }).click();
    await enter.click();
    await button(page, 'Aceito').click();
    await expect(page.getByRole('textbox', { name: 'Mensagem' })).toBeVisible();
  });
});

test('a group is made of people whom one knows', async ({ browser }) => {
  const [ana, rui, bia] = await Promise.all([adult('ana'), adult('rui'), adult('bia')]);
  const { roomId } = await channel({ api: url, url }, ana);
  // Rui and Bia are no friends of Ana: sharing this channel is enough for both to be offered for
  // the group.
  await joinAll([rui, bia], roomId);

  const [page, ruiPage] = await Promise.all([openAs(browser, ana), openAs(browser, rui)]);
  await button(page, 'Novo').click();
  await page.getByText('Novo grupo').click();
  await expect(button(page, 'Avançar')).toBeDisabled();
  for (const one of [rui, bia]) await page.getByRole('checkbox', { name: nick(one) }).click();
  // The filter leaves one checkbox on the screen while the count stays at two: Rui remains chosen
  // though his row is hidden.
  await page.getByRole('textbox', { name: 'Buscar amigos' }).fill(`@${nick(bia)}`);
  await expect(page.getByRole('checkbox')).toHaveCount(1);
  await expect(page.getByText('2 de até 50 pessoas')).toBeVisible();
  await expectAccessible(page);
  // On a slow device React runs a new field's effects long after the field has the focus.
  await page.evaluate(() => {
    // React's scheduler wakes itself through a MessageChannel, so 200 ms on each post puts its
    // deferred work off. The patch must be in place before the next screen is opened.
    const post = MessagePort.prototype.postMessage;
    MessagePort.prototype.postMessage = function (message: unknown) {
      setTimeout(() => post.call(this, message), 200);
    };
  });
  await button(page, 'Avançar').click();
  // Looks at each frame: `toBeFocused` would find the field only once its effects have run.
  await page.waitForFunction(() => document.activeElement?.matches('textarea'));
  // Typed at the keyboard and not filled into a field, so letters would be lost if the focus came
  // late or moved away. Shift+Enter breaks the line and Enter sends; the text match below takes
  // the line break for a space.
  await page.keyboard.type('bem-vindos,');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('pessoal');
  await page.keyboard.press('Enter');

  await ruiPage.getByRole('button', { name: '1 não lida' }).click();
  await expect(ruiPage.getByText('bem-vindos, pessoal')).toBeVisible();
});
