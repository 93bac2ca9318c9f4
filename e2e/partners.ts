/*
 * Starts a set of servers and an IRC network for a test, and leads a page through the partner
 * area: the rules accepted under the settings, then the channel found and entered. The tests
 * accept the rules before they call `enterSala`.
 */
import { type Browser, expect, type Page } from '@playwright/test';
import { PAGE } from '../scripts/buildPage';
import { certificate, startIrc, testNetwork } from '../server/irc/testing';
import { networksOf } from '../server/product/partners/partnerNetworks';
import { type RunningServers, startServers } from '../server/start';
import type { Person } from '../server/testing';
import { openSetting } from './openSetting';
import { test as base, button } from './people';

/** A fixture: each test gets servers of its own, beside a partner network that speaks TLS. */
export const test = base.extend<{ net: RunningServers & { ircPort: number } }>({
  // biome-ignore lint/correctness/noEmptyPattern: a fixture names what it needs this way
  net: async ({}, use) => {
    // Made first because both sides need it: the network speaks with it, and the relay is given it
    // as the authority to check against.
    const tls = certificate();
    const [servers, irc] = await Promise.all([startServers({ page: PAGE, relay: { ca: tls.cert } }), startIrc(tls)]);
    // Only now is the port known, and the entry must be there before `use` hands the servers to
    // the test.
    networksOf(servers.product).set('teste', testNetwork(irc.port));
    await use({ ...servers, ircPort: irc.port });
    await Promise.all([servers.stop(), irc.stop()]);
  },
});

export const toChannels = (page: Page) => page.getByRole('tab', { name: /^Canais/ }).click();

export const card = (page: Page, action: string) => button(page, `${action} #sala, canal parceiro da rede Rede Teste`);

export async function acceptRules(page: Page): Promise<void> {
  await page.getByRole('switch', { name: 'Conversar em redes parceiras' }).click();
  await button(page, 'Li e aceito as regras').click();
  // Waits until the network shows, so callers go on only once the switch has worked.
  await expect(page.getByText('Rede Teste · 127.0.0.1')).toBeVisible();
}

export async function switchedOn(browser: Browser, who: Person): Promise<Page> {
  const { page } = await openSetting(browser, 'Outras redes', who);
  await acceptRules(page);
  return page;
}

export async function enterSala(page: Page): Promise<void> {
  await toChannels(page);
  await button(page, 'Descobrir canais').first().click();
  await card(page, 'Entrar em').click();
}
