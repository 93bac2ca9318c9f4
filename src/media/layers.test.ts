/*
 * Tests the layers and strokes of a photo edit: hit testing, the limits on layers and points, SVG
 * paths and reordering, along with the slider's arithmetic.
 */
import { expect, it } from 'vitest';
import { addLayer, addStroke, moveItem, nearestLayer, splitStroke, strokePath } from './layers';
import { cleanPhotoEdit, defaultPhotoEdit, type PhotoLayer, type Point } from './photoEdit';
import { sliderFraction, sliderValue } from './range';

const layer = (id: string, x: number, scale = 1): PhotoLayer => ({
  id,
  type: 'text',
  text: id,
  x,
  y: 0.5,
  scale,
  rot: 0,
});

it('picks the layer that a finger means', () => {
  // In this box `lower` and `upper` are both 50 px from the finger, so the later one wins. `large`
  // is 80 px away and `small` 40, but half the font size is subtracted.
  const at = (x: number, ...layers: PhotoLayer[]) => nearestLayer(layers, x, 0.5, 400, 400)?.id;
  expect(at(0.5, layer('lower', 0.375), layer('upper', 0.625))).toBe('upper');
  expect(at(0.5, layer('large', 0.3, 4), layer('small', 0.6))).toBe('large');
  expect(at(0.9, layer('far', 0.1))).toBeUndefined();
});

it('takes no 31st layer', () => {
  const full = { ...defaultPhotoEdit(), layers: Array.from({ length: 30 }, () => layer('a', 0)) };
  expect(addLayer(full, layer('b', 0))).toBe(full);
});

it('loses no point of a long line', () => {
  const pts = Array.from({ length: 4500 }, (_, x): Point => [x, 0]);
  const { strokes } = cleanPhotoEdit(
    splitStroke({ color: '#fff', w: 0.01, pts }).reduce(addStroke, defaultPhotoEdit()),
  );
  // Neighbouring strokes share a point, so 4500 points become 2000, 2000 and 502, and the line has
  // no gap.
  expect(strokes.map(({ pts }) => [pts[0]![0], pts.at(-1)![0]])).toEqual([
    [0, 1999],
    [1999, 3998],
    [3998, 4499],
  ]);
});

// The middle point is the control of a curve that ends halfway to the next point, at 15 5.
it.each<[Point[], string]>([
  [[], ''],
  [[[-0.0001, 0.2551]], 'M0 25.5 l0.01 0'],
  [
    [
      [0, 0],
      [0.1, 0.1],
      [0.2, 0],
    ],
    'M0 0 Q10 10 15 5 L20 0',
  ],
])('draws %j', (points, path) => expect(strokePath(points, 100, 100)).toBe(path));

it('slides within the range', () => {
  expect([sliderValue(48.75, 100, -100, 100), sliderValue(-10, 100, 0, 100), sliderValue(50, 0, -45, 45)]).toEqual([
    -2, 0, -45,
  ]);
  expect([sliderFraction(0, -100, 100), sliderFraction(5, 5, 5)]).toEqual([0.5, 0]);
});

// `to` counts after the removal: without `a`, index 2 is the end of `bc`. An index outside the
// list changes nothing.
it.each([
  [0, 2, 'bca'],
  [2, 0, 'cab'],
  [1, 3, 'abc'],
  [-1, 0, 'abc'],
])('moves an item from %i to %i', (from, to, order) => expect(moveItem([...'abc'], from, to).join('')).toBe(order));
