import type { Browser, Page } from '@playwright/test';
import { toTab } from '../e2e/people';
import type { Person } from '../server/testing';
import { MINUTE } from '../src/base/calendar';
import { inChromium, phonePage } from './inChromium';
import { median } from './medians';
import { MANY, personWith } from './personWith';

const ROUNDS = 5;

/** Milliseconds from `load` until the list of channels shows. */
async function untilListed(page: Page, load: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await load();
  await toTab(page, 'Canais');
  await page
    .getByText(/^#?sala-/)
    .first()
    .waitFor();
  return performance.now() - start;
}

/** The first start in a browser, and the next one. */
async function starts(window: Browser, who: Person) {
  const page = await phonePage(window);
  await page.addInitScript((saved) => localStorage.setItem('bv.session', saved), JSON.stringify(who));
  // The first sync has been saved when the next one begins.
  const saved = page.waitForRequest(/\/sync\?.*since=/);
  const first = await untilListed(page, () => page.goto(who.baseUrl));
  await saved;
  const next = await untilListed(page, () => page.reload());
  await page.close();
  return { first, next };
}

/** What the last sync, kept in the browser, spares a start. */
export const reload = inChromium(async (servers, window) => {
  const who = await personWith(servers, MANY);
  await servers.clock.advance(MINUTE);
  const times = [];
  for (let round = 0; round < ROUNDS; round += 1) times.push(await starts(window, who));
  const ratio = median(times.map(({ next }) => next)) / median(times.map(({ first }) => first));
  return [[`a reload to the list of ${MANY} rooms, against the first start`, ratio, 0.5]];
});
