import { gzipSync } from 'node:zlib';
import { chromium, type Page } from '@playwright/test';
import { toTab } from '../e2e/people';
import { buildPage } from '../scripts/buildPage';
import { findChromium } from '../scripts/chromium';
import { DEMO_ACCOUNTS } from '../server/demo';
import { startServers } from '../server/start';

const SLOWER = 4;

/** The compressed size of all script that the page asks for, in KB; it grows with what the page loads. */
export function scriptSize(page: Page): () => Promise<number> {
  const files: Promise<number>[] = [];
  page.on('response', (reply) => {
    if (reply.url().endsWith('.js')) files.push(reply.body().then((body) => gzipSync(body).length / 1024));
  });
  return async () => (await Promise.all(files)).reduce((sum, size) => sum + size, 0);
}

const since = (start: number) => performance.now() - start;

/** The exported app in Chromium: what the sign-in page loads, and how soon one can type, read the rooms and open one. */
export async function browser(): Promise<Record<string, number>> {
  const servers = await startServers({ page: buildPage(), demo: true });
  const window = await chromium.launch({ executablePath: findChromium() });
  const page = await window.newPage({ locale: 'pt-BR', viewport: { width: 412, height: 915 } });
  const size = scriptSize(page);

  let start = performance.now();
  await page.goto(servers.url);
  const signIn = page.getByRole('button', { name: 'Já tenho conta' });
  await signIn.waitFor();
  const figures: Record<string, number> = { 'sign-in page, script in KB': await size() };
  await signIn.click();
  const { nick, password } = DEMO_ACCOUNTS[0]!;
  await page.getByRole('textbox', { name: 'Apelido' }).fill(nick);
  figures['first usable field, ms'] = since(start);

  await page.getByRole('textbox', { name: 'Senha' }).fill(password);
  start = performance.now();
  await page.keyboard.press('Enter');
  await toTab(page, 'Canais');
  const room = page.getByRole('button', { name: /futebol/ });
  await room.waitFor();
  figures['first list of rooms, ms'] = since(start);

  // As long as it takes to find a room in the list.
  await page.waitForTimeout(1000);
  const open = async (name: string, text: string) => {
    const time = await timeToShow(page, name, text);
    await page.keyboard.press('Escape');
    await room.waitFor();
    return time;
  };
  const first = await open('futebol', 'fechado. 20h');
  figures['first room against the second'] = first / (await open('viagens', 'eu levo o café'));
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  figures[`opening a loaded room, ${SLOWER} times slowed, ms`] = await open('futebol', 'fechado. 20h');

  await window.close();
  await servers.stop();
  return figures;
}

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
