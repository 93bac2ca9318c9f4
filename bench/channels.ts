/*
 * Measures how the cost of a keystroke on the roles page grows with a channel's members, and how
 * much script an invite link's page loads against the sign-in. The keystroke is timed twice: by
 * calling `roleReceiver` on made-up members, and by typing into the real page. `suggesting` and
 * `typing` do their setup first and return a function that `medians` can repeat. The results are
 * ratios, so the machine's own speed matters little.
 */
import type { Browser } from '@playwright/test';
import { adult, openAs } from '../e2e/people';
import { walk } from '../e2e/screens';
import { roomOf } from '../server/homeserver/events';
import { createAccount } from '../server/homeserver/identity';
import { changeMembership } from '../server/homeserver/rooms';
import type { RunningServers } from '../server/start';
import { channel, productApi } from '../server/testing';
import { roleReceiver } from '../src/channels/roles';
import type { MemberEntry } from '../src/session/records';
import { inChromium } from './inChromium';
import { medians } from './medians';
import { watchScripts } from './scripts';

const [FEW, MANY] = [500, 5000];
const NAMES = ['ana', 'bruno', 'carla', 'maria', 'marcos', 'mateus', 'pedro', 'rita', 'tiago', 'vera'];
/**
 * The number makes each name unique and also picks it: 13 gives `maria13`, which is in the small
 * list as well as the large one.
 */
const nicks = (count: number) => Array.from({ length: count }, (_, n) => `${NAMES[n % NAMES.length]}${n}`);

/** The text in the field after each keystroke; the last ones name nobody. */
const TYPED = [...'@maria13xy'].map((_, end, word) => word.slice(0, end + 1).join(''));

function suggesting(count: number): () => Promise<number> {
  const members = nicks(count).map((name) => ({ id: `@${name}:vorla`, name }) as MemberEntry);
  return async () => {
    const start = performance.now();
    // The ten texts 200 times over make 2000 calls, enough to stand out from the clock's noise.
    for (let n = 0; n < 200; n += 1) for (const typed of TYPED) roleReceiver(members, typed, '@eu:vorla');
    return performance.now() - start;
  };
}

/** Opens the roles page of a channel with so many people, and returns the measurement, which types into it. */
async function typing({ hs, url }: RunningServers, window: Browser, count: number): Promise<() => Promise<number>> {
  const founder = await adult('eu', url);
  const { roomId, name } = await channel({ url, api: url }, founder, { registered: true });
  for (const nick of nicks(count)) {
    // Both channels live on one homeserver, so the count keeps their accounts apart: `maria13.500`
    // and `maria13.5000`.
    const { userId } = createAccount(hs, `${nick}.${count}`);
    changeMembership(hs, roomOf(hs, roomId), userId, userId, 'join');
  }
  const page = await openAs(window, founder);
  await walk(page, ['Canais', `canal ${name}`, 'Mais opções', 'Configurações do canal', 'Cargos']);
  const field = page.getByRole('textbox', { name: 'Apelido' });
  await field.fill('@maria13');
  // Once this suggestion shows, the members have loaded, so the timing doesn't begin on an empty
  // list.
  await page.getByRole('button', { name: `maria13.${count}` }).waitFor();
  return () =>
    field.evaluate((input, texts) => {
      // React puts a setter of its own on the input to track its value. Writing through the
      // prototype's setter leaves that record behind, so the event counts as a change.
      const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!;
      const start = performance.now();
      for (const text of texts) {
        set!.call(input, text);
        input.dispatchEvent(new InputEvent('input', { bubbles: true }));
        // Forces layout inside the measured time.
        input.getBoundingClientRect();
      }
      return performance.now() - start;
    }, TYPED);
}

/** The compressed script, in KB, that a visitor's page has loaded once it can be used. */
async function firstScript(window: Browser, address: string): Promise<number> {
  const page = await window.newPage();
  const loaded = watchScripts(page);
  await page.goto(address, { waitUntil: 'networkidle' });
  await page.getByRole('button', { name: 'Já tenho conta' }).waitFor();
  await page.close();
  return loaded().size;
}

/** The cost of a keystroke on the roles page of a large channel, and of the script that an invite link loads. */
export const channels = inChromium(async (servers, window) => {
  const { url } = servers;
  const host = await adult('ana', url);
  const { roomId } = await channel({ url, api: url }, host);
  const { code } = await productApi({ api: url }, host).createInviteLink(roomId);
  const script = (await firstScript(window, `${url}/c/${code}`)) / (await firstScript(window, url));

  const times = await medians(15, {
    few: suggesting(FEW),
    many: suggesting(MANY),
    pageOfFew: await typing(servers, window, FEW),
    pageOfMany: await typing(servers, window, MANY),
  });
  // Ten times the members may cost at most twice as much: 30 ms against 20 ms gives 1.5 and holds,
  // while a cost proportional to the members would come near 10.
  return [
    [`suggestions for a letter, ${MANY} members against ${FEW}`, times.many / times.few, 2],
    [`roles page for a letter, ${MANY} members against ${FEW}`, times.pageOfMany / times.pageOfFew, 2],
    ["an invite's landing against the sign-in, script", script, 1],
  ];
});
