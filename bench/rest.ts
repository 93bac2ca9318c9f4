import type { Browser, Request } from '@playwright/test';
import { drawn, watchDraws } from '../e2e/draws';
import { adult, matrix, toTab } from '../e2e/people';
import type { RunningServers } from '../server/start';
import type { Person } from '../server/testing';
import { path } from '../src/api/operation';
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

/** How many seconds somebody types, and then pauses. */
const TYPING = 5;

/**
 * Leaves that person's app idle on each tab, and counts its redraws and requests there; on the last one also the
 * requests while somebody types in a room that isn't open.
 */
async function leaveAlone({ url, clock }: RunningServers, window: Browser, who: Person) {
  const other = await adult('bia', url);
  const { room_id } = await matrix(other, 'POST', '/createRoom', { preset: 'public_chat' });
  await matrix(who, 'POST', path`/join/${room_id}`);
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
  asked.length = 0;
  for (let second = 0; second < REST; second += TYPING) {
    const typing = second % (2 * TYPING) === 0;
    await matrix(other, 'PUT', path`/rooms/${room_id}/typing/${other.userId}`, { typing, timeout: HOUR });
    await pass(TYPING);
  }
  await page.close();
  return { counts, whileTyping: asked.length };
}

/** The idle cost of the app: redraws and requests while nothing happens. */
export const rest = inChromium(async (servers, window) => {
  const people = [await personWith(servers, FEW), await personWith(servers, MANY)];
  // From then on the relative times of the posts, which cause redraws, stay the same for a while.
  await servers.clock.advance(2 * HOUR + MINUTE);
  const few = await leaveAlone(servers, window, people[0]!);
  const many = await leaveAlone(servers, window, people[1]!);
  return [
    ...many.counts.flatMap(({ tab, draws, requests }, n): Figure[] => [
      [`at rest on ${tab} with ${MANY} rooms, components drawn`, draws, 0],
      [`at rest on ${tab}, requests with ${MANY} rooms against ${FEW}`, requests / few.counts[n]!.requests, 1.2],
    ]),
    [
      'requests while somebody types in another room, against rest',
      many.whileTyping / many.counts.at(-1)!.requests,
      1.2,
    ],
  ];
});
