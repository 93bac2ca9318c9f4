/*
 * Walks to the app's screens by keyboard and checks the accessibility of each, with tests
 * generated from the tables OUTSIDE and INSIDE. The OUTSIDE screens share one demo per worker,
 * while each group of INSIDE screens signs in on a demo of its own.
 */
import { test as base } from '@playwright/test';
import { PAGE } from '../scripts/buildPage';
import { type RunningServers, startServers } from '../server/start';
import { byKeyboard, expectAccessible } from './accessible';
import { INSIDE, OUTSIDE, SIGN_IN, walk } from './screens';

// biome-ignore lint/correctness/noEmptyPattern: a fixture names what it needs this way
async function startDemo({}, use: (demo: RunningServers) => Promise<void>): Promise<void> {
  const demo = await startServers({ page: PAGE, demo: true, log: () => {} });
  await use(demo);
  await demo.stop();
}

// Isolates the tests: a long walk reads and changes much, so each gets a demo of its own.
const test = base.extend<{ ownDemo: RunningServers }, { demo: RunningServers }>({
  ownDemo: startDemo,
  demo: [startDemo, { scope: 'worker' }],
});

for (const [name, steps] of Object.entries(OUTSIDE))
  test(`everybody can come to ${name} and use it`, async ({ page, demo }) => {
    test.slow();
    await page.goto(demo.url);
    await walk(page, steps, byKeyboard);
    await expectAccessible(page);
  });

const screens = Object.entries(INSIDE);
const WALKS = Math.ceil(screens.length / 10);

for (let first = 0; first < WALKS; first += 1) {
  // Deals the screens out in turn, at most ten to a walk: 23 screens would make 3 walks, of 8, 8
  // and 7.
  const some = screens.filter((_, place) => place % WALKS === first);
  test(`everybody can come to ${some.map(([name]) => name).join(', ')} and use them`, async ({
    page,
    ownDemo: demo,
  }) => {
    test.slow();
    await page.goto(demo.url);
    await walk(page, SIGN_IN);
    for (const [name, steps] of some)
      await test.step(name, async () => {
        // Starts each screen from the same address, so its steps don't depend on where the last
        // one ended.
        await page.goto(demo.url);
        await walk(page, steps, byKeyboard);
        await expectAccessible(page);
      });
  });
}
