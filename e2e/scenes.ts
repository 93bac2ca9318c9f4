// Fixtures and steps for the screens that need more than the demo holds. Each works with new people, so that the way to
// no other screen changes.

import type { Page } from '@playwright/test';
import { totp } from '../server/product/account/totp';
import { channel, otherDevice, type Person } from '../server/testing';
import { path } from '../src/api/operation';
import { CHANNEL_EVENT } from '../src/session/eventTypes';
import { joinPlainly } from './calls';
import { adult, apiOf, friendsTalk, matrix, nick } from './people';

interface Cast {
  /** Who is signed in on the page. */
  lia: Person;
  rui: Person;
  /** Where they meet: a room, or a live. */
  place?: string;
}

const casts = new WeakMap<Page, Cast>();

const scene =
  (play: (cast: Cast, page: Page) => Promise<unknown>) =>
  async (page: Page): Promise<void> =>
    void (await play(casts.get(page)!, page));

/** Signs somebody new in, once all is prepared for them. */
export const asNewcomer = (prepare?: (cast: Cast) => Promise<unknown>) => async (page: Page) => {
  const { origin } = new URL(page.url());
  const [lia, rui] = await Promise.all([adult('lia', origin), adult('rui', origin)]);
  const cast = { lia, rui };
  casts.set(page, cast);
  await prepare?.(cast);
  await page.evaluate((saved) => localStorage.setItem('bv.session', saved), JSON.stringify(lia));
  await page.reload();
};

export const withTwoDevices = ({ lia }: Cast) => otherDevice(lia);

export const withSentRequest = ({ lia, rui }: Cast) => apiOf(lia).requestFriend(rui.userId);

export async function withFriend(cast: Cast): Promise<void> {
  cast.place = await friendsTalk(cast.rui, cast.lia);
  await matrix(cast.lia, 'POST', path`/join/${cast.place}`);
}

/** A channel of the other's that shows its rules to whoever comes. */
export async function withRuledChannel(cast: Cast): Promise<void> {
  const { rui } = cast;
  const { roomId } = await channel({ api: rui.baseUrl, url: rui.baseUrl }, rui, { alias: nick(rui), registered: true });
  const rules = { items: ['Sem propaganda', 'Respeite quem chegou agora'], version: 1, show_on_join: true };
  await matrix(rui, 'PUT', path`/rooms/${roomId}/state/${CHANNEL_EVENT}/`, { registered: true, rules });
  cast.place = roomId;
}

/** A live for friends only, so that it stands in no other feed. */
export const withLiveOf = (host: 'lia' | 'rui') => async (cast: Cast) => {
  await withFriend(cast);
  const api = apiOf(cast[host]);
  const { id } = await api.createPost({
    kind: 'live',
    body: 'Sarau',
    audience: 'friends',
  });
  await api.liveToken(id);
  cast.place = id;
};

export const writeOwnNick = scene(({ lia }, page) => page.keyboard.type(nick(lia)));

export const writeOthersNick = scene(({ rui }, page) => page.keyboard.type(nick(rui)));

/** Types the one-time code (TOTP) for the secret that shows. */
export const writeCode = scene(async (_, page) =>
  page.keyboard.type(totp(await page.getByText(/^[A-Z2-7]{32}$/).innerText())),
);

/** A ban, since the app would rejoin after a kick. */
export const beBanned = scene(({ lia, rui, place }) =>
  matrix(rui, 'POST', path`/rooms/${place!}/ban`, { user_id: lia.userId, reason: 'foi sem querer' }),
);

export const otherAsksForStage = scene(({ rui, place }) => apiOf(rui).requestStage(place!));

export const otherJoinsCall = scene(async ({ rui, place }, page) => {
  await joinPlainly(await page.context().newPage(), rui, place!);
  await page.bringToFront();
});
