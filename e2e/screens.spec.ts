import { test as base, expect, type Locator } from '@playwright/test';
import { PAGE } from '../scripts/buildPage';
import { type RunningServers, startServers } from '../server/start';
import { expectAccessible } from './accessible';
import { INSIDE, OUTSIDE, SIGN_IN, walk } from './screens';

// biome-ignore lint/correctness/noEmptyPattern: a fixture names what it needs this way
async function startDemo({}, use: (demo: RunningServers) => Promise<void>): Promise<void> {
  const demo = await startServers({ page: PAGE, demo: true, log: () => {} });
  await use(demo);
  await demo.stop();
}

// A long walk reads and changes much, so it has a demo of its own: what it finds depends on no other test.
const test = base.extend<{ ownDemo: RunningServers }, { demo: RunningServers }>({
  ownDemo: startDemo,
  demo: [startDemo, { scope: 'worker' }],
});

/** More than anybody has patience for. */
const TABS = 25;

/** Comes to a control with the Tab key, forwards or else back, and presses it. */
async function byKeyboard(control: Locator): Promise<void> {
  const { keyboard } = control.page();
  await control.waitFor();
  const isThere = () => control.evaluate((node) => node === document.activeElement);
  for (let tabs = 0; !(await isThere()); tabs += 1) {
    expect(tabs, `${control} is within reach`).toBeLessThan(3 * TABS);
    await keyboard.press(tabs < TABS ? 'Tab' : 'Shift+Tab');
  }
  if (await control.getAttribute('role')) await keyboard.press('Enter');
}

for (const [name, steps] of Object.entries(OUTSIDE))
  test(`everybody can come to ${name} and use it`, async ({ page, demo }) => {
    await page.goto(demo.url);
    await walk(page, steps, byKeyboard);
    await expectAccessible(page);
  });

const PARTS = 12;
const screens = Object.entries(INSIDE);

for (let part = 0; part < PARTS; part += 1) {
  const some = screens.filter((_, place) => place % PARTS === part);
  test(`everybody can come to ${some.map(([name]) => name).join(', ')} and use them`, async ({
    page,
    ownDemo: demo,
  }) => {
    test.slow();
    await page.goto(demo.url);
    await walk(page, SIGN_IN);
    for (const [name, steps] of some)
      await test.step(name, async () => {
        await page.goto(demo.url);
        await walk(page, steps, byKeyboard);
        await expectAccessible(page);
      });
  });
}
