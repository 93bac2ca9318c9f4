import { expect, type Locator, type Page } from '@playwright/test';
import type { Person } from '../server/testing';
import { cameraJpeg, colorName, fourCorners } from '../src/media/photo.testing';
import { send, upload } from './people';

export interface Chosen {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

export const cornersPhoto = (name = 'cantos.jpg', [w, h] = [1200, 800], orientation = 1): Chosen => ({
  name,
  mimeType: 'image/jpeg',
  buffer: cameraJpeg(fourCorners(w, h), orientation),
});

/** 54 million pixels, as phones take them. Only the size in its head is so large: the rest of the picture is grey. */
export function largePhoto(name: string): Chosen {
  const photo = cornersPhoto(name);
  const head = photo.buffer.indexOf('ffc0', 'hex');
  photo.buffer.writeUInt16BE(6000, head + 5);
  photo.buffer.writeUInt16BE(9000, head + 7);
  return photo;
}

/** A browser unpacks it again for each of its scans. */
export function scannedPhoto(name: string): Chosen {
  const { buffer, ...photo } = largePhoto(name);
  const [scan, end] = [buffer.indexOf('ffda', 'hex'), buffer.length - 2];
  const scans = Array<Buffer>(60).fill(buffer.subarray(scan, end));
  return { ...photo, buffer: Buffer.concat([buffer.subarray(0, scan), ...scans, buffer.subarray(end)]) };
}

/** Sends a picture through the homeserver's API, as any other client would. */
export async function sendPicture(by: Person, roomId: string, { name, mimeType, buffer }: Chosen): Promise<void> {
  const url = await upload(by, buffer, mimeType);
  await send(by, roomId, { msgtype: 'm.image', body: name, url, info: { mimetype: mimeType } });
}

/** Presses what opens the browser's file dialog, and chooses there. */
export async function choose(control: Locator, files: Chosen | Chosen[] | string[]): Promise<void> {
  const chooser = control.page().waitForEvent('filechooser');
  await control.click();
  await (await chooser).setFiles(files);
}

/** Picks a file through that entry of "Mandar". */
export async function attach(page: Page, kind: string, file: Chosen): Promise<void> {
  await page.getByRole('button', { name: 'Anexar' }).click();
  await choose(page.getByRole('dialog', { name: 'Mandar' }).getByRole('button', { name: kind }), file);
}

/** Presses a button of the photo's preview. */
export const inPreview = (page: Page, name: string): Promise<void> =>
  page.getByRole('dialog', { name: 'Enviar foto' }).getByRole('button', { name, exact: true }).click();

/**
 * Counts leaks: returns how many object URLs the page has created from now on and not revoked, its own sounds and
 * programs aside.
 */
export async function countAddresses(page: Page): Promise<() => Promise<number>> {
  const open = await page.evaluateHandle(() => {
    const made = new Set<string>();
    const { createObjectURL, revokeObjectURL } = URL;
    URL.createObjectURL = (data) => {
      const address = createObjectURL(data);
      if (!/^audio|wasm/.test((data as Blob).type)) made.add(address);
      return address;
    };
    URL.revokeObjectURL = (address) => {
      made.delete(address);
      revokeObjectURL(address);
    };
    return made;
  });
  return () => open.evaluate((made) => made.size);
}

/** The file behind a picture on the screen, with its pixels at fractions of its size. */
export async function fileOf(picture: Locator) {
  const image = picture.locator('img').last();
  await expect(image).toHaveAttribute('src', /^blob:/);
  const read = await image.evaluateHandle(async ({ src }: HTMLImageElement) => {
    const blob = await (await fetch(src)).blob();
    const bitmap = await createImageBitmap(blob);
    const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
    context.drawImage(bitmap, 0, 0);
    return { blob, context };
  });
  const pixel = (at: [number, number]) =>
    read.evaluate(
      ({ context }, [x, y]) => [
        ...context.getImageData(x * context.canvas.width, y * context.canvas.height, 1, 1).data,
      ],
      at,
    );
  const colors = (...places: [number, number][]) => Promise.all(places.map(async (at) => colorName(await pixel(at))));
  return {
    size: await read.evaluate(({ context: { canvas } }) => [canvas.width, canvas.height]),
    bytes: async () =>
      Buffer.from(
        await read.evaluate(async ({ blob }) => (await blob.bytes()).join()).then((all) => all.split(',').map(Number)),
      ),
    pixel,
    colors,
    corners: () => colors([0.02, 0.02], [0.98, 0.02], [0.02, 0.98], [0.98, 0.98]),
  };
}

/** Drags from one place of an element to others, in fractions of its size, which may lie outside of it. */
export async function drag(element: Locator, way: [number, number][], by: 'mouse' | 'touch' = 'mouse'): Promise<void> {
  const page = element.page();
  await element.hover({ force: true });
  const box = (await element.boundingBox())!;
  const [first, ...rest] = way.map(([x, y]) => ({ x: box.x + x * box.width, y: box.y + y * box.height }));
  if (by === 'touch') {
    const finger = await page.context().newCDPSession(page);
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [first!] });
    for (const point of rest)
      await finger.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [point] });
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    return finger.detach();
  }
  await page.mouse.move(first!.x, first!.y);
  await page.mouse.down();
  for (const { x, y } of rest) await page.mouse.move(x, y, { steps: 4 });
  await page.mouse.up();
}
