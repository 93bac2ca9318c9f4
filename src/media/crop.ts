import { clamp } from '../base/numbers';

export interface Size {
  w: number;
  h: number;
}

/** A part of a picture, in fractions of its width and height. */
export interface CropRect extends Size {
  x: number;
  y: number;
}

export const FULL_CROP: Readonly<CropRect> = { x: 0, y: 0, w: 1, h: 1 };
export const MIN_CROP = 0.05;

/** `ratio` is width over height: null leaves it free, 0 takes the picture's own. */
export const ASPECTS = [
  { id: 'free', label: 'Livre', ratio: null },
  { id: 'orig', label: 'Original', ratio: 0 },
  { id: '1:1', label: '1:1', ratio: 1 },
  { id: '4:5', label: '4:5', ratio: 4 / 5 },
  { id: '9:16', label: '9:16', ratio: 9 / 16 },
  { id: '3:4', label: '3:4', ratio: 3 / 4 },
  { id: '16:9', label: '16:9', ratio: 16 / 9 },
  { id: '3:2', label: '3:2', ratio: 3 / 2 },
] as const;

export type Aspect = (typeof ASPECTS)[number];

export const CORNERS = ['tl', 'tr', 'bl', 'br'] as const;
export type Corner = (typeof CORNERS)[number];

/** Shifts a crop that reaches past an edge back inside, without making it narrower. */
export function clampCrop(crop: CropRect): CropRect {
  const w = clamp(crop.w, MIN_CROP, 1);
  const h = clamp(crop.h, MIN_CROP, 1);
  return { x: clamp(crop.x, 0, 1 - w), y: clamp(crop.y, 0, 1 - h), w, h };
}

/** The largest crop of that aspect around the middle of the present one. */
export function cropForRatio(width: number, height: number, ratio?: number | null, crop = FULL_CROP): CropRect {
  if (ratio === null || ratio === undefined) return clampCrop(crop);
  if (ratio === 0) return { ...FULL_CROP };
  const [w, h] = width / ratio > height ? [(height * ratio) / width, 1] : [1, width / ratio / height];
  return clampCrop({ x: crop.x + crop.w / 2 - w / 2, y: crop.y + crop.h / 2 - h / 2, w, h });
}

/** Drags a corner by fractions of the picture; the opposite one stays. With a `ratio`, the height follows the width. */
export function resizeCrop(
  crop: CropRect,
  corner: Corner,
  dx: number,
  dy: number,
  ratio: number | null | undefined,
  width: number,
  height: number,
): CropRect {
  const [top, left] = [corner[0] === 't', corner[1] === 'l'];
  const [anchorX, movedX] = left ? [crop.x + crop.w, crop.x] : [crop.x, crop.x + crop.w];
  const [anchorY, movedY] = top ? [crop.y + crop.h, crop.y] : [crop.y, crop.y + crop.h];
  const roomX = left ? anchorX : 1 - anchorX;
  const roomY = top ? anchorY : 1 - anchorY;
  let w = Math.min(roomX, Math.max(MIN_CROP, Math.abs(clamp(movedX + dx, 0, 1) - anchorX)));
  let h = Math.min(roomY, Math.max(MIN_CROP, Math.abs(clamp(movedY + dy, 0, 1) - anchorY)));
  if (ratio) {
    h = (w * width) / ratio / height;
    if (h > roomY) [w, h] = [(roomY * height * ratio) / width, roomY];
  }
  [w, h] = [Math.max(MIN_CROP, w), Math.max(MIN_CROP, h)];
  return { x: left ? anchorX - w : anchorX, y: top ? anchorY - h : anchorY, w, h };
}

export const moveCrop = (crop: CropRect, dx: number, dy: number): CropRect => ({
  ...crop,
  x: clamp(crop.x + dx, 0, 1 - crop.w),
  y: clamp(crop.y + dy, 0, 1 - crop.h),
});

/** A picture scaled up or down until it just fits the box, in whole pixels. */
export function fitSize(width: number, height: number, boxWidth: number, boxHeight: number): Size {
  if (Math.min(width, height, boxWidth, boxHeight) <= 0) return { w: 0, h: 0 };
  const scale = Math.min(boxWidth / width, boxHeight / height);
  return { w: Math.floor(width * scale), h: Math.floor(height * scale) };
}
