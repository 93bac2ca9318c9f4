/*
 * Breaks somebody's connection in several ways and checks that calls, messages, uploads, drafts
 * and settings come through. Each entry of `FAILURES` runs a `meanwhile` step under its fault and
 * then mends the connection; `outlives` goes through them in order on one page and calls `stays`
 * after each. What one pass leaves behind is the start of the next, so the steps name things after
 * the failure or keep a count. A second person, often on a bare media client, shows that sound and
 * pictures still arrive.
 */
import { type Browser, expect as expectSoon, type Locator, type Page, type Route } from '@playwright/test';
import { plainClient } from '../server/irc/testing';
import { DEFAULT_CONFIG } from '../server/product/apps/quiz/config';
import { linked } from '../server/product/safety/testing';
import { channel, type Person, productApi } from '../server/testing';
import { path } from '../src/api/operation';
import { pause } from '../src/base/promises';
import { CHANNEL_EVENT } from '../src/session/eventTypes';
import { callScreen, connectPlainly, expectToHear, joinPlainly, listenIn } from './calls';
import { enterSala, switchedOn, test, toChannels } from './partners';
import {
  adult,
  apiOf,
  befriend,
  button,
  field,
  friendsTalk,
  matrix,
  message,
  nick,
  openAs,
  restart,
  toMenu,
  toTalks,
} from './people';
import { attach, choose, cornersPhoto } from './photos';
import { create } from './publishing';

/** A long timeout, since sound and pictures keep a busy machine busier. */
const expect = expectSoon.configure({ timeout: 40_000 });

/** Injects a fault into somebody's connection, while `meanwhile` runs. */
type Failure = (page: Page, who: Person, meanwhile: () => Promise<unknown>) => Promise<void>;

/**
 * The Matrix client and media paths and the product API. The page's own files don't match and load
 * as usual.
 */
const API = /\/(_matrix\/(client|media)|v1)\//;

/** One request of each kind gets this response, the sync among them. */
const answered =
  (answer: Parameters<Route['fulfill']>[0]): Failure =>
  async (page, who, meanwhile) => {
    // Holds each method and path that has failed once, such as "GET/v1/me/age". The query is left
    // out, so a sync with a new position is still the same kind.
    const failed = new Set<string>();
    const { promise: syncedAgain, resolve } = Promise.withResolvers<void>();
    await page.route(API, async (route) => {
      const request = route.request();
      const { pathname } = new URL(request.url());
      const kind = request.method() + pathname;
      // The library polls `/versions` until the server is back, with a long backoff, so that request never fails here.
      if (failed.has(kind) || pathname.endsWith('/versions')) {
        // A second sync means that the client has tried again after the failed one.
        if (pathname.endsWith('/sync')) resolve();
        return route.fallback();
      }
      failed.add(kind);
      await route.fulfill(answer);
    });
    await meanwhile();
    // New account data, which ends the long poll of the sync.
    await matrix(who, 'PUT', path`/user/${who.userId}/account_data/test.news`, { at: Date.now() });
    // A sync already under way when the route was set isn't caught by it. It has to end first; the
    // next one fails, and the one after that resolves this.
    await syncedAgain;
    await page.unroute(API);
  };

const away =
  (ms: number, state: 'active' | 'frozen'): Failure =>
  async (page, _, meanwhile) => {
    // Speaks the browser's debugging protocol, which Playwright offers for Chromium only.
    const system = await page.context().newCDPSession(page);
    await page.context().setOffline(true);
    // Runs offline but before the freeze, since a frozen page couldn't carry out the clicks.
    await meanwhile();
    await system.send('Page.setWebLifecycleState', { state });
    await pause(ms);
    // The network is back before the page wakes, so a frozen page never sees the change while it
    // runs. With `active` as the state, only the network goes and returns.
    await page.context().setOffline(false);
    await system.send('Page.setWebLifecycleState', { state: 'active' });
    await system.detach();
  };

/**
 * The first answer has no status, so Playwright sends it as a 200: a success whose body isn't
 * JSON, as from the login page of a public network.
 */
const FAILURES: [name: string, fail: Failure][] = [
  ['a page', answered({ contentType: 'text/html', body: '<html>Bem-vindo ao hotel' })],
  ['a 502', answered({ status: 502, contentType: 'text/html', body: '<html>Bad Gateway' })],
  ['a 429', answered({ status: 429, json: { errcode: 'M_LIMIT_EXCEEDED', error: 'Too Many Requests' } })],
  ['no network', away(20_000, 'active')],
  ['a frozen page', away(10_000, 'frozen')],
];

type Step = (failure: string) => Promise<unknown>;

/** Goes through all failures. After each, all has to be as `stays` says, whatever `meanwhile` did under it. */
async function outlives(page: Page, who: Person, stays: Step, meanwhile: Step = async () => {}): Promise<void> {
  // One after the other on the same page, never side by side.
  for (const [name, fail] of FAILURES) {
    await test.step(name, async () => {
      await fail(page, who, () => meanwhile(name));
      await stays(name);
    });
  }
}

/** Retries: presses `again` for as long as it is there and `done` fails. */
const untilDone = (again: Locator, done: () => Promise<unknown>): Promise<void> =>
  expect(async () => {
    if (await again.isVisible()) await again.click();
    await done();
  }).toPass();

/** How the error messages begin that people may read for any of these. */
const REFUSAL = /^(sem conexão|o servidor falhou|muitas tentativas|erro \d+|Too Many Requests)/;

/**
 * For checks inside `untilDone`. With the usual 40 seconds one try would wait long before the
 * retry button is looked at again. `toPass` itself has no limit by default, so the test's own ends
 * it.
 */
const SOON = { timeout: 5000 };

/** Joins a call with the bare media client and a microphone, without the app. */
async function talksPlainly(browser: Browser, who: Person, roomId: string, session?: string): Promise<Page> {
  // A page made straight from the browser has its own context, and shares no session with the
  // app's page.
  const page = await browser.newPage();
  await joinPlainly(page, who, roomId, session);
  // The empty `then` drops the result, so `evaluate` has nothing to carry back from the browser.
  await page.evaluate(() => window.plain.localParticipant.setMicrophoneEnabled(true).then(() => {}));
  return page;
}

/** Waits until the bare media client receives that many tracks of the others. */
const expectToGet = (page: Page, count: number): Promise<void> =>
  expect
    .poll(() =>
      page.evaluate(() => {
        // Leaves out the client's own tracks: only what the others send and this client has
        // subscribed to is counted.
        const others = [...window.plain.remoteParticipants.values()];
        return others.flatMap((one) => [...one.trackPublications.values()]).filter((track) => track.isSubscribed)
          .length;
      }),
    )
    .toBe(count);

// Five failures in one test, of which two alone wait 20 and 10 seconds.
test.describe.configure({ timeout: 360_000 });
// Ends a click on something that never comes long before the test's own limit.
test.use({ actionTimeout: 20_000 });

test('a call, a partner channel and typed text outlive a bad connection', async ({ browser, net }) => {
  const [ana, rui] = await Promise.all([adult('ana', net.url), adult('rui', net.url)]);
  const talk = await friendsTalk(ana, rui);
  await matrix(rui, 'POST', path`/join/${talk}`);
  const bia = await plainClient(net.ircPort, 'bia', '#sala');
  const page = await switchedOn(browser, ana);
  await restart(page);
  await listenIn(page);
  await button(page, nick(rui)).click();
  const other = await talksPlainly(browser, rui, talk);
  await button(page, 'Ligar').click();
  await expect(callScreen(page)).toContainText('2 pessoas');
  // The call goes on in the background while the page moves to the partner channel.
  await button(page, 'Minimizar a chamada').click();
  await button(page, 'Voltar').click();
  await enterSala(page);
  // IRC gives a channel's messages only to those already in it, so bia may not speak before Ana
  // has joined.
  await bia.hears(new RegExp(`^:${nick(ana)}!.* JOIN`));
  bia.send('PRIVMSG #sala :oi');
  await expect(message(page, 'oi')).toBeVisible();
  // Never sent: the text has to stay in the field through every failure.
  await field(page).fill('ainda escrevendo');

  await outlives(page, ana, async (failure) => {
    bia.send(`PRIVMSG #sala :depois de ${failure}`);
    await expect(message(page, `depois de ${failure}`)).toBeVisible();
    await expect(message(page, 'oi')).toBeVisible();
    await expect(field(page)).toHaveValue('ainda escrevendo');
    // Checks both directions: Ana hears Rui, and his client still receives her one track.
    await expectToHear(page, 1);
    await expectToGet(other, 1);
  });
});

test("a channel's voice, an upload and the quiz outlive a bad connection", async ({ browser, net }) => {
  const { url } = net;
  const [ana, rui] = await Promise.all([adult('ana', url), adult('rui', url)]);
  const { roomId, name } = await channel({ api: url, url }, ana, { registered: true });
  await matrix(rui, 'POST', path`/join/${roomId}`);
  // A state event is replaced as a whole, so `registered` is given again beside the apps.
  await matrix(ana, 'PUT', path`/rooms/${roomId}/state/${CHANNEL_EVENT}/`, { registered: true, apps: ['zembaroo'] });
  const api = productApi({ api: url }, ana);
  await api.appActivated('zembaroo', roomId);
  // Rounds of 600 seconds are longer than the test's limit of 360, so the time can't run out on
  // the question under test.
  await api.zembaroo(roomId, 'setConfig', { ...DEFAULT_CONFIG, segundos: 600 });
  await api.zembaroo(roomId, 'start');
  const page = await openAs(browser, ana);
  await listenIn(page);
  await toChannels(page);
  await button(page, new RegExp(`^canal ${name}`)).click();
  await button(page, 'Mais opções').click();
  await button(page, 'Começar sessão de voz').click();
  await page.getByRole('textbox', { name: /^Nome da sessão/ }).fill('Estudos');
  await button(page, 'Começar sessão').click();
  const other = await talksPlainly(browser, rui, roomId, 'Estudos');
  await expect(callScreen(page)).toContainText('2 pessoas');
  await button(page, 'Minimizar a chamada').click();

  // The timer tells the card of a running round from other cards of the quiz.
  const round = page.getByRole('group', { name: /^Zembaroo: / }).filter({ has: page.getByRole('timer') });
  // Matches only what can still be pressed, which is why each click on it is preceded by a look at
  // whether it is there.
  const choice = round.getByRole('radio', { disabled: false }).first();
  await expect(choice).toBeVisible();
  await outlives(
    page,
    ana,
    async (failure) => {
      const file = button(page, new RegExp(`^Documento ${failure}.txt`));
      // Exactly one: a retry may not leave the same file twice in the channel.
      await untilDone(button(page, 'Enviar de novo'), () => expect(file).toHaveCount(1, SOON));
      await untilDone(choice, () => expect(round).toContainText('Resposta enviada.', SOON));
      await expectToHear(page, 1);
      await expectToGet(other, 1);
    },
    async (failure) => {
      if (await choice.isVisible()) await choice.click();
      await attach(page, 'Documento', { name: `${failure}.txt`, mimeType: 'text/plain', buffer: Buffer.from('sol') });
    },
  );
});

test('a live outlives a bad connection', async ({ browser, net }) => {
  const [ana, rui] = await Promise.all([adult('ana', net.url), adult('rui', net.url)]);
  // Only friends see a live that begins before its usual audience has loaded.
  await befriend(ana, rui);
  const page = await openAs(browser, ana);
  await create(page, 'Ao vivo');
  await button(page, 'Ajustes').click();
  await page.getByRole('textbox', { name: 'Título da live' }).fill('Sarau');
  await button(page, 'Começar live').click();
  await expect(page.getByText('AO VIVO · 0')).toBeVisible();
  // Ana has published nothing else, so the first post is the live.
  const [live] = await apiOf(ana).userPosts(ana.userId);
  const other = await browser.newPage();
  // Rui watches without the app, which takes the audience from 0 to 1. It has to be 1 after each
  // failure as well.
  await connectPlainly(other, rui, (await apiOf(rui).liveToken(live!.id)).token);
  await outlives(page, ana, async () => {
    await expect(page.getByText('AO VIVO · 1')).toBeVisible();
    await expectToGet(other, 2);
  });
});

test('a recording and a draft outlive a bad connection', async ({ browser, net }) => {
  const [ana, rui] = await Promise.all([adult('ana', net.url), adult('rui', net.url)]);
  await friendsTalk(ana, rui);
  const page = await openAs(browser, ana);
  const record = async () => {
    await button(page, 'Gravar mensagem de voz').click();
    // The lookahead passes over 0:00 and accepts 0:01, so there is some sound before the recording
    // is sent.
    await expect(page.getByLabel(/^Gravando, (?!0:00)/)).toBeVisible();
  };
  await button(page, nick(rui)).click();
  // Each pass needs a recording that is already running. This starts the first, and the end of
  // `stays` starts the one for the next.
  await record();
  // One post and one voice message are added in each pass: after the third failure there have to
  // be three of both. One lost or sent twice breaks the count.
  let made = 0;
  await outlives(
    page,
    ana,
    async () => {
      made += 1;
      // The tab comes back when the draft has been published. Until then the button is pressed
      // again, with the text and photos left as they were.
      await untilDone(button(page, 'Publicar'), () =>
        expect(page.getByRole('tab', { name: 'Início' })).toBeVisible(SOON),
      );
      expect(await apiOf(ana).userPosts(ana.userId)).toHaveLength(made);
      await toTalks(page);
      await button(page, nick(rui)).click();
      await untilDone(button(page, 'Enviar de novo'), () =>
        expect(button(page, 'Tocar áudio')).toHaveCount(made, SOON),
      );
      await record();
    },
    async (failure) => {
      // Sent under the fault and left at once, so whether the recording arrived is only seen in
      // `stays`, back in the talk.
      await button(page, 'Enviar mensagem de voz').click();
      await button(page, 'Voltar').click();
      await create(page, 'Publicação');
      const photos = ['a.jpg', 'b.jpg'].map((name) => cornersPhoto(name, [30, 20]));
      await choose(button(page, 'Escolher do aparelho'), photos);
      await page.getByRole('textbox', { name: 'Texto da publicação' }).fill(failure);
      await button(page, 'Publicar').click();
      await expect(page.getByRole('alert')).toHaveText(REFUSAL);
    },
  );
});

test('the family center outlives a bad connection', async ({ browser, net }) => {
  const [mother, teo] = await linked(net);
  const page = await openAs(browser, mother);
  await toMenu(page);
  await button(page, /^Família/).click();
  await page.getByRole('tab', { name: 'Regras' }).click();
  const direct = page.getByRole('switch', { name: 'Mensagens diretas' });
  // What the switch should show between passes. It starts at false; a failed click must leave it
  // there, the next click makes it true, and the following pass starts from true.
  let checked = false;
  await outlives(
    page,
    mother,
    async () => {
      await expect(direct).toBeChecked({ checked });
      checked = !checked;
      await direct.click();
      await expect(direct).toBeChecked({ checked });
      // Asks the server too, as the switch could show a change that was never saved.
      await expect.poll(async () => (await mother.family.summary(teo.userId)).rules.dm_approved_only).toBe(checked);
    },
    async () => {
      // Pressed under the fault: an error has to appear, and `stays` then expects the old
      // position.
      await direct.click();
      await expect(page.getByText(REFUSAL).first()).toBeVisible();
    },
  );
});
