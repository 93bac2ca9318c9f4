import type { Page } from '@playwright/test';
import { toTab } from '../e2e/people';
import { DEMO_ACCOUNTS } from '../server/demo/people';
import { inChromium, phonePage } from './inChromium';
import { medians } from './medians';

/** The page is slowed down, or its frames would take longer than its work. */
const SLOWER = 4;
const ROUNDS = 9;
const PLAIN_ROWS = 3000;

const since = (start: number) => performance.now() - start;

/** How soon one can type, read the rooms and open one. */
export const browser = inChromium(
  async ({ url }, window) => {
    const page = await phonePage(window);
    let start = performance.now();
    await page.goto(url);
    await page.getByRole('button', { name: 'Já tenho conta' }).click();
    const { nick, password } = DEMO_ACCOUNTS[0]!;
    await page.getByRole('textbox', { name: 'Apelido' }).fill(nick);
    const field = since(start);

    await page.getByRole('textbox', { name: 'Senha' }).fill(password);
    start = performance.now();
    await page.keyboard.press('Enter');
    await toTab(page, 'Canais');
    const room = page.getByRole('button', { name: /futebol/ });
    await room.waitFor();
    const list = since(start);

    const open = async (name: string, text: string) => {
      // Think time: as long as somebody takes to find a room in the list.
      await page.waitForTimeout(1000);
      const time = await timeToShow(page, name, text);
      await page.keyboard.press('Escape');
      await room.waitFor();
      return time;
    };
    const first = await open('futebol', 'fechado. 20h');
    const second = await open('viagens', 'eu levo o café');
    const devtools = await page.context().newCDPSession(page);
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
    const { loaded, plain } = await medians(ROUNDS, {
      loaded: () => open('futebol', 'fechado. 20h'),
      plain: () => timeOfRows(page, PLAIN_ROWS),
    });
    return [
      ['first usable field, ms', field],
      ['first list of rooms, ms', list],
      ['first room against the second', first / second, 3],
      [`opening a loaded room, against drawing ${PLAIN_ROWS} plain rows`, loaded / plain, 1],
    ];
  },
  { demo: true },
);

/** From the press on the room's row until the text is drawn, by the page's own clock. */
const timeToShow = (page: Page, room: string, text: string): Promise<number> =>
  page.evaluate(
    async ([name, shown]) => {
      const row = [...document.querySelectorAll<HTMLElement>('[role=button]')].find((button) =>
        button.ariaLabel?.includes(name!),
      );
      const start = performance.now();
      row!.click();
      while (![...document.querySelectorAll('[role=article]')].some((line) => line.textContent.includes(shown!)))
        await new Promise(requestAnimationFrame);
      return performance.now() - start;
    },
    [room, text],
  );

/** How long the page takes to make and lay out so many rows of text: work of a fixed size, to compare with. */
const timeOfRows = (page: Page, count: number): Promise<number> =>
  page.evaluate((count) => {
    const start = performance.now();
    const list = document.createElement('div');
    for (let n = 0; n < count; n += 1) {
      const row = document.createElement('div');
      const name = document.createElement('b');
      name.textContent = `pessoa ${n}`;
      row.append(name, ` linha ${n}`);
      list.append(row);
    }
    document.body.append(list);
    list.getBoundingClientRect();
    list.remove();
    return performance.now() - start;
  }, count);
