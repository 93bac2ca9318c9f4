import { clamp } from '../base/numbers';
import { clampCrop, cropForRatio, type Size } from './crop';
import type { Geometry, PhotoEdit, Point } from './photoEdit';

export const radians = (degrees: number): number => (degrees * Math.PI) / 180;

export const orientedSize = (width: number, height: number, rotation: number): Size =>
  rotation === 90 || rotation === 270 ? { w: height, h: width } : { w: width, h: height };

/** How much a photo that is straightened by some degrees has to be zoomed in to leave no empty corners. */
export function straightenZoom(w: number, h: number, degrees: number): number {
  const angle = radians(Math.abs(degrees));
  return !angle || w <= 0 || h <= 0 ? 1 : Math.cos(angle) + Math.sin(angle) * Math.max(w / h, h / w);
}

/** The cropped part in the photo's pixels: its size, how far its middle lies from the photo's, and its zoom. */
export function frameOf(width: number, height: number, { crop, rotation, straighten }: Geometry) {
  const whole = orientedSize(width, height, rotation);
  const [w, h] = [whole.w * crop.w, whole.h * crop.h];
  const [dx, dy] = [whole.w * (crop.x + crop.w / 2 - 0.5), whole.h * (crop.y + crop.h / 2 - 0.5)];
  return { w, h, dx, dy, zoom: straightenZoom(w, h, straighten) };
}

const pixels = (length: number): number => Math.max(1, Math.round(length));

/** The size of the finished photo: scaled down to `maxSide`, never up. */
export function outputSize(width: number, height: number, edit: Geometry, maxSide: number): Size {
  const frame = frameOf(width, height, edit);
  const [w, h] = [Math.max(1, frame.w), Math.max(1, frame.h)];
  const scale = Math.min(1, maxSide / Math.max(w, h));
  return { w: pixels(w * scale), h: pixels(h * scale) };
}

export function rotateRight(edit: PhotoEdit): PhotoEdit {
  const { x, y, w, h } = edit.crop;
  return { ...edit, rotation: (edit.rotation + 90) % 360, crop: clampCrop({ x: 1 - y - h, y: x, w: h, h: w }) };
}

export function rotateLeft(edit: PhotoEdit): PhotoEdit {
  const { x, y, w, h } = edit.crop;
  return { ...edit, rotation: (edit.rotation + 270) % 360, crop: clampCrop({ x: y, y: 1 - x - w, w: h, h: w }) };
}

export const flipHorizontal = (edit: PhotoEdit): PhotoEdit => ({
  ...edit,
  flipH: !edit.flipH,
  crop: { ...edit.crop, x: 1 - edit.crop.x - edit.crop.w },
});

export const flipVertical = (edit: PhotoEdit): PhotoEdit => ({
  ...edit,
  flipV: !edit.flipV,
  crop: { ...edit.crop, y: 1 - edit.crop.y - edit.crop.h },
});

/** Turns the picture as it shows. The turn is applied before the mirror, so behind one mirror it goes the other way. */
export function turned(edit: PhotoEdit, rotate: typeof rotateLeft): PhotoEdit {
  const next = rotate(edit);
  return edit.flipH === edit.flipV ? next : { ...next, rotation: (next.rotation + 180) % 360 };
}

/** As `turned`, but a crop that has the chosen `ratio` (see `ASPECTS`) is made anew, to keep it. */
export function turnedAt(
  ratio: number | null,
  { width, height }: { width: number; height: number },
  edit: PhotoEdit,
  rotate: typeof rotateLeft,
): PhotoEdit {
  const next = turned(edit, rotate);
  const { w, h } = orientedSize(width, height, next.rotation);
  // Turning swaps the sides of a crop. The chosen ratio outlasts an undone crop, and a square fits as it is.
  const isCropped = !!ratio && Math.abs((next.crop.h * h) / (next.crop.w * w) / ratio - 1) < 0.01;
  if (!isCropped || ratio === 1) return next;
  return { ...next, crop: cropForRatio(w, h, ratio, next.crop) };
}

/** Mirrors the picture as it shows: a straightened horizon stays level. */
export const mirrored = (edit: PhotoEdit, flip: typeof flipHorizontal): PhotoEdit => ({
  ...flip(edit),
  straighten: -edit.straighten || 0,
});

const spin = ([x, y]: Point, degrees: number): Point => {
  const [cos, sin] = [Math.cos(radians(degrees)), Math.sin(radians(degrees))];
  return [x * cos - y * sin, x * sin + y * cos];
};

const mirror = ([x, y]: Point, { flipH, flipV }: Geometry): Point => [flipH ? -x : x, flipV ? -y : y];

type Frame = ReturnType<typeof frameOf>;

/** Maps a point of the finished photo, in fractions, to the original, in pixels from its centre. */
const spotAt = ([x, y]: Point, edit: Geometry, { w, h, dx, dy, zoom }: Frame): Point => {
  const [u, v] = spin([((x - 0.5) * w) / zoom, ((y - 0.5) * h) / zoom], -edit.straighten);
  return spin(mirror([u + dx, v + dy], edit), -edit.rotation);
};

/** The inverse of `spotAt`. */
const placeOf = (spot: Point, edit: Geometry, { w, h, dx, dy, zoom }: Frame): Point => {
  const [x, y] = mirror(spin(spot, edit.rotation), edit);
  const [u, v] = spin([x - dx, y - dy], edit.straighten);
  return [0.5 + (u * zoom) / w, 0.5 + (v * zoom) / h];
};

/**
 * Changes the geometry and takes along what lies on the photo: a line over a face stays there. Texts and stickers stay
 * upright. Nothing is clamped: what one crop leaves outside, the next brings back.
 */
export const carrying =
  ({ width, height }: { width: number; height: number }, change: (edit: PhotoEdit) => PhotoEdit) =>
  (before: PhotoEdit): PhotoEdit => {
    const after = change(before);
    const [from, to] = [frameOf(width, height, before), frameOf(width, height, after)];
    const move = (point: Point) => placeOf(spotAt(point, before, from), after, to);
    const growth = (from.w / from.zoom) * (to.zoom / to.w);
    return {
      ...after,
      strokes: after.strokes.map((stroke) => ({ ...stroke, w: stroke.w * growth, pts: stroke.pts.map(move) })),
      layers: after.layers.map((layer) => {
        const [x, y] = move([layer.x, layer.y]);
        return { ...layer, x, y, scale: layer.scale * growth };
      }),
    };
  };

export type ImageStep =
  | { rotate: number }
  | { flip: 'horizontal' | 'vertical' }
  | { crop: { originX: number; originY: number; width: number; height: number } }
  | { resize: { width: number; height: number } };

/** A crop in whole pixels that is never empty and never reaches past the picture: a phone refuses both. */
function cropStep(x: number, y: number, { w, h }: Size, picture: Size): ImageStep {
  const [width, height] = [clamp(w, 1, picture.w), clamp(h, 1, picture.h)];
  const originX = clamp(Math.round(x), 0, picture.w - width);
  const originY = clamp(Math.round(y), 0, picture.h - height);
  return { crop: { originX, originY, width, height } };
}

/** The steps by which the image manipulator makes a picture of that size into one of the size `output`. */
export function geometrySteps(width: number, height: number, edit: Geometry, output: Size): ImageStep[] {
  const { crop, rotation, straighten } = edit;
  const whole = orientedSize(width, height, rotation);
  const [w, h] = [pixels(whole.w * crop.w), pixels(whole.h * crop.h)];
  const steps: ImageStep[] = [];
  if (rotation) steps.push({ rotate: rotation });
  if (edit.flipH) steps.push({ flip: 'horizontal' });
  if (edit.flipV) steps.push({ flip: 'vertical' });
  if (crop.w < 1 || crop.h < 1) steps.push(cropStep(whole.w * crop.x, whole.h * crop.y, { w, h }, whole));
  if (straighten) {
    const angle = radians(Math.abs(straighten));
    const zoom = straightenZoom(w, h, straighten);
    const [boxW, boxH] = [w * Math.cos(angle) + h * Math.sin(angle), w * Math.sin(angle) + h * Math.cos(angle)];
    const inner = { w: Math.floor(w / zoom), h: Math.floor(h / zoom) };
    const box = { w: Math.floor(boxW), h: Math.floor(boxH) };
    steps.push({ rotate: straighten }, cropStep((boxW - inner.w) / 2, (boxH - inner.h) / 2, inner, box));
  }
  return [...steps, { resize: { width: output.w, height: output.h } }];
}
