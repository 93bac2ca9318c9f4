/*
 * Draws the same photo edits with two implementations in one browser page and checks that the
 * pictures agree. esbuild bundles both, with a pixel reader, into the global `ways`. For each edit
 * the Node side works out the size and the steps, and the page runs them and hands back just the
 * sizes and the share of unlike values.
 */
import { expect, test } from '@playwright/test';
import { buildSync } from 'esbuild';
import { cameraJpeg, fourCorners } from '../src/media/photo.testing';
import { defaultPhotoEdit, type Geometry } from '../src/media/photoEdit';
import { geometrySteps, outputSize } from '../src/media/photoGeometry';
import type { readPixels } from '../src/platform/photos/canvas.web';
import type { manipulate } from '../src/platform/photos/manipulate';

declare const ways: { phone: typeof manipulate; browser: typeof manipulate; readPixels: typeof readPixels };

/**
 * The four margins differ (0.2 left, 0.1 right, 0.35 above, 0.05 below), so a crop that is flipped
 * or turned the wrong way takes another part of the photo.
 */
const crop = { x: 0.2, y: 0.35, w: 0.7, h: 0.6 };

const EDITS: Partial<Geometry>[] = [
  {},
  { rotation: 90, flipH: true },
  { rotation: 180, crop },
  { rotation: 270, flipV: true, crop },
  { straighten: 12 },
  { rotation: 90, flipH: true, straighten: -45, crop },
  { rotation: 270, flipH: true, flipV: true, straighten: 30, crop },
];

test('a browser’s one drawing gives what a phone’s image manipulator gives', async ({ page }) => {
  // The phone's module is named with its full extension because `.web.ts` is tried first: plain
  // './manipulate' would bring the browser's file twice, and the test would compare it with
  // itself.
  const [script] = buildSync({
    stdin: {
      contents: `export { manipulate as phone } from './manipulate.ts';
        export { manipulate as browser } from './manipulate.web';
        export { readPixels } from './canvas.web';`,
      resolveDir: 'src/platform/photos',
    },
    bundle: true,
    write: false,
    globalName: 'ways',
    alias: { 'react-native': 'react-native-web', expo: 'expo-modules-core' },
    conditions: ['expo-source'],
    resolveExtensions: ['.web.ts', '.web.js', '.tsx', '.ts', '.js'],
    define: { global: 'globalThis', __DEV__: 'false', process: '{"env":{}}' },
  }).outputFiles;
  await page.addScriptTag({ content: script!.text });
  // Stored sideways, with an EXIF orientation: it shows as 300 by 400.
  const uri = `data:image/jpeg;base64,${cameraJpeg(fourCorners(400, 300), 6).toString('base64')}`;

  for (const change of EDITS) {
    const edit = { ...defaultPhotoEdit(), ...change };
    const size = outputSize(300, 400, edit, 250);
    const { sizes, unlike } = await page.evaluate(
      async ({ uri, steps }) => {
        const made = [await ways.phone(uri, steps, 1), await ways.browser(uri, steps, 1)];
        const [one, other] = await Promise.all(
          made.map(async ({ uri }) => ways.readPixels(await (await fetch(uri)).blob())),
        );
        // A value that is missing from the second picture compares as NaN and isn't counted, so
        // the check of the sizes has to stand beside this one.
        const far = one!.data.filter((value, at) => Math.abs(value - other!.data[at]!) > 100);
        return { sizes: made.map(({ width: w, height: h }) => ({ w, h })), unlike: far.length / one!.data.length };
      },
      { uri, steps: geometrySteps(300, 400, edit, size) },
    );
    expect(sizes).toEqual([size, size]);
    expect(unlike, JSON.stringify(change)).toBeLessThan(0.005);
  }

  const onNothing = await page.evaluate(async () => {
    const { uri } = await ways.browser(document.createElement('canvas').toDataURL(), [], 1);
    return [...(await ways.readPixels(await (await fetch(uri)).blob())).data.subarray(0, 3)];
  });
  expect(onNothing, 'transparency becomes white').toEqual([255, 255, 255]);
});
