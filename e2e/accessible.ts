import { readFileSync } from 'node:fs';
import { expect, type Locator, type Page } from '@playwright/test';
import type Axe from 'axe-core';

const AXE = readFileSync(new URL(import.meta.resolve('axe-core/axe.min.js')), 'utf8');

/** In the page, once that script has run. */
declare const axe: typeof Axe;

/** Fails for what keeps people with a screen reader, a keyboard or weak eyes out, in the light and in the dark theme. */
export async function expectAccessible(page: Page): Promise<void> {
  await page.evaluate(AXE);
  for (const colorScheme of ['light', 'dark'] as const) {
    await page.emulateMedia({ colorScheme, reducedMotion: 'reduce' });
    const faults = await page.evaluate(seriousFaults, colorScheme === 'dark' ? { runOnly: 'color-contrast' } : {});
    expect(faults).toEqual([]);
  }
}

async function seriousFaults(options: Axe.RunOptions): Promise<string[]> {
  // Whoever writes on a coloured ground chose both colours, and so did whoever looks at a theme's preview.
  const exclude = 'span[style*=background-color], [aria-label="Prévia do tema"]';
  // A theme follows the device at the next frame.
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  const { violations } = await axe.run({ exclude }, { ...options, resultTypes: ['violations'] });
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join('\n')}`);
}

/** More than anybody has patience for. */
const TABS = 25;

/** How many presses of the Tab key lie between the focus and a control, as the page stands now. */
function tabsAhead(control: HTMLElement | SVGElement): number {
  const all = (control.closest('[aria-modal]') ?? document).querySelectorAll<typeof control>('*');
  const stops = [...all].filter((node) => node.tabIndex >= 0 && node.checkVisibility());
  const ahead = stops.indexOf(control) - stops.indexOf(document.activeElement as HTMLElement);
  return (ahead + stops.length) % stops.length;
}

/** Comes to a control with the Tab key, forwards or else back, and presses it. */
export async function byKeyboard(control: Locator): Promise<void> {
  const { keyboard } = control.page();
  await control.waitFor();
  // The way back may lead into a list that grows under the focus, so it comes first only where the other is too long.
  const [first, then] = (await control.evaluate(tabsAhead)) > TABS ? ['Shift+Tab', 'Tab'] : ['Tab', 'Shift+Tab'];
  const isThere = () => control.evaluate((node) => node === document.activeElement);
  for (let tabs = 0; !(await isThere()); tabs += 1) {
    expect(tabs, `${control} is within reach`).toBeLessThan(3 * TABS);
    await keyboard.press(tabs < TABS ? first : then);
  }
  if (await control.getAttribute('role')) await keyboard.press('Enter');
}
