import { readFileSync } from 'node:fs';
import { expect, type Locator, type Page } from '@playwright/test';
import type Axe from 'axe-core';

const AXE = readFileSync(new URL(import.meta.resolve('axe-core/axe.min.js')), 'utf8');

/** A global of the page, once axe's script has run there. */
declare const axe: typeof Axe;

/** Fails for each serious accessibility fault that axe finds, in the light and in the dark theme. */
export async function expectAccessible(page: Page): Promise<void> {
  await page.evaluate(AXE);
  for (const colorScheme of ['light', 'dark'] as const) {
    await page.emulateMedia({ colorScheme, reducedMotion: 'reduce' });
    const faults = await page.evaluate(seriousFaults, colorScheme === 'dark' ? { runOnly: 'color-contrast' } : {});
    expect(faults).toEqual([]);
  }
}

async function seriousFaults(options: Axe.RunOptions): Promise<string[]> {
  // Excluded, since people chose both colours: text on a coloured ground, and the preview of a theme.
  const exclude = 'span[style*=background-color], [aria-label="Prévia do tema"]';
  // A theme follows the device at the next frame.
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  const { violations } = await axe.run({ exclude }, { ...options, resultTypes: ['violations'] });
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join('\n')}`);
}

/** Waits until a screen reader would say this by itself: it stands in a live region of the browser's accessibility tree. */
export async function expectSpoken(page: Page, text: string): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  const spoken = async () => {
    const { nodes } = await browser.send('Accessibility.getFullAXTree');
    const isLive = ({ properties }: (typeof nodes)[number]) => properties?.some(({ name }) => name === 'live');
    const within = new Set(nodes.filter(isLive).flatMap(({ childIds = [] }) => childIds));
    return nodes.filter(({ nodeId }) => within.has(nodeId)).map(({ name }) => name?.value);
  };
  // A message stands there for three seconds only, so the caller begins to wait before it is sent.
  await expect.poll(spoken, { intervals: [100] }).toContain(text);
}

/** The most presses to reach a control: nobody has the patience for more. */
const TABS = 25;

/** The key that leads the shorter way to a control, as the page stands now; none once it has the focus. */
function keyTowards(control: HTMLElement | SVGElement): 'Tab' | 'Shift+Tab' | undefined {
  if (control === document.activeElement) return;
  const all = (control.closest('[aria-modal]') ?? document).querySelectorAll<typeof control>('*');
  const stops = [...all].filter((node) => node.tabIndex >= 0 && node.checkVisibility());
  const ahead = stops.indexOf(control) - stops.indexOf(document.activeElement as HTMLElement);
  return (ahead + stops.length) % stops.length > stops.length / 2 ? 'Shift+Tab' : 'Tab';
}

/** Comes to a control with the Tab key and presses it. The way is looked at after each key: the page may still grow. */
export async function byKeyboard(control: Locator): Promise<void> {
  const { keyboard } = control.page();
  await control.waitFor();
  const presses = { Tab: 0, 'Shift+Tab': 0 };
  for (let key = await control.evaluate(keyTowards); key; key = await control.evaluate(keyTowards)) {
    expect(presses[key]++, `${control} is within reach`).toBeLessThan(TABS);
    await keyboard.press(key);
  }
  if (await control.getAttribute('role')) await keyboard.press('Enter');
}
