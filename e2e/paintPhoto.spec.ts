/*
 * Bundles `paintPhoto` in memory, puts it into an empty page as the global `painter`, and lets a
 * real canvas draw `EDIT` on a small picture with a colour in each corner. The pixels read at
 * `PLACES` go back to the test, once for the whole edit and once with `baseOnly`, which leaves the
 * strokes and layers out.
 */
import { expect, test } from '@playwright/test';
import { buildSync } from 'esbuild';
import { NO_ADJUST } from '../src/media/filters';
import type * as painting from '../src/media/paintPhoto';
import { colorName, fourCorners } from '../src/media/photo.testing';
import { defaultPhotoEdit, type PhotoEdit } from '../src/media/photoEdit';

declare const painter: typeof painting;

const EDIT: PhotoEdit = {
  ...defaultPhotoEdit(),
  rotation: 90,
  flipV: true,
  straighten: 10,
  crop: { x: 0, y: 0.25, w: 1, h: 0.5 },
  adjust: { ...NO_ADJUST, warmth: 50 },
  strokes: [
    {
      color: '#ffffff',
      w: 0.05,
      pts: [
        [0.6, 0.8],
        [0.8, 0.8],
        [0.9, 0.8],
      ],
    },
    { color: '#111111', w: 0.08, pts: [[0.1, 0.6]] },
  ],
  layers: [
    { id: 'a', type: 'text', text: '     \n     ', color: '#111111', style: 'bg', x: 0.7, y: 0.25, scale: 2, rot: 0 },
    { id: 'b', type: 'sticker', text: '█', x: 0.3, y: 0.8, scale: 1.4, rot: 30 },
  ],
};

/**
 * Pixels of the finished canvas, 100 by 100: the 400 by 200 picture turns to 200 by 400, the crop
 * halves its height, and `maxSide` halves both sides. A stroke point at 0.1, 0.6 is therefore read
 * at 10, 60.
 */
const PLACES = {
  corners: [
    [2, 2],
    [97, 2],
    [2, 97],
    [97, 97],
  ],
  tilt: [[2, 47]],
  over: [
    [70, 80],
    [10, 60],
    [70, 16],
    [70, 34],
    [30, 80],
  ],
};

test('an edit is drawn on a canvas in one go', async ({ page }) => {
  const [script] = buildSync({
    entryPoints: ['src/media/paintPhoto.ts'],
    bundle: true,
    write: false,
    globalName: 'painter',
  }).outputFiles;
  await page.addScriptTag({ content: script!.text });
  const colorsAt = async (places: number[][], baseOnly = false) =>
    page.evaluate(
      async ({ data, edit, places, baseOnly }) => {
        const image = await createImageBitmap(new ImageData(new Uint8ClampedArray(data), 40));
        const makeSurface = (w: number, h: number) => new OffscreenCanvas(w, h);
        const canvas = painter.renderPhotoEdit({ image, width: 400, height: 200 }, edit, makeSurface, {
          maxSide: 100,
          baseOnly,
        });
        return places.map(([x, y]) => [...canvas.getContext('2d')!.getImageData(x!, y!, 1, 1).data]);
      },
      { data: [...fourCorners(40, 20).data], edit: EDIT, places, baseOnly },
    );
  const names = async (places: number[][], baseOnly?: boolean) => (await colorsAt(places, baseOnly)).map(colorName);

  expect(await names(PLACES.corners)).toEqual(['yellow', 'green', 'blue', 'red']);
  // Just above the middle of the left edge, where a level picture would still be yellow; the blue
  // shows the tilt, the exact numbers the adjustment.
  expect(await colorsAt(PLACES.tilt)).toEqual([[54, 70, 206, 255]]);
  expect(await names(PLACES.over)).toEqual(['white', 'black', 'white', 'white', 'black']);
  expect(await names(PLACES.over, true)).toEqual(['red', 'blue', 'green', 'green', 'blue']);
});
