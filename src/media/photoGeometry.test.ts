/*
 * Checks the arithmetic of crops, turns, mirrors and straightening, partly on worked examples and
 * partly on random geometries from fast-check. `shows` works out by itself where one point of the
 * photo ends up, and the properties compare the module's results with that. `geometrySteps` is
 * tested by following its steps and tracking the size of the picture through them. Results are
 * mostly compared approximately, since fractions and sines carry rounding errors.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { type CropRect, clampCrop, cropForRatio, FULL_CROP, fitSize, moveCrop, resizeCrop } from './crop';
import { defaultPhotoEdit, type PhotoEdit, type Point } from './photoEdit';
import {
  carrying,
  flipHorizontal,
  flipVertical,
  frameOf,
  geometrySteps,
  mirrored,
  outputSize,
  radians,
  rotateLeft,
  rotateRight,
  turned,
  turnedAt,
} from './photoGeometry';

const rect = (x: number, y: number, w: number, h: number) => ({ x, y, w, h });
const LYING = { width: 4000, height: 3000 };
const edit = (fields: Partial<PhotoEdit>) => ({ ...defaultPhotoEdit(), ...fields });

// A square from 4000 × 3000 is 3000 wide, so 0.75 of the width, with 0.125 left on either side.
// Turning right takes the crop (0.1, 0.2, 0.3, 0.4) to x = 1 - 0.2 - 0.4 = 0.4 and y = 0.1, with
// its sides swapped. In the last two cases a 9:16 crop is made anew after the turn, but a photo
// without that crop stays whole.
it.each<[CropRect, CropRect]>([
  [cropForRatio(4000, 3000, 1), rect(0.125, 0, 0.75, 1)],
  [cropForRatio(3000, 4000, 16 / 9), rect(0, 0.2890625, 1, 0.421875)],
  [cropForRatio(4000, 3000, 1, rect(0.9, 0, 0.1, 0.1)), rect(0.25, 0, 0.75, 1)],
  [cropForRatio(4000, 3000, 0, rect(0.9, 0, 0.1, 0.1)), FULL_CROP],
  [resizeCrop(FULL_CROP, 'tl', 0.98, 0, null, 1, 1), rect(0.95, 0, 0.05, 1)],
  [resizeCrop(rect(0, 0, 0.5, 0.5), 'br', 0.5, 0, 1, 4000, 3000), rect(0, 0, 0.75, 1)],
  [resizeCrop(rect(0.4, 0, 0.2, 1), 'br', -0.5, 0, null, 1, 1), rect(0.4, 0, 0.3, 1)],
  [moveCrop(rect(0.6, 0, 0.3, 1), 0.5, -1), rect(0.7, 0, 0.3, 1)],
  [rotateRight(edit({ crop: rect(0.1, 0.2, 0.3, 0.4) })).crop, rect(0.4, 0.1, 0.4, 0.3)],
  [
    turnedAt(9 / 16, LYING, edit({ crop: cropForRatio(4000, 3000, 9 / 16) }), rotateRight).crop,
    rect(0.125, 0, 0.75, 1),
  ],
  [turnedAt(9 / 16, LYING, edit({}), rotateRight).crop, FULL_CROP],
])('makes the crop %j', (made, wanted) => {
  for (const side of ['x', 'y', 'w', 'h'] as const) expect(made[side]).toBeCloseTo(wanted[side], 9);
});

it('scales a photo down for its file, and up or down for the screen', () => {
  // The quarter turn makes the photo 3000 × 4000, and 2048 / 4000 scales it to 1536 × 2048.
  expect(outputSize(4000, 3000, edit({ rotation: 90 }), 2048)).toEqual({ w: 1536, h: 2048 });
  expect(outputSize(1000, 800, edit({}), 2048)).toEqual({ w: 1000, h: 800 });
  expect(fitSize(4000, 3000, 360, 500)).toEqual({ w: 360, h: 270 });
  expect(fitSize(4000, 3000, 360, 0)).toEqual({ w: 0, h: 0 });
});

it('cuts the inner window out of a straightened photo', () => {
  // The zoom is cos 10° + sin 10° ≈ 1.158, which leaves floor(1000 / 1.158) = 863. The turned
  // picture measures about 1158.5, so the window starts at (1158.5 - 863) / 2, rounded to 148.
  expect(geometrySteps(1000, 1000, edit({ straighten: 10 }), { w: 900, h: 900 })).toEqual([
    { rotate: 10 },
    { crop: { originX: 148, originY: 148, width: 863, height: 863 } },
    { resize: { width: 900, height: 900 } },
  ]);
});

const fraction = fc.double({ min: 0, max: 1, noNaN: true });
const anyEdit = fc
  .record({
    crop: fc.record({ x: fraction, y: fraction, w: fraction, h: fraction }).map(clampCrop),
    rotation: fc.constantFrom(0, 90, 180, 270),
    straighten: fc.integer({ min: -45, max: 45 }),
    flipH: fc.boolean(),
    flipV: fc.boolean(),
  })
  .map(edit);

/**
 * With y pointing down, positive degrees turn clockwise, as on a canvas.
 */
const turn = ([x, y]: number[], degrees: number) => {
  const [cos, sin] = [Math.cos(radians(degrees)), Math.sin(radians(degrees))];
  return [x! * cos - y! * sin, x! * sin + y! * cos] as const;
};

it('never asks for a crop that is empty or reaches past the picture', () => {
  // Tiny sides get a range of their own, because rounding to whole pixels matters most there.
  const side = fc.oneof(fc.integer({ min: 1, max: 12 }), fc.integer({ min: 1, max: 8000 }));
  fc.assert(
    fc.property(side, side, anyEdit, (w, h, geometry) => {
      for (const step of geometrySteps(w, h, geometry, { w: 1, h: 1 })) {
        if ('rotate' in step) {
          // The two diagonals of the picture, once turned, give the width and height of the box
          // around it. The 1e-6 forgives rounding errors.
          const corners = [turn([w, h], step.rotate), turn([w, -h], step.rotate)];
          [w, h] = [0, 1].map((axis) => Math.max(...corners.map((at) => Math.abs(at[axis]!))) + 1e-6) as [
            number,
            number,
          ];
        } else if ('crop' in step) {
          const { originX, originY, width, height } = step.crop;
          // One minimum holds six conditions: at least one pixel each way, no negative origin, and
          // no edge past the picture.
          expect(
            Math.min(width - 1, height - 1, originX, originY, w - originX - width, h - originY - height),
          ).toBeGreaterThanOrEqual(0);
          // The next step works on what this crop left.
          [w, h] = [width, height];
        }
      }
    }),
    { numRuns: 1000 },
  );
});

/** Where one point of the photo shows, from the centre of the result. */
const shows = (geometry: PhotoEdit) => {
  // Follows the order of `Geometry`: turn, mirror, shift to the crop's middle, zoom, straighten.
  // The point (70, 20) lies off both axes, so each turn and mirror moves it.
  const { dx, dy, zoom } = frameOf(400, 300, geometry);
  const [x, y] = turn([70, 20], geometry.rotation);
  return turn([((geometry.flipH ? -x : x) - dx) * zoom, ((geometry.flipV ? -y : y) - dy) * zoom], geometry.straighten);
};

it('turns and mirrors the picture as it shows, whatever was done before', () => {
  fc.assert(
    fc.property(anyEdit, (before) => {
      const [x, y] = shows(before);
      const after = [
        turned(before, rotateRight),
        turned(before, rotateLeft),
        mirrored(before, flipHorizontal),
        mirrored(before, flipVertical),
      ];
      // In pairs: a right turn takes (x, y) to (-y, x), a left turn to (y, -x), and the mirrors
      // negate x or y.
      expect(after.flatMap(shows)).toEqual([-y, x, y, -x, -x, y, x, -y].map((at) => expect.closeTo(at)));
    }),
  );
});

it('keeps a line over what it covers, as thick as it was, and a text upright', () => {
  const photo = { width: 400, height: 300 };
  // From pixels around the centre to fractions of the finished photo, in which strokes are kept.
  const spotOf = (geometry: PhotoEdit): Point => {
    const { w, h } = frameOf(400, 300, geometry);
    const [x, y] = shows(geometry);
    return [0.5 + x / w, 0.5 + y / h];
  };
  fc.assert(
    fc.property(anyEdit, anyEdit, (before, after) => {
      const strokes = [{ color: '#111111', w: 0.01, pts: [spotOf(before)] }];
      // The change ignores what it is given and returns an unrelated geometry, so the point must
      // survive any jump, even to a place outside the crop.
      const { strokes: carried } = carrying(photo, () => ({ ...after, strokes }))({ ...before, strokes });
      expect(carried[0]!.pts[0]).toEqual(spotOf(after).map((at) => expect.closeTo(at)));
    }),
  );
  const stroke = { color: '#111111', w: 0.03, pts: [[0.1, 0.2]] as Point[] };
  const text = { id: 'a', type: 'text', text: 'oi', x: 0.1, y: 0.2, scale: 1.2, rot: 15 } as const;
  const right = carrying(photo, rotateRight)(edit({ strokes: [stroke], layers: [text] }));
  // The line was 0.03 × 400 = 12 pixels thick, which is 0.04 of the new width of 300. The text
  // grows by the same 4/3, from 1.2 to 1.6, and moves to (1 - 0.2, 0.1), but keeps its own angle.
  expect(right.strokes[0]!.w).toBeCloseTo(0.04);
  expect(right.layers[0]).toMatchObject({ x: expect.closeTo(0.8), y: expect.closeTo(0.1), scale: 1.6, rot: 15 });
});
