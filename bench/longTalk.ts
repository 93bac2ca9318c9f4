import type { Page } from '@playwright/test';
import { createClient, SyncState } from 'matrix-js-sdk';
import { adult, button, friendsTalk, nick, openAs, toTalks } from '../e2e/people';
import { matrixLogger } from '../src/session/connection/matrixLogger';
import { synced } from './accounts';
import { busy, watchWork } from './busy';
import { inChromium } from './inChromium';

/** How many lines are scrolled through, and where that begins: near the foot and far up. */
const [STRETCH, FOOT, TOP] = [500, 500, 2500];
const AT_ONCE = 50;

/** Scrolls to the oldest line again and again, until the pagination has brought so many. */
const scrollTo = (page: Page, lines: number): Promise<void> =>
  page.evaluate(async (lines) => {
    const list = document.querySelector('[aria-label=Mensagens]')!;
    const rows = list.firstElementChild!;
    while (rows.childElementCount < lines) {
      const grown = new Promise((resolve) => new MutationObserver(resolve).observe(rows, { childList: true }));
      list.scrollTop = -list.scrollHeight;
      await grown;
    }
  }, lines);

/** Scrolling back through a long encrypted conversation, far up against near its foot. */
export const longTalk = inChromium(async ({ url }, window) => {
  const [ana, bia] = [await adult('ana', url), await adult('bia', url)];
  // The reader's device comes first: a message is encrypted for the devices that exist when it is sent.
  const page = await openAs(window, ana);
  const roomId = await friendsTalk(ana, bia);

  const client = createClient({ ...bia, logger: matrixLogger });
  await client.initRustCrypto({ useIndexedDB: false });
  const prepared = synced(client, SyncState.Prepared);
  await client.startClient();
  await prepared;
  await client.joinRoom(roomId);
  while (!client.getRoom(roomId)?.hasEncryptionStateEvent()) await synced(client);
  for (let n = 0; n <= TOP + STRETCH; n += AT_ONCE) {
    const texts = Array.from({ length: AT_ONCE }, (_, i) => `mensagem ${n + i}`);
    await Promise.all(texts.map((body) => client.sendMessage(roomId, { msgtype: 'm.text', body } as never)));
  }
  client.stopClient();

  await page.reload();
  await toTalks(page);
  await button(page, new RegExp(nick(bia))).click();
  const devtools = await watchWork(page);
  /**
   * The least that some lines cost, without the garbage that was left by those before: whatever else the machine does
   * only adds to it.
   */
  const scrollFrom = async (line: number) => {
    await scrollTo(page, line);
    const times: number[] = [];
    for (let read = AT_ONCE; read <= STRETCH; read += AT_ONCE) {
      await devtools.send('HeapProfiler.collectGarbage');
      const before = await busy(devtools);
      await scrollTo(page, line + read);
      times.push((await busy(devtools)) - before);
    }
    return Math.min(...times);
  };
  const [foot, top] = [await scrollFrom(FOOT), await scrollFrom(TOP)];
  return [['a line of a long encrypted talk, at its top against its foot', top / foot, 1.5]];
});
