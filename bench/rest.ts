import type { Browser, Request } from '@playwright/test';
import { drawn, watchDraws } from '../e2e/draws';
import { toTab } from '../e2e/people';
import type { RunningServers } from '../server/start';
import type { Person } from '../server/testing';
import { HOUR, MINUTE } from '../src/base/calendar';
import type { Figure } from './figure';
import { inChromium, phonePage } from './inChromium';
import { FEW, MANY, personWith } from './personWith';

const TABS = ['Início', 'Conversas', 'Canais'];

/**
 * In seconds: what a screen gets to settle, a rest in which the slowest poller has its turn, and the long poll of a
 * sync.
 */
const [SETTLE, REST, SYNC] = [60, 300, 30];

/** Leaves that person's app idle on each tab, and counts its redraws and requests there. */
async function leaveAlone({ url, clock }: RunningServers, window: Browser, who: Person) {
  const page = await phonePage(window);
  await page.clock.install({ time: clock.now() });
  await page.addInitScript((saved) => localStorage.setItem('bv.session', saved), JSON.stringify(who));

  // The long poll of the homeserver waits in real time, while the page's clock is a fake. So a sync is held here, and
  // answered when its time has come.
  const isWait = (address: string) => /\/sync\?.*since=/.test(address);
  let answerSync: (() => Promise<void>) | undefined;
  await page.route(
    ({ href }) => isWait(href),
    (route) => {
      answerSync = () =>
        route.continue({
          url: route
            .request()
            .url()
            .replace(/timeout=\d+/, 'timeout=0'),
        });
    },
  );
  const asked: Request[] = [];
  page.on('request', (request) => isWait(request.url()) || asked.push(request));
  const pass = async (seconds: number) => {
    for (let second = 0; second < seconds; second += 1) {
      if (second % SYNC === 0) await answerSync?.().finally(() => (answerSync = undefined));
      await Promise.all([page.clock.runFor(1000), clock.advance(1000)]);
      await Promise.all(asked.map((request) => request.response()));
    }
  };

  await page.goto(url);
  await watchDraws(page);
  asked.length = 0;
  const counts = [];
  for (const tab of TABS) {
    await toTab(page, tab);
    await page
      .getByText(tab === 'Início' ? 'Bom dia!' : /^#?sala-/)
      .first()
      .waitFor();
    await pass(SETTLE);
    await drawn(page);
    asked.length = 0;
    await pass(REST);
    const draws = await drawn(page);
    for (const props of draws) console.error(`drawn at rest on ${tab}: a component with ${props}`);
    counts.push({ tab, draws: draws.size, requests: asked.length });
  }
  await page.close();
  return counts;
}

/** The idle cost of the app: redraws and requests while nothing happens. */
export const rest = inChromium(async (servers, window) => {
  const people = [await personWith(servers, FEW), await personWith(servers, MANY)];
  // From then on the relative times of the posts, which cause redraws, stay the same for a while.
  await servers.clock.advance(2 * HOUR + MINUTE);
  const few = await leaveAlone(servers, window, people[0]!);
  const many = await leaveAlone(servers, window, people[1]!);
  return many.flatMap(({ tab, draws, requests }, n): Figure[] => [
    [`at rest on ${tab} with ${MANY} rooms, components drawn`, draws, 0],
    [`at rest on ${tab}, requests with ${MANY} rooms against ${FEW}`, requests / few[n]!.requests, 1.2],
  ]);
});
