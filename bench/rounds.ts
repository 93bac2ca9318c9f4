import type { CDPSession, Page } from '@playwright/test';
import { INSIDE, SIGN_IN, type Steps, walk } from '../e2e/screens';
import { staffOf } from '../server/product/safety/staff';
import type { RouteEntry, TabKey } from '../src/app/context';
import type { Figure } from './figure';
import { inChromium, phonePage } from './inChromium';
import { median } from './medians';
import { heldMemory } from './memory';

const [EARLY, LATE] = [2, 10];

const screen = (name: string): Steps => INSIDE[name] ?? [() => Promise.reject(new Error(`no screen "${name}"`))];

/**
 * Fakes the file dialog inside the page: Playwright would keep each field that it has filled, which looks like a memory
 * leak.
 */
async function pickPhoto(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(1200, 900);
    canvas.getContext('2d')!.fillRect(0, 0, 600, 900);
    const chosen = new DataTransfer();
    chosen.items.add(new File([await canvas.convertToBlob()], 'foto.png', { type: 'image/png' }));
    HTMLInputElement.prototype.click = function () {
      this.files = chosen.files;
      this.dispatchEvent(new Event('change'));
    };
  });
  await page.getByRole('dialog').getByRole('button', { name: 'Foto', exact: true }).click();
}

/** Steps to each tab and route, and to what holds a device or a canvas. A new route doesn't compile without any. */
const ROUND: Record<TabKey | RouteEntry['k'] | 'call' | 'editor' | 'camera' | 'settings', Steps> = {
  inicio: screen('home'),
  conversas: screen('talks-new'),
  busca: screen('search-posts'),
  canais: screen('channels'),
  voce: screen('you'),
  room: screen('direct'),
  thread: screen('room-thread'),
  photos: screen('group-photos'),
  forum: screen('forum'),
  topic: screen('forum-topic'),
  events: screen('events'),
  event: screen('event'),
  channelFeed: screen('channel-feed'),
  create: screen('create-status'),
  story: ['Início', 'Ver seu story', 'Respostas (1)'],
  live: screen('live-early'),
  profile: screen('profile-friend'),
  voceMenu: screen('themes'),
  post: screen('post-menu'),
  saved: screen('saved-posts'),
  inbox: screen('inbox'),
  bioEdit: screen('profile-bio'),
  extrasEdit: screen('profile-extras'),
  scrapSettings: screen('profile-wall-settings'),
  addFriend: screen('find-people'),
  newGroup: screen('new-group'),
  createChannel: screen('create-channel'),
  channelSettings: screen('config-general'),
  discover: screen('discover'),
  search: ['Conversas', 'Buscar'],
  watch: [
    'Canais',
    'canal viagens',
    (page) => page.getByRole('textbox', { name: 'Mensagem' }).fill('/watch #futebol'),
    'Enviar',
    (page) => page.getByText('fechado. 20h').waitFor(),
  ],
  help: screen('help-commands'),
  call: [...screen('call'), 'Sair da chamada'],
  editor: ['Canais', 'canal viagens', 'Anexar', pickPhoto, 'Editar', 'Filtros', 'Original'],
  camera: screen('camera-story'),
  settings: screen('safety-family'),
};

/** Goes back until a tab shows with nothing over it. */
async function backToTabs(page: Page): Promise<void> {
  const isThere = async () => {
    for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
    return !document.querySelector('[aria-modal]') && !!document.querySelector('[aria-label="Abas do app"]');
  };
  for (let steps = 0; !(await page.evaluate(isThere)); steps += 1) {
    if (steps > 20) throw new Error(`no way back from: ${await page.locator('body').innerText()}`);
    await page.evaluate(() => (document.activeElement as HTMLElement).blur());
    await page.keyboard.press('Escape');
  }
}

declare global {
  interface Window {
    /** The delay of each pending timer, by its id. */
    timers: Map<number, number>;
  }
}

function noteTimers(): void {
  const { setTimeout: once, setInterval: repeat, clearTimeout: clear } = window;
  const timers = new Map<number, number>();
  const noted = (id: number, ms: number) => timers.set(id, ms) && id;
  const cleared = (id: number) => timers.delete(id) && clear(id);
  Object.assign(window, {
    timers,
    setTimeout(run: (...args: unknown[]) => void, ms: number, ...args: unknown[]) {
      const id: number = once(() => timers.delete(id) && run(...args), ms);
      return noted(id, ms);
    },
    setInterval: (run: () => void, ms: number, ...args: unknown[]) => noted(repeat(run, ms, ...args), ms),
    clearTimeout: cleared,
    clearInterval: cleared,
  });
}

/** The Matrix library's timeout for a sync. It isn't cleared when the response comes, so such timers are no leak. */
const SYNC_LIMIT_MS = 110_000;

/** Counts event listeners: the app keeps its own in sets, and the Matrix library in the `_events` of each emitter. */
function countListeners(this: object[]) {
  const count = (all: unknown[]) => all.filter((one) => typeof one === 'function').length;
  const sets = this.filter((one): one is Set<unknown> => Object.getPrototypeOf(one) === Set.prototype);
  const events = this.map((one) => Object.getOwnPropertyDescriptor(one, '_events')?.value ?? {});
  return {
    'listeners of the app': count(sets.flatMap((set) => [...set])),
    'listeners of the Matrix library': count(events.flatMap(Object.values).flat()),
  };
}

/** Calls a function in the page, with all live objects of its heap as `this`. */
async function onAllObjects<T>(devtools: CDPSession, look: (this: object[]) => T): Promise<T> {
  const objectGroup = 'all';
  const root = await devtools.send('Runtime.evaluate', { expression: 'Object.prototype', objectGroup });
  const prototypeObjectId = root.result.objectId!;
  const { objects } = await devtools.send('Runtime.queryObjects', { prototypeObjectId, objectGroup });
  const call = { objectId: objects.objectId, functionDeclaration: String(look), returnByValue: true };
  const { result, exceptionDetails } = await devtools.send('Runtime.callFunctionOn', call);
  if (exceptionDetails) throw new Error(result.description);
  await devtools.send('Runtime.releaseObjectGroup', { objectGroup });
  return result.value;
}

/** What the page retains after a garbage collection. */
async function held(page: Page, devtools: CDPSession) {
  await walk(page, ['Conversas']);
  // Sampled for some seconds: a screen that was just left still has its last timers, and a poller has none while its
  // request is in flight.
  const timers: number[] = [];
  while (timers.length < 9) {
    await page.waitForTimeout(1000);
    const delays = await page.evaluate(() => [...window.timers.values()]);
    timers.push(delays.filter((ms) => ms !== SYNC_LIMIT_MS).length);
  }
  const memory = await heldMemory(devtools);
  const { nodes, jsEventListeners } = await devtools.send('Memory.getDOMCounters');
  return {
    memory,
    elements: nodes,
    timers: median(timers),
    'listeners of the page': jsEventListeners,
    ...(await onAllObjects(devtools, countListeners)),
  };
}

/** Memory leaks: what is left behind by going through all screens again and again, without a reload. */
export const rounds = inChromium(
  async ({ url, product }, window) => {
    // Only the staff may watch a channel.
    staffOf(product).set(product.userId('marina'), 'super');
    const page = await phonePage(window);
    const devtools = await page.context().newCDPSession(page);
    await page.addInitScript(noteTimers);
    await page.goto(url);
    await walk(page, SIGN_IN);
    const after = async (count: number) => {
      for (let round = 0; round < count; round += 1) {
        for (const steps of Object.values(ROUND)) {
          await walk(page, steps);
          await backToTabs(page);
        }
      }
      return held(page, devtools);
    };
    const [early, late] = [await after(EARLY), await after(LATE - EARLY)];
    return (Object.keys(early) as (keyof typeof early)[]).map(
      (name): Figure => [
        `${name} after ${LATE} rounds through all screens, against ${EARLY}`,
        late[name] / early[name],
        1.1,
      ],
    );
  },
  { demo: true },
);
