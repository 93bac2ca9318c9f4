import type { Browser } from '@playwright/test';
import { toTab } from '../e2e/people';
import type { Person } from '../server/testing';
import { MINUTE } from '../src/base/calendar';
import { inChromium, phonePage } from './inChromium';
import { FEW, MANY, personWith } from './personWith';

/** How many requests that person's app makes until its list of channels shows. */
async function asked(window: Browser, who: Person): Promise<number> {
  const page = await phonePage(window);
  await page.addInitScript((saved) => localStorage.setItem('bv.session', saved), JSON.stringify(who));
  let requests = 0;
  page.on('request', (request) => {
    if (['fetch', 'xhr'].includes(request.resourceType())) requests += 1;
  });
  await page.goto(who.baseUrl);
  await toTab(page, 'Canais');
  await page
    .getByText(/^#?sala-/)
    .first()
    .waitFor();
  const counted = requests;
  await page.close();
  return counted;
}

/** What the app asks for before it shows the first list. */
export const opening = inChromium(async (servers, window) => {
  const [few, many] = [await personWith(servers, FEW), await personWith(servers, MANY)];
  // Whoever has just joined a room is greeted there.
  await servers.clock.advance(MINUTE);
  // Some later requests may be among them, by chance: the more starts, the less these weigh.
  let [ofMany, ofFew] = [0, 0];
  for (let start = 0; start < 5; start += 1) {
    ofMany += await asked(window, many);
    ofFew += await asked(window, few);
  }
  return [[`requests before the first list, with ${MANY} rooms against ${FEW}`, ofMany / ofFew, 1.2]];
});
