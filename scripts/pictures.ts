import { mkdirSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from '@playwright/test';
import { COMPACT, INSIDE, OUTSIDE, SIGN_IN, type Steps, walk } from '../e2e/screens';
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
const built = buildPage();
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream'],
});

/** A screenshot of the page once it is stable, so that two in a row are equal; what never rests is taken as it is. */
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

async function take(page: Page, name: string, steps: Steps): Promise<void> {
  await walk(page, steps).catch(({ message }) => console.warn(`${name}: ${message}`));
  for (const size of SIZES) {
    await page.setViewportSize(size);
    for (const colorScheme of ['light', 'dark'] as const) {
      await page.emulateMedia({ colorScheme });
      writeFileSync(join(folder, `${name} ${size.width} ${colorScheme}.png`), await stillPicture(page));
    }
  }
}

/** What the compact look changes; pictures are links there. */
const IN_COMPACT = /^(talk|channel|room(?!-picture)|direct|group|you|search|profile)/;

/** Those in the compact look come last: it stays on once it was chosen. */
const waiting = [
  ...Object.entries(OUTSIDE).map(([name, steps]) => ({ name, steps, isInside: false })),
  ...Object.entries(INSIDE).map(([name, steps]) => ({ name, steps, isInside: true })),
  ...Object.entries(INSIDE)
    .filter(([name]) => IN_COMPACT.test(name))
    .map(([name, steps]) => ({ name: `${name} compact`, steps: [...COMPACT, ...steps], isInside: true })),
].filter(({ name }) => name.includes(wanted));

/**
 * One worker of a pool: takes the next screen while there is one, in a demo of its own. Whoever isn't marina gets a new
 * browser profile.
 */
async function photographer(): Promise<void> {
  const servers = await startServers({ page: built, demo: true, log: () => {} });
  const open = async (first: Steps = []) => {
    // A context of its own: the way to a screen may open a second page in it.
    const context = await browser.newContext({ locale: 'pt-BR', viewport: SIZES[0], reducedMotion: 'reduce' });
    const page = await context.newPage();
    await page.goto(servers.url);
    await walk(page, first);
    return page;
  };
  let marina: Page | undefined;
  for (let next = waiting.shift(); next; next = waiting.shift()) {
    const { name, steps, isInside } = next;
    if (isInside) {
      marina ??= await open(SIGN_IN);
      await marina.setViewportSize(SIZES[0]!);
      await marina.emulateMedia({ colorScheme: 'light' });
      await marina.goto(servers.url);
      await take(marina, name, steps);
    } else {
      const page = await open();
      await take(page, name, steps);
      await page.context().close();
    }
  }
  await marina?.context().close();
  await servers.stop();
}

// In parallel, since most of the time goes into waiting for pages to rest.
await Promise.all(Array.from({ length: Math.min(waiting.length, availableParallelism(), 6) }, photographer));
await browser.close();
process.exit();
