/*
 * Two features are followed from the page to the server: links between a channel and a partner
 * network, and passwords for other IRC clients. The first test starts servers of its own, because
 * it edits their state directly: it adds the network, an outside nick and a bridged message, then
 * reads the stored links at the end. The second stays in the settings page and loses a response on
 * purpose, to compare what is shown with what the server did.
 */
import { expect, type Page } from '@playwright/test';
import { PAGE } from '../scripts/buildPage';
import { addBridge } from '../server/demo/links';
import { channelOf } from '../server/product/channels/channelRooms';
import { linksOf } from '../server/product/partners/channelLinks';
import { networksOf } from '../server/product/partners/partnerNetworks';
import { startServers } from '../server/start';
import { productApi } from '../server/testing';
import { path } from '../src/api/operation';
import { AVISO_MODO_TODAS, AVISO_VINCULO, CHAVE_EXTERNO } from '../src/irc/channelLinks';
import type { PartnerNetwork } from '../src/irc/partnerNetwork';
import { expectAccessible } from './accessible';
import { again, openSetting } from './openSetting';
import { adult, button, matrix, message, nick, openAs, send, test } from './people';
import { walk } from './screens';

/**
 * Holds just the fields that this journey uses, hence `Partial` here and the cast where it is
 * stored.
 */
const NETWORK: Partial<PartnerNetwork> = { id: 'sul', nome: 'Rede Sul', canais: ['#gatos', '#plantas'] };

const toLinks = (page: Page) => walk(page, ['Mais opções', 'Configurações do canal', 'Rede parceira']);

test('a channel is made with a link, shows who speaks through it, and is unlinked', async ({ browser }) => {
  const { url, hs, product, stop } = await startServers({ page: PAGE, log: () => {} });
  try {
    networksOf(product).set('sul', NETWORK as PartnerNetwork);
    const [ana, rui] = await Promise.all([adult('ana', url), adult('rui', url)]);
    const [page, other] = await Promise.all([openAs(browser, ana), openAs(browser, rui)]);
    await walk(page, ['Novo', 'Criar canal']);
    await page.getByRole('textbox', { name: 'Nome do canal' }).fill('bichos');
    await walk(page, ['Rede Sul', '#gatos', 'Criar canal']);
    await expect(page.getByText(AVISO_VINCULO)).toBeVisible();

    // A `Map` keeps the order of insertion, so the last value is the channel that was just made.
    const { roomId } = [...product.channels.values()].at(-1)!;
    await productApi({ api: url }, ana).registerChannel(roomId);
    await matrix(rui, 'POST', path`/join/${roomId}`);
    // The sign and the capital are deliberate: further down the same person is listed as `nuvem`.
    linksOf(channelOf(product, roomId)).externos = [{ rede: 'rede-sul', nick: '@Nuvem' }];
    // The outside author bears Rui's own nick, so that nothing but the network's name can tell the
    // two apart.
    const author = { rede: 'rede-sul', rede_nome: 'Rede Sul', nick: nick(rui) };
    addBridge({ hs }, roomId)(author, 'oi de fora');
    await walk(other, ['Canais']);
    await expect(other.getByText(`${nick(rui)}: oi de fora`)).toBeVisible();
    // Rui sends the same author data as an ordinary message of his. It must show without the
    // network, since it did not come through the bridge.
    await send(rui, roomId, { msgtype: 'm.text', body: 'oi de mentira', [CHAVE_EXTERNO]: author });

    await walk(other, ['canal bichos']);
    await expect(other.getByText(AVISO_VINCULO)).toBeVisible();
    await expect(message(page, 'oi de fora')).toContainText(`${nick(rui)}/Rede Sul`);
    await expect(message(page, 'oi de mentira')).not.toContainText('Rede');
    await button(page, `Opções de ${nick(rui)}/Rede Sul`).click();
    await expect(button(page, `Vhost: ${nick(rui)}@rede-sul.vorla.example`)).toBeVisible();
    await button(page, 'Canal em comum: #bichos').click();
    await walk(other, ['Quem está onde', 'nuvem']);
    await expect(other.getByRole('heading', { name: 'nuvem/Rede Sul' })).toBeVisible();
    await button(other, 'Rede: Rede Sul').click();

    // The links fail to load at first; the interception has to be lifted before the retry, or that
    // would fail too.
    await page.route(/vinculo-irc$/, (route) => route.abort());
    await toLinks(page);
    await expect(page.getByRole('alert')).toContainText('sem conexão');
    await page.unrouteAll();
    await walk(page, ['Tentar de novo', 'Rede Sul', '#plantas']);
    // `#gatos` was linked when the channel was made, so it is no longer offered and `#plantas`
    // remains.
    await expect(button(page, '#gatos')).toHaveCount(0);
    await button(page, 'Vincular').click();
    await expect(page.getByText('Ligado a #plantas em Rede Sul')).toBeVisible();
    await button(page, 'Todas as redes conversam').click();
    await expect(page.getByRole('alert')).toHaveText(AVISO_MODO_TODAS);
    await expectAccessible(page);

    for (const name of ['#gatos', '#plantas']) {
      await button(page, `Remover vínculo com ${name} em Rede Sul`).click();
      await expect(page.getByText(`Ligado a ${name}`)).toHaveCount(0);
    }
    // Removing both links leaves the chosen mode as it was: `modo` does not fall back when
    // `vinculos` becomes empty.
    expect(linksOf(channelOf(product, roomId))).toMatchObject({ vinculos: [], modo: 'all_authorized' });
  } finally {
    // The pages close before the servers stop, so that none is left calling a server that is going
    // away. Being in `finally`, this also happens after a failed check.
    for (const context of browser.contexts()) await context.close();
    await stop();
  }
});

test('an app password shows once, and is revoked', async ({ browser }) => {
  const { page, who } = await openSetting(browser, 'Senhas de app');
  await button(page, 'WeeChat').click();
  // The outer spaces and the double one are there to be tidied: the password is later listed as
  // `Meu note`.
  await page.getByRole('textbox', { name: 'Nome da senha nova' }).fill(' Meu  note ');
  await page.keyboard.press('Enter');
  const shown = page.getByRole('group', { name: 'Senha de app', exact: true });
  // The text is read while it is on the screen, because after the reopening below the group no
  // longer exists.
  const password = await shown.textContent();
  await expect(page.getByRole('group', { name: 'Comando de conexão' })).toContainText(
    `-sasl_username=${nick(who)} -sasl_password=${password} `,
  );
  await expect(page.getByText('Suas senhas de app · 1 de 10')).toBeVisible();
  await expectAccessible(page);

  await page.keyboard.press('Escape');
  await button(page, 'Senhas de app').click();
  await expect(page.getByText('Último uso: nunca usada')).toBeVisible();
  await expect(shown).toHaveCount(0);
  await button(page, 'Revogar: Meu note').click();
  // The server handles the request, but the response is lost.
  await page.route(/app-passwords\//, (route) => route.fetch().then(() => route.abort()));
  await button(page, 'Revogar "Meu note"').click();
  // The count must reach zero although the page saw its request fail, as the password is gone on
  // the server.
  await expect(page.getByText('Suas senhas de app · 0 de 10')).toBeVisible();
  await again(page, 'Senhas de app');
  await expect(page.getByText('Nenhuma senha ainda.')).toBeVisible();
});
