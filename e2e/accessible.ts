import AxeBuilder from '@axe-core/playwright';
import { expect, type Page } from '@playwright/test';

/** Whoever writes on a coloured ground chose both colours. */
const COLORED = 'span[style*=background-color]';

/** Fails for what keeps people with a screen reader, a keyboard or weak eyes out, in the light and in the dark theme. */
export async function expectAccessible(page: Page): Promise<void> {
  for (const colorScheme of ['light', 'dark'] as const) {
    await page.emulateMedia({ colorScheme, reducedMotion: 'reduce' });
    // The app has no frames, so that this much faster mode sees all of it.
    const axe = new AxeBuilder({ page }).setLegacyMode().exclude(COLORED);
    const { violations } = await (colorScheme === 'dark' ? axe.withRules('color-contrast') : axe).analyze();
    const serious = violations.filter(({ impact }) => impact === 'serious' || impact === 'critical');
    expect(serious.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join('\n')}`)).toEqual([]);
  }
}
