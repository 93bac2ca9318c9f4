/*
 * Compares the browser's work for scrolling through 300 scraps near the end of a long wall with
 * the same stretch near its beginning. The scraps are stored directly, the page opens the wall,
 * and `scrollFrom` takes the difference of two readings of `busy` around the stretch.
 */
import { adult, openAs, toTab } from '../e2e/people';
import { addScrap } from '../server/product/people/scraps';
import { busy, watchWork } from './busy';
import { inChromium } from './inChromium';

const SCRAPS = 1000;
const STRETCH = 300;

/** Scrolling down a long wall, at its end against its beginning. */
export const wall = inChromium(async ({ url, product }, window) => {
  const [ana, bia] = [await adult('ana', url), await adult('bia', url)];
  // Added from the highest number down, because the scrolling below expects low numbers at the
  // top.
  for (let left = SCRAPS; left >= 0; left -= 1)
    addScrap(product, { author: bia.userId, owner: ana.userId, body: `recado ${left}`, created: 0, approved: true });
  const page = await openAs(window, ana);
  await toTab(page, 'Você');
  await page.getByRole('tab', { name: 'Scraps' }).click();
  await page.getByText('recado 1', { exact: true }).waitFor();
  const devtools = await watchWork(page);

  const scrollTo = (scrap: number) =>
    page.evaluate(async (last) => {
      let list = document.querySelector('[role=article]')!;
      while (!/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement!;
      // Moves by half a window at a time, so that no row is skipped, until the wanted scrap has
      // been rendered.
      while (![...document.querySelectorAll('[role=article]')].some((row) => row.textContent!.includes(last))) {
        list.scrollTop += list.clientHeight / 2;
        // The virtualized list renders its next rows every 50 ms.
        await new Promise((resolve) => setTimeout(resolve, 60));
      }
    }, `recado ${scrap}`);
  const scrollFrom = async (scrap: number) => {
    await scrollTo(scrap);
    const before = await busy(devtools);
    await scrollTo(scrap + STRETCH);
    return (await busy(devtools)) - before;
  };
  // The stretches are 100 to 400 and 700 to 1000. `scrollTo` only goes down, so the beginning has
  // to be measured first.
  const [beginning, end] = [await scrollFrom(100), await scrollFrom(SCRAPS - STRETCH)];
  return [[`scrolling at the end of a wall of ${SCRAPS} scraps, against its beginning`, end / beginning, 1.5]];
});
