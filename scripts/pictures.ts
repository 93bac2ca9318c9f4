import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from '@playwright/test';
import { COMPACT, INSIDE, OUTSIDE, type Screens, SIGN_IN, type Steps, walk } from '../e2e/screens';
import { startServers } from '../server/start';
import { buildPage } from './buildPage';
import { findChromium } from './chromium';

const SIZES = [
  { width: 390, height: 844 },
  { width: 1280, height: 800 },
];

/** The folder for the pictures, and a part of the names of those that are wanted. */
const [folder = 'pictures', wanted = ''] = process.argv.slice(2);

mkdirSync(folder, { recursive: true });
const servers = await startServers({ page: buildPage(), demo: true, log: () => {} });
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream'],
});

/** The page once nothing moves any more; what never rests is taken as it is. */
async function stillPicture(page: Page): Promise<Buffer> {
  await page.mouse.move(0, 0);
  let picture = await page.screenshot();
  for (let tries = 0; tries < 10; tries += 1) {
    const before = picture;
    await page.waitForTimeout(350);
    picture = await page.screenshot();
    if (picture.equals(before)) break;
  }
  return picture;
}

/** Takes screens one after the other: the first steps once, the others from each start of the app on. */
async function tour(screens: Screens, first: Steps = [], each: Steps = []): Promise<void> {
  const chosen = Object.entries(screens).filter(([name]) => name.includes(wanted));
  if (!chosen.length) return;
  const context = await browser.newContext({ locale: 'pt-BR', viewport: SIZES[0], reducedMotion: 'reduce' });
  const page = await context.newPage();
  await page.goto(servers.url);
  await walk(page, first);
  for (const [name, steps] of chosen) {
    await page.setViewportSize(SIZES[0]!);
    await page.emulateMedia({ colorScheme: 'light' });
    await page.goto(servers.url);
    await walk(page, [...each, ...steps]).catch(({ message }) => console.warn(`${name}: ${message}`));
    for (const size of SIZES) {
      await page.setViewportSize(size);
      for (const colorScheme of ['light', 'dark'] as const) {
        await page.emulateMedia({ colorScheme });
        writeFileSync(join(folder, `${name} ${size.width} ${colorScheme}.png`), await stillPicture(page));
      }
    }
  }
  await context.close();
}

/** Nobody is signed in at first: each of these screens gets a browser profile of its own. */
async function outside(): Promise<void> {
  for (const [name, steps] of Object.entries(OUTSIDE)) await tour({ [name]: steps });
}

/** What the compact look changes; pictures are links there. */
const inCompact = Object.entries(INSIDE)
  .filter(([name]) => /^(talk|channel|room|direct|group|you|search|profile)/.test(name) && name !== 'room-picture')
  .map(([name, steps]) => [`${name} compact`, steps]);

await Promise.all([outside(), tour(INSIDE, SIGN_IN), tour(Object.fromEntries(inCompact), SIGN_IN, COMPACT)]);
await browser.close();
await servers.stop();
process.exit();
