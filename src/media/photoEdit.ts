import { parseJson, record, text } from '../base/json';
import { clamp } from '../base/numbers';
import { cut } from '../base/strings';
import type { StoryFont } from '../social/stories';
import { type CropRect, clampCrop, FULL_CROP } from './crop';
import type { NamedBlob } from './fileNames';
import { adjustOf, type ColorEdit, filterOf, NO_ADJUST } from './filters';

export const PHOTO_LAYERS_MAX = 30;
export const PHOTO_STROKES_MAX = 200;
export const LAYER_TEXT_MAX = 200;
export const STROKE_POINTS_MAX = 2000;
/** The font size of a layer at scale 1, as a fraction of the photo's width. */
export const TEXT_BASE = 0.07;
export const PHOTO_QUALITY = 0.92;
export const PHOTO_MAX_SIDE = 2048;
export const STORY_PHOTO_MAX_SIDE = 1920;

/** A text or an emoji on the photo. Places are fractions of the finished photo. */
export interface PhotoLayer {
  id: string;
  type: 'text' | 'sticker';
  text: string;
  /** The layer's centre. */
  x: number;
  y: number;
  scale: number;
  /** Degrees, clockwise. */
  rot: number;
  font?: StoryFont;
  color?: string;
  style?: 'plain' | 'bg' | 'outline';
}

export type Point = [x: number, y: number];

/** A line of the pen, in fractions of the finished photo; `w` is its thickness. */
export interface PhotoStroke {
  color: string;
  w: number;
  pts: Point[];
}

/** Applied in this order: the photo is turned, mirrored, cropped, then straightened. */
export interface Geometry {
  crop: CropRect;
  /** 0, 90, 180 or 270 degrees, clockwise. */
  rotation: number;
  straighten: number;
  flipH: boolean;
  flipV: boolean;
}

/** All that is done to one photo, in units that don't depend on its size. Layers lie over strokes. */
export interface PhotoEdit extends Geometry, ColorEdit {
  layers: PhotoLayer[];
  strokes: PhotoStroke[];
}

/** A finished photo. Whoever receives it releases `uri`. */
export interface EditedPhoto {
  blob: NamedBlob;
  width: number;
  height: number;
  uri: string;
}

export const defaultPhotoEdit = (): PhotoEdit => ({
  crop: { ...FULL_CROP },
  rotation: 0,
  straighten: 0,
  flipH: false,
  flipV: false,
  filter: 'none',
  filterAmount: 1,
  adjust: { ...NO_ADJUST },
  layers: [],
  strokes: [],
});

/** Clamps every field to its range. A missing number takes the minimum: merge a part into the defaults first. */
export const cleanPhotoEdit = (edit: Partial<PhotoEdit>): PhotoEdit => ({
  crop: clampCrop(edit.crop ?? FULL_CROP),
  rotation: [90, 180, 270].find((degrees) => degrees === edit.rotation) ?? 0,
  straighten: clamp(edit.straighten, -45, 45),
  flipH: !!edit.flipH,
  flipV: !!edit.flipV,
  filter: filterOf(edit.filter).id,
  filterAmount: clamp(edit.filterAmount, 0, 1),
  adjust: adjustOf((key) => edit.adjust?.[key] ?? 0),
  layers: first(PHOTO_LAYERS_MAX, edit.layers).map((layer) => ({
    ...layer,
    x: clamp(layer.x, 0, 1),
    y: clamp(layer.y, 0, 1),
    scale: clamp(layer.scale, 0.3, 4),
    rot: clamp(layer.rot, -180, 180),
    text: cut(text(layer.text), LAYER_TEXT_MAX),
  })),
  strokes: first(PHOTO_STROKES_MAX, edit.strokes).map((stroke) => ({
    ...stroke,
    w: clamp(stroke.w, 0.002, 0.08),
    pts: first(STROKE_POINTS_MAX, stroke.pts),
  })),
});

const first = <T>(count: number, items?: T[]): T[] =>
  Array.isArray(items) ? items.filter(Boolean).slice(0, count) : [];

export const isGeometryDefault = ({ crop, rotation, straighten, flipH, flipV }: Geometry): boolean =>
  !(rotation || straighten || flipH || flipV || crop.x || crop.y) && crop.w === 1 && crop.h === 1;

export const isPhotoEdited = (edit: PhotoEdit): boolean =>
  !isGeometryDefault(edit) ||
  edit.filter !== 'none' ||
  Object.values(edit.adjust).some((value) => value !== 0) ||
  edit.layers.length + edit.strokes.length > 0;

/** "praia-editada.jpg" for "praia.png", and for "praia-editada.jpg" too. */
export function editedFileName(name = ''): string {
  const stem = name.replace(/\.[^./\\]+$/, '') || 'foto';
  return stem.endsWith('-editada') ? `${stem}.jpg` : `${stem}-editada.jpg`;
}

/** Dormant, like `parsePhotoEdit`: no edit is stored. */
export const serializePhotoEdit = (edit: PhotoEdit): string => JSON.stringify(cleanPhotoEdit(edit));

export function parsePhotoEdit(json?: string | null): PhotoEdit | null {
  const value = parseJson(json ?? '');
  return value && typeof value === 'object' ? cleanPhotoEdit({ ...defaultPhotoEdit(), ...record(value) }) : null;
}
