/*
 * Takes the camera through a photo, a held and a hands-free video, a refusal and a failure, and
 * pages the gallery through 200 generated files. The spies of countDevices have to be installed
 * before the camera opens; after each way out, the number of live tracks must come back to zero.
 * They also raise a flag when a recording starts, which recordSome uses up, so each recording has
 * to raise its own. Gallery photos are told apart by their width in pixels, which lets the test
 * read their order from the pictures handed on.
 */
import { utimesSync, writeFileSync } from 'node:fs';
import { expect, type Page } from '@playwright/test';
import { adult, answer, button, startAs, test } from './people';
import { choose, cornersPhoto, countAddresses, fileOf } from './photos';
import { create, setCameraPermission, startAlone } from './publishing';

const CAPTURE = 'Capturar. Toque para foto, segure para vídeo';

/** Spies on the media APIs, and returns what counts the cameras and microphones in use. */
async function countDevices(page: Page): Promise<() => Promise<number>> {
  // A handle refers to the array inside the page instead of copying it, so later counts include
  // tracks opened after this call.
  const tracks = await page.evaluateHandle(() => {
    const opened: MediaStreamTrack[] = [];
    // Bound, since the browser's method throws when it is called without its MediaDevices object.
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted);
      opened.push(...stream.getTracks());
      return stream;
    };
    const { start } = MediaRecorder.prototype;
    MediaRecorder.prototype.start = function () {
      // Listens before the recorder starts, so the event cannot be missed.
      this.addEventListener('start', () => Object.assign(window, { recording: true }));
      start.call(this);
    };
    return opened;
  });
  return () => tracks.evaluate((all) => all.filter(({ readyState }) => readyState === 'live').length);
}

/**
 * Returns only when the shutter is enabled, as the camera opens some time after its screen shows.
 */
async function openCamera(page: Page): Promise<void> {
  await create(page, 'Story');
  await expect(button(page, CAPTURE)).toBeEnabled();
}

/** Waits until the browser has encoded its first frames, with sound. */
async function recordSome(page: Page, devices: () => Promise<number>): Promise<void> {
  // The delete yields true, which ends the wait and clears the flag in one step. Otherwise the
  // next recording would seem to have begun already.
  await page.waitForFunction('window.recording && delete window.recording');
  // One track of the camera and one of the microphone.
  expect(await devices()).toBe(2);
}

async function expectFilm(page: Page, devices: () => Promise<number>): Promise<void> {
  await button(page, 'Compartilhar').waitFor();
  await page.locator('video').evaluate((video: HTMLVideoElement) => video.play());
  // Reaching the end shows that the whole film can be played, not just its first frame.
  await page.waitForFunction('document.querySelector("video").ended');
  await expect.poll(devices).toBe(0);
  // The wait is set up before the click, or a quick answer could be missed.
  const made = page.waitForResponse('**/v1/posts');
  await button(page, 'Compartilhar').click();
  expect(await (await made).json()).toMatchObject({ media_type: 'video/webm' });
}

test('the camera takes a photo, a held and a hands-free video, and is off afterwards', async ({ browser }) => {
  test.slow();
  const page = await startAlone(browser, await adult());
  const devices = await countDevices(page);
  await setCameraPermission(page, 'granted');
  await openCamera(page);
  await button(page, CAPTURE).press('Enter');
  expect((await fileOf(page.getByRole('img', { name: 'Foto em edição' }))).size[0]).toBeGreaterThan(300);
  await expect.poll(devices).toBe(0);
  await page.keyboard.press('Escape');

  await page.getByRole('tab', { name: 'STORY' }).click();
  await expect(button(page, CAPTURE)).toBeEnabled();
  await button(page, CAPTURE).hover();
  await page.mouse.down();
  await recordSome(page, devices);
  // The pointer leaves the button before it is released, and the recording must end all the same.
  await page.mouse.move(5, 400);
  await page.mouse.up();
  await expectFilm(page, devices);

  await openCamera(page);
  // A race: the recording is stopped before it has begun.
  await button(page, 'Gravar sem segurar').evaluate((node: HTMLElement) => [node.click(), node.click()]);
  await button(page, 'Gravar sem segurar').click();
  await recordSome(page, devices);
  await button(page, 'Parar gravação mãos-livres').click();
  await expectFilm(page, devices);

  await openCamera(page);
  const addresses = await countAddresses(page);
  await button(page, 'Gravar sem segurar').click();
  await recordSome(page, devices);
  // Closes in the middle of a recording, when there is no finished film, and still the devices
  // must be released.
  await button(page, 'Fechar').click();
  await expect.poll(devices).toBe(0);
  await expect.poll(addresses).toBe(0);
});

test('a camera that is refused, or fails, says so', async ({ browser }) => {
  const page = await startAs(browser, await adult());
  await setCameraPermission(page, 'prompt');
  await create(page, 'Story');
  // The stub is a property of the object itself and hides the browser's method, so deleting it
  // below brings the real one back. The final 0 matters: a string that evaluates to a function
  // would have that function called by evaluate, and the rejection would fail the test here.
  await page.evaluate('navigator.mediaDevices.getUserMedia = () => Promise.reject(new Error("Device not found")); 0');
  await button(page, 'Permitir câmera').click();
  await expect(page.getByText('Não foi possível abrir a câmera (Device not found).')).toBeVisible();
  await page.evaluate('delete navigator.mediaDevices.getUserMedia');
  await button(page, 'Tentar de novo').click();
  await expect(button(page, CAPTURE)).toBeEnabled();

  await button(page, 'Fechar').click();
  await setCameraPermission(page, 'denied');
  await create(page, 'Story');
  await button(page, 'Abrir ajustes').click();
  await expect(page.getByText('a permissão fica no ícone')).toBeVisible();
  await expect(button(page, 'Permitir câmera')).toBeHidden();
  // A refused camera must not stand in the way of a story made of text.
  await button(page, 'Texto').click();
  await expect(page.getByRole('textbox', { name: 'Texto do story' })).toBeVisible();
});

test('the gallery pages through 200 items and hands four on in their order', async ({ browser }) => {
  const files = Array.from({ length: 200 }, (_, index) => test.info().outputPath(`f${index + 1}.jpg`));
  for (const [age, file] of files.entries()) {
    // The width identifies each photo.
    writeFileSync(file, cornersPhoto('', [age + 1, 16]).buffer);
    // Each file is a second older than the one before: f1.jpg has the time 1000000000 and f200.jpg
    // 999999801. Newest first, "Foto 1" is therefore 1 pixel wide and "Foto 200" is 200.
    utimesSync(file, 1e9 - age, 1e9 - age);
  }
  const page = await startAlone(browser, await adult());
  await create(page, 'Publicação');
  const addresses = await countAddresses(page);
  // Handed over oldest first, so the gallery has to sort by time itself.
  await choose(button(page, 'Permitir acesso'), files.toReversed());
  await button(page, 'Foto 3').click();
  await button(page, 'Selecionar várias').click();
  // Photo 3 is already chosen, so 2, 1 and 5 make four and 6 is no longer taken. Dropping 2 leaves
  // 3, 1, 5, and photo 200 then fills the free place: 3, 1, 5, 200.
  for (const place of [2, 1, 5, 6]) await button(page, `Foto ${place}`).click();
  await button(page, 'Foto 2, selecionada 2').click();
  await expect(async () => {
    await page.mouse.wheel(0, 1500);
    // count() does not wait, so a round without the photo fails at once and the next one scrolls
    // further.
    expect(await button(page, 'Foto 200').count()).toBe(1);
  }).toPass({ intervals: [100] });
  await button(page, 'Foto 200').click();
  await button(page, 'Avançar').click();
  // all() does not wait either, so the fourth photo has to be there before the tiles are
  // collected.
  await button(page, 'Tirar a foto 4').waitFor();
  const tiles = await page.getByRole('img', { name: /^Foto \d$/ }).all();
  expect(await Promise.all(tiles.map(async (tile) => (await fileOf(tile)).size[0]))).toEqual([3, 1, 5, 200]);
  // Four remain for the photos handed on; nothing from the gallery's long list may still be held.
  expect(await addresses()).toBe(4);

  await page.getByRole('tab', { name: 'VÍDEO' }).click();
  await answer(page, 'Descartar');
  await expect.poll(addresses).toBe(0);
  // A photo offered to the video gallery is left out, so the list stays empty and there is nothing
  // to go on with.
  await choose(button(page, 'Permitir acesso'), files.slice(0, 1));
  await expect(page.getByText('Nenhum vídeo por aqui ainda.')).toBeVisible();
  await expect(button(page, 'Avançar')).toBeDisabled();
});
