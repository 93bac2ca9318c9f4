/*
 * Checks in a browser that the message list holds still under someone who reads it, and that it
 * draws only the rows it must. longChannel fills a room and returns a page with an open function,
 * so that a test can set up routes or watch draws before the channel loads. For stillness,
 * lineInView picks a line and movement measures it while an action runs. For drawing, the sets
 * that drawn returns are compared with the ids of sent events.
 */
import { type Browser, type ElementHandle, expect, type Page } from '@playwright/test';
import { channel } from '../server/testing';
import { path } from '../src/api/operation';
import { drawn, watchDraws } from './draws';
import { adult, button, field, matrix, message, openAs, send, test, toTab } from './people';
import { cornersPhoto, sendPicture } from './photos';

const url = process.env.APP!;

const timeline = (page: Page) => page.getByRole('region', { name: 'Mensagens' });

/** Ana and a channel in which Rui wrote from "linha 1" on; what stands between the first and the last is in any order. */
async function longChannel(browser: Browser, lines: number) {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const { roomId, name } = await channel({ api: url, url }, rui);
  await matrix(ana, 'POST', path`/join/${roomId}`);
  const say = (n: number) => send(rui, roomId, `${'e mais '.repeat((n * 7) % 40)}linha ${n}`);
  // The first and the last line are each awaited alone, so they are the oldest and the newest.
  // With 120 lines, the parallel part sends 2 to 119.
  await say(1);
  await Promise.all(Array.from({ length: lines - 2 }, (_, index) => say(index + 2)));
  await say(lines);
  const page = await openAs(browser, ana);
  const open = async () => {
    await toTab(page, 'Canais');
    await button(page, new RegExp(`^canal ${name}`)).click();
    await expect(message(page, `linha ${lines}`)).toBeVisible();
  };
  return { page, open, rui, roomId };
}

/** The line that somebody reads in the middle of the screen. */
const lineInView = async (page: Page) =>
  (await timeline(page).evaluateHandle((list) => {
    const { top, height } = list.getBoundingClientRect();
    // Takes the first article in document order whose bottom lies below the middle: in a list at
    // 100 that is 600 high, one that ends beyond 400.
    return [...list.querySelectorAll('[role=article]')].find(
      (line) => line.getBoundingClientRect().bottom > top + height / 2,
    )!;
  })) as ElementHandle<Element>;

/**
 * From its next load on, the page lacks what Safari lacks: scroll anchoring, `field-sizing` and
 * `Promise.withResolvers`.
 */
const asInSafari = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    Reflect.deleteProperty(Promise, 'withResolvers');
    const missing = new CSSStyleSheet();
    missing.replaceSync('* { overflow-anchor: none !important; field-sizing: fixed !important }');
    document.adoptedStyleSheets = [missing];
    // The real function is kept first, because the replacement still calls it for other features.
    const { supports } = CSS;
    CSS.supports = (...asked: string[]) =>
      !/overflow-anchor|field-sizing/.test(asked[0]!) && supports(...(asked as [string]));
  });

/** The layout shift of a line while something happens, in pixels, over the frames that were drawn. */
async function movement(line: ElementHandle<Element>, happen: () => Promise<unknown>): Promise<number> {
  const watch = await line.evaluateHandle((node) => {
    const seen = { least: Number.POSITIVE_INFINITY, most: Number.NEGATIVE_INFINITY };
    // Observed anew each time, so that it is called once for each frame, after the layout.
    const watcher = new IntersectionObserver(([entry]) => {
      // A line taken out of the page counts as infinitely low, so the result is Infinity or NaN,
      // and either fails toBeLessThan(1).
      const top = node.isConnected ? entry!.boundingClientRect.top : Number.POSITIVE_INFINITY;
      seen.least = Math.min(seen.least, top);
      seen.most = Math.max(seen.most, top);
      watcher.unobserve(node);
      watcher.observe(node);
    });
    watcher.observe(node);
    return { seen, watcher };
  });
  await happen();
  return watch.evaluate(async ({ seen, watcher }) => {
    for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
    watcher.disconnect();
    // This is the spread, not the final offset: tops of 300, 320 and 300 give 20, although the
    // line ended where it began.
    return seen.most - seen.least;
  });
}

test('nothing moves under the reader', async ({ browser }) => {
  const { page, open, rui, roomId } = await longChannel(browser, 120);
  const held = { picture: () => {}, older: () => {} };
  for (const [name, address] of [
    ['picture', '**/thumbnail/**'],
    ['older', '**/messages?*'],
  ] as const) {
    // The promise's executor runs at once, so held[name] is the release function before the route
    // exists. Requests wait on the same promise: one call lets go of those waiting and of those
    // still to come.
    const free = new Promise<void>((resolve) => {
      held[name] = resolve;
    });
    await page.route(address, (route) => free.then(() => route.continue()));
  }
  await open();
  await sendPicture(rui, roomId, cornersPhoto());
  const picture = button(page, 'Foto cantos.jpg');
  await expect(picture).toBeVisible();
  await timeline(page).hover();
  await page.mouse.wheel(0, -600);
  await expect(picture).not.toBeInViewport();
  const changes = movement(await lineInView(page), async () => {
    held.picture();
    await expect(picture.locator('img')).toBeAttached();
    await send(rui, roomId, 'novidade!');
    await expect(message(page, 'novidade!')).toBeAttached();
  });
  expect(await changes).toBeLessThan(1);

  // A filter refuses the first request for the older page.
  const refusal = { status: 403, headers: { 'access-control-allow-origin': '*' }, body: '<html>Bloqueado' };
  // Playwright tries the newest matching route first, so one request gets this 403 and the next
  // falls to the held route. The CORS header lets the page read the status even from another
  // origin.
  await page.route('**/messages?*', (route) => route.fulfill(refusal), { times: 1 });
  // Offsets in this list run from 0 at the newest line to negative values, and the browser clamps
  // this one to the oldest loaded line.
  await timeline(page).evaluate((list) => list.scrollTo(0, -list.scrollHeight));
  const older = movement(await lineInView(page), async () => {
    const { length } = await page.getByRole('article').all();
    held.older();
    await expect.poll(() => page.getByRole('article').count()).toBeGreaterThan(length);
  });
  expect(await older).toBeLessThan(1);
  await expect(async () => {
    await page.mouse.wheel(0, -3000);
    await expect(message(page, 'linha 1')).toBeVisible({ timeout: 500 });
  }).toPass();
  await message(page, 'linha 1').press('Enter');
  await button(page, 'Abrir fio').click();
  await button(page, 'Voltar').click();
  await expect(message(page, 'linha 1')).toBeInViewport();

  await test.step('nor in Safari, where the field grows all the same', async () => {
    await asInSafari(page);
    await page.reload();
    await open();
    const height = async () => (await field(page).boundingBox())!.height;
    // Array elements are evaluated in order, so line is the height before the text goes in.
    const [line] = [await height(), await field(page).fill('uma\nduas\ntrês')];
    expect(await height()).toBeGreaterThan(line + 30);
    await timeline(page).hover();
    await page.mouse.wheel(0, -600);
    await expect(message(page, 'novidade!')).not.toBeInViewport();
    // A race: a scroll event also comes between a new message and the next measurement of the list.
    await timeline(page).evaluate((list) => {
      // Its callback runs as a microtask after the rows change, before the browser lays out the
      // next frame.
      new MutationObserver(() => list.dispatchEvent(new Event('scroll'))).observe(list.firstChild!, {
        childList: true,
      });
    });
    const more = movement(await lineInView(page), async () => {
      await send(rui, roomId, 'outra novidade!');
      await expect(message(page, 'outra novidade!')).toBeAttached();
    });
    expect(await more).toBeLessThan(1);
  });
});

test('a new message draws its own row, and a letter none', async ({ browser }) => {
  const { page, open, rui, roomId } = await longChannel(browser, 400);
  await watchDraws(page, 'row', 'room');
  await open();
  await expect(async () => {
    await timeline(page).evaluate((list) => list.scrollTo(0, -list.scrollHeight));
    await expect(message(page, 'linha 1')).toBeVisible({ timeout: 500 });
  }).toPass();
  await timeline(page).evaluate((list) => list.scrollTo(0, 0));

  let last = await send(rui, roomId, 'oi');
  await expect(async () => {
    // Drops the draws from before this attempt. The set must then hold the new row and the one
    // before it, nothing else; a stray draw fails the attempt, and the next one sends a fresh
    // text.
    await drawn(page);
    const [before, text] = [last, `oi ${Date.now()}`];
    last = await send(rui, roomId, text);
    await expect(message(page, text)).toBeVisible();
    expect(await drawn(page)).toEqual(new Set([before, last]));
  }).toPass();
  await expect(async () => {
    await drawn(page);
    await page.getByRole('textbox', { name: 'Mensagem' }).pressSequentially('a');
    expect(await drawn(page)).toEqual(new Set());
  }).toPass();
});
