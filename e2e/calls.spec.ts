/*
 * Drives calls between people in separate browser pages and judges them by the media itself: which
 * tracks are live, how many voices reach the output and whether video frames change. Those checks
 * read arrays that listenIn puts on the window, so its spies must be in place before a page
 * captures, connects or plays sound. Each test is one long run in which a phase starts from the
 * state that the one before it left, so steps cannot be moved freely.
 */
import { type Browser, expect as expectSoon, type Page } from '@playwright/test';
import { channel } from '../server/testing';
import { path } from '../src/api/operation';
import { expectSpoken } from './accessible';
import {
  callScreen,
  capturing,
  expectToHear,
  expectToMove,
  hangUp,
  joinPlainly,
  listenIn,
  openToCall,
  tile,
} from './calls';
import { drawn, watchDraws } from './draws';
import { setting } from './openSetting';
import { adult, button, field, inTalk, matrix, message, nick, openAs, restart, send, test } from './people';

// One test chains many phases, and a single wait for sound or pictures may take up to 40 seconds.
test.describe.configure({ timeout: 180_000 });
// A click also waits for its button, which often appears only after the other person's action has
// come through the server.
test.use({ actionTimeout: 60_000 });

/** A long timeout, since sound and pictures keep a busy machine busier; still shorter than a ring. */
const expect = expectSoon.configure({ timeout: 30_000 });

/**
 * Handing over openToCall puts the spies into both pages before anybody calls.
 */
const friends = (browser: Browser) => inTalk(browser, openToCall);

const ring = (page: Page) => page.getByRole('alert', { name: /está chamando/ });

const toast = (page: Page, text: string) => page.getByRole('status').filter({ hasText: text });

test('two friends call, hear and see each other, and decide who hears whom', async ({ browser }) => {
  const { ana, rui, anaPage, ruiPage } = await friends(browser);
  // An unsent draft, looked for again once the call is minimized: the call must not cost him what
  // he was writing.
  await field(ruiPage).fill('estava escrevendo');
  await button(anaPage, 'Vídeo').click();
  await expect(ring(ruiPage)).toHaveAccessibleName(`${nick(ana)} está chamando, chamada de vídeo`);
  await button(ruiPage, 'Atender com voz').click();
  await expect(callScreen(anaPage)).toContainText('2 pessoas');
  await Promise.all([expectToHear(anaPage, 1), expectToHear(ruiPage, 1), expectToMove(tile(ruiPage, ana))]);
  // He answered a video call with voice, so he sees her picture while his own camera is never left
  // running.
  expect(await capturing(ruiPage)).toEqual(['audio']);

  await test.step('a reaction leaves the picture running', async () => {
    const video = tile(ruiPage, ana).locator('video');
    // A media element fires "emptied" when its source is reset. The listener then takes the
    // element out of the page, so both a restarted and a replaced video end up as not connected in
    // the check below.
    await video.evaluate((element) => element.addEventListener('emptied', () => element.remove()));
    const before = await video.elementHandle();
    await button(anaPage, 'Efeitos').click();
    await button(anaPage, 'Enviar 🎉').click();
    await expect(ruiPage.getByText('🎉')).toBeVisible();
    // Waiting until the reaction has come and gone covers both redraws before the video is judged.
    await expect(ruiPage.getByText('🎉')).toBeHidden();
    expect(await before?.evaluate((element) => element.isConnected)).toBe(true);
  });

  await button(anaPage, 'Desligar câmera').click();
  await expect(tile(ruiPage, ana).locator('video')).toHaveCount(0);
  await button(anaPage, 'Desligar microfone').click();
  await expect(tile(ruiPage, ana)).toHaveAccessibleName(/microfone desligado/);
  await expectToHear(ruiPage, 0);
  await button(anaPage, 'Ligar microfone').click();

  await tile(anaPage, rui).click();
  await button(anaPage, `Volume de ${nick(rui)} em 0%`).click();
  // Her volume for him is a matter of her page alone: she hears nobody, while he still hears her.
  await Promise.all([expectToHear(anaPage, 0), expectToHear(ruiPage, 1)]);
  await button(anaPage, `Volume de ${nick(rui)} em 100%`).click();
  await anaPage.keyboard.press('Escape');

  await button(ruiPage, 'Minimizar a chamada').click();
  await expect(field(ruiPage)).toHaveValue('estava escrevendo');
  // The browser asks him whether to leave the page, and he stays.
  await ruiPage.evaluate(() => dispatchEvent(new Event('beforeunload')));
  // Were the call ended on "beforeunload", both would fall silent here although the page stays.
  await Promise.all([expectToHear(anaPage, 1), expectToHear(ruiPage, 1)]);

  await button(anaPage, 'Áudio e aparelhos').click();
  await anaPage.getByRole('switch', { name: 'Áudio desligado' }).click();
  // Switching her audio off works both ways: she hears nobody, and her voice no longer reaches him
  // either.
  await Promise.all([expectToHear(anaPage, 0), expectToHear(ruiPage, 0)]);
  await anaPage.keyboard.press('Escape');

  await button(ruiPage, 'Sair da voz').click();
  await expect(tile(anaPage, rui)).toBeHidden();
  await expectSpoken(anaPage, 'Só você ficou na chamada');
  await hangUp(anaPage);
  // Tracks stay in the list after they stop, so an empty result means that each one was really
  // ended.
  for (const page of [anaPage, ruiPage]) expect(await capturing(page)).toEqual([]);
});

test('a ring ends when it is given up, the call fails, or it is declined or answered in writing', async ({
  browser,
}) => {
  const { rui, anaPage, ruiPage } = await friends(browser);
  // Holds back the token until fail() resolves the promise. The phone must therefore ring without
  // waiting for the token, and the caller can hang up while the request is still open.
  const { promise: refused, resolve: refuse } = Promise.withResolvers<void>();
  await anaPage.route('**/v1/calls/*/token*', async (route) => {
    await refused;
    await route.fulfill({ status: 403, json: { error: 'a sua conta está sem chamadas' } });
  });
  const fail = async () => {
    refuse();
    await expect(toast(anaPage, 'a sua conta está sem chamadas')).toBeVisible();
  };
  await button(ruiPage, 'Gravar mensagem de voz').click();
  // The button goes away once recording has begun, so the ring really has something to interrupt.
  await expect(button(ruiPage, 'Gravar mensagem de voz')).toBeHidden();
  // The order matters: once fail() has run, the promise stays resolved and a later token request
  // would be refused at once.
  for (const end of [() => hangUp(anaPage), fail]) {
    await button(anaPage, 'Ligar').click();
    await expect(ring(ruiPage)).toBeVisible();
    // A voice message that went on recording would take in the call.
    await expect.poll(() => capturing(ruiPage)).toEqual([]);
    await end();
    await expect(ring(ruiPage)).toBeHidden();
  }
  expect(await capturing(anaPage)).toEqual([]);
  // From here on, calls get real tokens again.
  await anaPage.unrouteAll();

  await test.step('the media server refuses the call', async () => {
    // Only one request gets the unusable token, so the calls further down are not affected.
    await anaPage.route('**/v1/calls/*/token*', (route) => route.fulfill({ json: { token: 'x' } }), { times: 1 });
    await button(anaPage, 'Ligar').click();
    const states = () => anaPage.evaluate(() => window.connections.map(({ signalingState }) => signalingState));
    // Exactly one connection is expected: the earlier two calls never got a token and so never
    // reached the media server. It must have been closed, not just forgotten.
    await expect.poll(states).toEqual(['closed']);
  });

  await test.step('the caller’s page goes', async () => {
    await button(ruiPage, 'Ligar').click();
    await expect(ring(anaPage)).toBeVisible();
    // The room beneath polls twice who is in the call; the third poll is the ring's.
    for (let looks = 0; looks < 3; looks += 1)
      await anaPage.waitForResponse(
        async (answer) => /\/v1\/calls\/[^/]+$/.test(answer.url()) && (await answer.text()).includes(rui.userId),
      );
    // By now the ring has seen the caller in the call, so his absence from a later answer is a
    // change that it can notice.
    await restart(ruiPage);
    // Shorter than a ring lasts, so a ring that merely runs out does not pass.
    await expect(ring(anaPage)).toBeHidden({ timeout: 20_000 });
  });

  await button(anaPage, 'Ligar').click();
  await button(ruiPage, 'Agora não').click();
  await expect(toast(anaPage, `${nick(rui)} recusou`)).toBeVisible();

  // Whoever was refused may call again at once.
  await button(anaPage, 'Ligar').click();
  await button(ruiPage, 'Responder: Em 5 min').click();
  await expect(callScreen(anaPage)).toContainText(`${nick(rui)}: Em 5 min`);
});

test('a voice session is opened, joined from the strip and spoken into by holding a key', async ({ browser }) => {
  const [ana, rui, lia] = await Promise.all([adult('ana'), adult('rui'), adult('lia')]);
  const { roomId, name } = await channel({ api: ana.baseUrl, url: ana.baseUrl }, ana, { registered: true });
  for (const who of [rui, lia]) await matrix(who, 'POST', path`/join/${roomId}`);
  const [anaPage, ruiPage, liaPage] = await Promise.all([
    openAs(browser, ana),
    openAs(browser, rui),
    browser.newPage(),
  ]);
  // The watch starts before the channel is opened, so that the first drawing of the message is on
  // record too.
  await watchDraws(anaPage, 'tile', 'row', 'l');
  // The browser lists each resource that it has loaded, which shows whether the media client was
  // fetched. Reading a channel must not load it; starting a session must.
  const hasClient = () =>
    anaPage.evaluate(() => performance.getEntriesByType('resource').some(({ name }) => /livekit-client/.test(name)));
  const enter = async (page: Page) => {
    await listenIn(page);
    await page.getByRole('tab', { name: /^Canais/ }).click();
    await button(page, new RegExp(`^canal ${name}`)).click();
  };

  await enter(anaPage);
  const line = await send(rui, roomId, 'bora estudar?');
  await expect(message(anaPage, 'bora estudar?')).toBeVisible();
  expect(await hasClient()).toBe(false);
  await button(anaPage, 'Mais opções').click();
  await button(anaPage, 'Começar sessão de voz').click();
  // The bar is dropped from the name and the spaces close up: "Sala | de estudos" becomes "Sala de
  // estudos", the name under which the others join below.
  await anaPage.getByRole('textbox', { name: /^Nome da sessão/ }).fill('Sala | de estudos');
  await button(anaPage, 'Começar sessão').click();
  await expect(callScreen(anaPage)).toContainText(/Sala de estudos.*1 pessoa/);
  expect(await hasClient()).toBe(true);

  await setting(ruiPage, 'Voz e vídeo');
  await ruiPage.getByRole('switch', { name: 'Apertar para falar' }).click();
  const talks = ruiPage.getByRole('tab', { name: /^Conversas/ });
  // Repeats Escape until the tab can be clicked. The short click timeout overrides the minute set
  // above, so a blocked click soon leads to the next Escape.
  await expect(async () => {
    await ruiPage.keyboard.press('Escape');
    await talks.click({ timeout: 1000 });
  }).toPass();
  await enter(ruiPage);
  await button(ruiPage, 'Entrar na voz Sala de estudos, ao vivo, 1 pessoa').click();
  await expectToHear(ruiPage, 1);
  // The list also keeps stopped tracks, so zero means that with push-to-talk the microphone was
  // not opened even briefly on joining.
  expect(await ruiPage.evaluate(() => window.captured.length)).toBe(0);

  await joinPlainly(liaPage, lia, roomId, 'Sala de estudos');
  await expect(callScreen(anaPage)).toContainText('3 pessoas');
  await expectToHear(anaPage, 0);
  // The message must be on record here, or its absence from the later list would prove nothing.
  expect(await drawn(anaPage)).toContain(line);
  // In the first round the button loses the focus before the key is released.
  for (const leave of [() => button(ruiPage, 'Segure para falar').blur(), async () => {}]) {
    // Both rounds must end in silence, although in the first the key is released when the button
    // no longer has the focus.
    await button(ruiPage, 'Segure para falar').focus();
    await ruiPage.keyboard.down('Space');
    await expectToHear(anaPage, 1);
    await leave();
    await ruiPage.keyboard.up('Space');
    await expectToHear(anaPage, 0);
  }
  // Only the speaker's tile is redrawn: not that of the silent third, and no line of the talk beneath.
  expect([...(await drawn(anaPage))].filter((id) => id !== ana.userId)).toEqual([rui.userId]);

  // The empty then() drops the result, which is a live object of the client and not something to
  // pass out of the page.
  await liaPage.evaluate(() => window.plain.localParticipant.setScreenShareEnabled(true).then(() => {}));
  await expect(callScreen(anaPage)).toContainText(`Tela de ${nick(lia)}`);
  // The locator is strict, so this also requires the shared screen to be the only video in the
  // call.
  await expectToMove(callScreen(anaPage));

  // Removal from the room must also end his call and release his microphone, without any action in
  // his page.
  await matrix(ana, 'POST', path`/rooms/${roomId}/kick`, { user_id: rui.userId });
  await expect(callScreen(ruiPage)).toBeHidden();
  expect(await capturing(ruiPage)).toEqual([]);
});
