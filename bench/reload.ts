import { chromium, type Page } from '@playwright/test';
import { toTab } from '../e2e/people';
import config from '../playwright.config';
import type { Person } from '../server/testing';
import { MINUTE } from '../src/base/calendar';
import { inChromium } from './inChromium';
import { median } from './medians';
import { FEW, MANY, personWith } from './personWith';

const ROUNDS = 5;

/** A phone's line: its latency in milliseconds, and the bytes that it carries in a second. */
const LINE = { offline: false, latency: 100, downloadThroughput: 625_000, uploadThroughput: 250_000 };

/** Milliseconds until the list of channels shows after a reload. */
async function untilListed(page: Page): Promise<number> {
  const start = performance.now();
  await page.reload();
  await toTab(page, 'Canais');
  await page
    .getByText(/^#?sala-/)
    .first()
    .waitFor();
  return performance.now() - start;
}

/** An account's first start in a browser that knows the app, and the next one. */
async function starts(who: Person, earlier: Person) {
  // Only a browser with a profile keeps large files.
  const profile = await chromium.launchPersistentContext('', { ...config.use, ...config.use!.launchOptions });
  const page = profile.pages()[0]!;
  const signIn = (person: Person) =>
    page.evaluate((creds) => localStorage.setItem('bv.session', creds), JSON.stringify(person));
  await page.goto(who.baseUrl);
  await signIn(earlier);
  await untilListed(page);
  const devTools = await profile.newCDPSession(page);
  await devTools.send('Network.emulateNetworkConditions', LINE);
  await signIn(who);
  // The first sync has been saved when the next one begins.
  const saved = page.waitForRequest(/\/sync\?.*since=/);
  const first = await untilListed(page);
  await saved;
  const next = await untilListed(page);
  await profile.close();
  return { first, next };
}

/** What the last sync, kept in the browser, spares a start. */
export const reload = inChromium(async (servers) => {
  const [who, earlier] = [await personWith(servers, MANY), await personWith(servers, FEW)];
  await servers.clock.advance(MINUTE);
  const times = [];
  for (let round = 0; round < ROUNDS; round += 1) times.push(await starts(who, earlier));
  const ratio = median(times.map(({ next }) => next)) / median(times.map(({ first }) => first));
  return [[`a reload to the list of ${MANY} rooms, against the first start`, ratio, 0.5]];
});
