import type { Browser, Page } from '@playwright/test';
import type { Person } from '../server/testing';
import { STORY_TICK_MS } from '../src/social/storyPlay';
import { button, startAs } from './people';

/** The app with an empty feed: the pictures that other journeys publish would count among the page's files. */
export async function startAlone(browser: Browser, who: Person): Promise<Page> {
  const page = await startAs(browser, who);
  await page.route(/\/v1\/feed(\?|$)/, (route) => route.fulfill({ json: { posts: [] } }));
  await page.reload();
  return page;
}

/** Goes from any tab to that entry of the menu "Criar". */
export async function create(page: Page, entry: string): Promise<void> {
  await page.getByRole('tab', { name: 'Início' }).click();
  await button(page, 'Criar').first().click();
  await page.getByRole('dialog', { name: 'Criar' }).getByRole('button', { name: entry, exact: true }).click();
}

/** Stubs the camera's permission, which a fake camera has from the start. */
export const setCameraPermission = (page: Page, state: PermissionState): Promise<void> =>
  page.evaluate(`void (navigator.permissions.query = async () => ({ state: '${state}' }))`);

/** Fakes the clock of stories: it advances only through the returned function, however slow the machine is. */
export async function holdStoryTime(page: Page): Promise<(ms: number) => Promise<void>> {
  const ticks = await page.evaluateHandle((step) => {
    const held = new Map<number, () => void>();
    const { setInterval: start, clearInterval: stop } = window;
    Object.assign(window, {
      setInterval(run: () => void, ms: number) {
        const id = start(ms === step ? Function() : run, ms);
        if (ms === step) held.set(id, run);
        return id;
      },
      clearInterval(id: number) {
        held.delete(id);
        stop(id);
      },
    });
    return held;
  }, STORY_TICK_MS);
  return (ms) =>
    ticks.evaluate((held, count) => {
      for (let tick = 0; tick < count; tick += 1) for (const run of held.values()) run();
    }, ms / STORY_TICK_MS);
}
