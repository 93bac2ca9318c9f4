import { type Browser, chromium } from '@playwright/test';
import config from '../playwright.config';
import { buildPage } from '../scripts/buildPage';
import { type RunningServers, type ServerOptions, startServers } from '../server/start';
import type { Figure } from './figure';

let page: string | undefined;

/** Makes a benchmark that runs the exported app on servers of its own, in a browser like that of the journeys. */
export const inChromium =
  (measure: (servers: RunningServers, window: Browser) => Promise<Figure[]>, options?: ServerOptions) =>
  async (): Promise<Figure[]> => {
    page ??= buildPage('--source-maps');
    const servers = await startServers({ page, log: () => {}, ...options });
    const window = await chromium.launch(config.use!.launchOptions);
    try {
      return await measure(servers, window);
    } finally {
      await window.close();
      await servers.stop();
    }
  };

/** A page of a phone's size. */
export async function phonePage(window: Browser) {
  const { viewport, locale, contextOptions } = config.use!;
  const page = await window.newPage({ viewport, locale, ...contextOptions });
  // A stub: tsx wraps named functions in `__name`, also those that are sent to the page.
  await page.addInitScript('window.__name = (named) => named');
  return page;
}
