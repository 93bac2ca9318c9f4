import type { Browser, Page } from '@playwright/test';
import type { Person } from '../server/testing';
import { adult, button, openAs, toMenu } from './people';

/** Opens one sheet of the settings, on a page that has just loaded. */
export async function setting(page: Page, name: string): Promise<void> {
  await toMenu(page);
  await button(page, /^Configurações/).click();
  await button(page, new RegExp(`^${name}`))
    .first()
    .click();
}

/** Reloads the page first, so that only what was stored still shows. */
export async function again(page: Page, name: string): Promise<void> {
  await page.reload();
  await setting(page, name);
}

/** One sheet of the settings of somebody new, or of `who`. */
export async function openSetting(browser: Browser, name: string, who?: Person): Promise<{ page: Page; who: Person }> {
  const somebody = who ?? (await adult('ana'));
  const page = await openAs(browser, somebody);
  await setting(page, name);
  return { page, who: somebody };
}
