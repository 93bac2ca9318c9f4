/*
 * Live broadcasts are played through with real pages, one for each person, and checked by what
 * moves, sounds and is captured. `arrives` prepares each page to be listened to before any live
 * opens, and `askedCameras` records the host's choice of camera. The long test is one continuous
 * story: its steps share the pages, and each begins in the state that the step before it left. The
 * last test covers a live that was scheduled ahead.
 */
import { type Browser, expect, type Page } from '@playwright/test';
import type { Person } from '../server/testing';
import { DAY } from '../src/base/calendar';
import { expectAccessible } from './accessible';
import { capturing, expectToHear, expectToMove, listenIn } from './calls';
import { adult, apiOf, befriend, button, nick, openAs, test } from './people';
import { choose, cornersPhoto } from './photos';
import { create } from './publishing';

/** A long timeout: three pages with video take all that a small machine has. */
const see = (page: Page, text: string) =>
  expect(page.getByText(text, { exact: true })).toBeVisible({ timeout: 40_000 });
const chatField = (page: Page) => page.getByRole('textbox', { name: 'Mensagem no chat ao vivo' });
/**
 * Playwright matches a plain string anywhere in the name, so whatever the card says before the
 * colon does not matter.
 */
const card = (page: Page, title: string) => page.getByRole('button', { name: `: ${title}` });

/** A live's voices play through `audio` elements; each is routed through Web Audio, where `listenIn` hears it. */
async function arrives(browser: Browser, who: Person): Promise<Page> {
  const page = await openAs(browser, who);
  await listenIn(page);
  // The browser's own `play` runs first, so a refusal still reaches the caller. Muted elements and
  // those without a stream are passed over, and `heard` keeps an element that plays again from
  // being connected twice, which would sound like a second voice. `this` is the audio element,
  // which is why the replacement is not an arrow function.
  await page.evaluate(() => {
    const { play } = HTMLAudioElement.prototype;
    const heard = new WeakSet<HTMLAudioElement>();
    HTMLAudioElement.prototype.play = async function () {
      await play.call(this);
      if (heard.has(this) || this.muted || !(this.srcObject instanceof MediaStream)) return;
      heard.add(this);
      const context = new AudioContext();
      context.createMediaStreamSource(this.srcObject).connect(context.createGain()).connect(context.destination);
    };
  });
  return page;
}

/** Lists which camera the page asks for, each time that it opens one. */
const askedCameras = (page: Page) =>
  page.evaluateHandle(() => {
    // The handle that `evaluateHandle` gives back refers to this same array, so reading it at the
    // end of the journey includes requests made long after this call.
    const asked: unknown[] = [];
    const { mediaDevices } = navigator;
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    // The request is passed on unchanged. One without detailed video constraints, such as sound
    // alone, is not listed.
    mediaDevices.getUserMedia = (wanted) => {
      if (typeof wanted?.video === 'object') asked.push(wanted.video.facingMode);
      return open(wanted);
    };
    return asked;
  });

test('a live with a host, a guest and a viewer', async ({ browser }) => {
  test.setTimeout(360_000);
  const [ana, rui, eva] = await Promise.all([adult('ana'), adult('rui'), adult('eva')]);
  const title = `Sarau de ${nick(ana)}`;
  // Only friends, so that it stands in no other journey's feed.
  for (const friend of [rui, eva]) await befriend(ana, friend);
  await apiOf(ana).setPrivacy({ live: 'friends' });
  const [host, guest, viewer] = await Promise.all([
    arrives(browser, ana),
    arrives(browser, rui),
    arrives(browser, eva),
  ]);
  // Recording must start before the preview opens its first camera. The expected five are the
  // preview's `environment`, `user` and `environment` after the two switches, then one for
  // starting the live and one for returning to it.
  const cameras = await askedCameras(host);
  await create(host, 'Ao vivo');
  await button(host, 'Usar a câmera frontal').click();
  await button(host, 'Usar a câmera traseira').click();
  await button(host, 'Ajustes').click();
  await host.getByRole('textbox', { name: 'Título da live' }).fill(title);
  await choose(button(host, 'Escolher uma foto de capa'), cornersPhoto());
  await button(host, 'Começar live').click();
  // The count is of viewers: the host alone gives 0, and the guest and the viewer later make it 2.
  await see(host, 'AO VIVO · 0');

  for (const page of [guest, viewer]) {
    await page.getByRole('tab', { name: 'Início' }).click();
    await expect(page.getByRole('img', { name: 'Capa da live' })).toBeVisible();
    await card(page, title).press('Enter');
    await see(page, 'Quer participar?');
  }
  await see(host, 'AO VIVO · 2');
  await expectToMove(viewer.locator('body'));
  await expectToHear(viewer, 1);

  await test.step('chat and reactions', async () => {
    // The limit is 500 letters, so 501 is reported as one too many.
    await chatField(viewer).fill('a'.repeat(501));
    await expect(viewer.getByRole('alert')).toHaveText('Longo demais: 1 letra a mais.');
    await chatField(viewer).fill('boa noite!');
    await chatField(viewer).press('Enter');
    await expect(host.getByRole('log', { name: 'Chat ao vivo' })).toHaveText(`${nick(eva)} boa noite!`);
    await expect(chatField(viewer)).toHaveValue('');
    await button(viewer, 'Reagir').click();
    await button(viewer, 'Reagir com 🔥').hover();
    // The button is held down and not clicked. `nth(1)` is the second flame, so its arrival at the
    // host shows that holding repeats the reaction.
    await viewer.mouse.down();
    await expect(host.getByText('🔥').nth(1)).toBeAttached();
    await viewer.mouse.up();
  });

  await test.step('one request is refused and one accepted', async () => {
    // Both ask before the host answers, so that refusing one request is shown not to disturb the
    // other.
    for (const page of [guest, viewer]) await button(page, 'Pedir para entrar').click();
    await see(host, 'Pedidos para entrar · 2');
    await expectAccessible(host);
    await host
      .getByRole('group', { name: nick(eva) })
      .getByRole('button', { name: 'Recusar' })
      .click();
    await see(viewer, 'Seu pedido não foi aceito desta vez.');
    await host
      .getByRole('group', { name: nick(rui) })
      .getByRole('button', { name: 'Aceitar' })
      .click();
    await see(guest, 'Seu pedido foi aceito.');
  });

  await test.step('on and off the stage', async () => {
    // Being accepted does not put the guest on the stage; that takes this second, deliberate
    // click.
    await button(guest, 'Entrar na tela').click();
    await expectToMove(viewer.getByRole('group', { name: `${nick(rui)} na tela` }));
    await expectToHear(host, 1);
    await button(guest, 'Sair da tela').click();
    // Whoever leaves the stage stays as a viewer, so the count is 2 again, and the camera and
    // microphone must be released.
    await see(viewer, 'AO VIVO · 2');
    await expect.poll(() => capturing(guest)).toEqual([]);
  });

  await test.step('the host closes and returns', async () => {
    // Closing is not ending: the viewers wait, the host's devices are released, and the card leads
    // back into the same live.
    await button(host, 'Fechar').click();
    await see(viewer, 'Esperando o vídeo de quem transmite…');
    expect(await capturing(host)).toEqual([]);
    await card(host, title).press('Enter');
    await expectToMove(viewer.locator('body'));
    // Both times with the camera that the preview ended with.
    expect(await cameras.jsonValue()).toEqual(['environment', 'user', ...Array(3).fill('environment')]);
  });

  await test.step('the end, at the second try', async () => {
    await see(host, 'AO VIVO · 2');
    // With `times: 1` just the first attempt fails. The live must survive it, with the button
    // still there for the second.
    await host.route('**/end', (route) => route.abort(), { times: 1 });
    await button(host, 'Encerrar a live').click();
    await expect(host.getByRole('alert')).toContainText('Não deu para encerrar a live');
    await button(host, 'Encerrar a live').press('Enter');
    for (const page of [guest, viewer]) await see(page, 'A live terminou.');
    await expect(host.getByRole('tab', { name: 'Início' })).toBeVisible();
    expect(await capturing(host)).toEqual([]);
  });
});

test('a live that was announced for later begins with its button, and uses no device before', async ({ browser }) => {
  const ana = await adult('ana');
  const body = `Debate de ${nick(ana)}`;
  // The live is announced through the API for a day ahead, so the page meets it as a scheduled
  // one.
  await apiOf(ana).createPost({ kind: 'live', body, audience: 'friends', starts: Date.now() + DAY });
  const page = await arrives(browser, ana);
  await page.getByRole('tab', { name: 'Início' }).click();
  await card(page, body).click();
  await expect(button(page, 'Começar agora')).toBeVisible();
  // Looking at the announcement must not have opened a camera or microphone; that waits for the
  // button.
  expect(await page.evaluate(() => window.captured)).toEqual([]);
  await button(page, 'Começar agora').click();
  await see(page, 'AO VIVO · 0');
  await button(page, 'Fechar').click();
  await expect(card(page, body)).toContainText('AO VIVO');
  // The live has begun by now, so opening its card leads straight back in, without the button to
  // begin.
  await card(page, body).click();
  await see(page, 'AO VIVO · 0');
});
