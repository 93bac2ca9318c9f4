import { release } from '../../platform/files/tempFiles';
import { type ColorFilters, openColorFilters } from '../../platform/photos/colorFilters';
import { manipulate, type Picture } from '../../platform/photos/manipulate';
import type { Size } from '../crop';
import { NO_ADJUST, needsColor } from '../filters';
import {
  cleanPhotoEdit,
  defaultPhotoEdit,
  type EditedPhoto,
  editedFileName,
  PHOTO_QUALITY,
  type PhotoEdit,
} from '../photoEdit';
import { geometrySteps, outputSize } from '../photoGeometry';
import { blobDeUri } from './localFiles';
import type { PickedMedia } from './pickMedia';

const PREVIEW_QUALITY = 0.8;
const THUMB_QUALITY = 0.7;
/** The longest side of a source's draft. */
const DRAFT_SIDE = 1400;

/** The photo that is being edited. */
export interface PhotoSource extends Picture {
  blob: PickedMedia['blob'];
  /** A downscaled copy: what it has enough pixels for is rendered without decoding the whole photo again. */
  draft: Picture;
  colorFilters: ColorFilters;
  /** Caches the last geometry rendered for thumbnails and for previews: a change of colour starts from it. */
  sketches: Partial<Record<'thumb' | 'preview', { of: string; picture: Promise<Picture> }>>;
}

async function loadSource(blob: PickedMedia['blob'], uri?: string, dims?: Size): Promise<PhotoSource> {
  if (!uri) throw new Error('foto sem endereço no aparelho');
  const draft = await manipulate(uri, [], PHOTO_QUALITY, dims && DRAFT_SIDE);
  const { w, h } = dims ?? { w: draft.width, h: draft.height };
  // Some pickers tell the size as stored, and ignore the Exif orientation.
  const [width, height] = (w - h) * (draft.width - draft.height) < 0 ? [h, w] : [w, h];
  return { blob, uri, width, height, draft, colorFilters: openColorFilters(), sketches: {} };
}

/** Renders the geometry of an edit, not its colours. A draft with half of the pixels along a side still looks sharp. */
function sketch(source: PhotoSource, edit: PhotoEdit, maxSide: number): Promise<Picture> {
  const output = outputSize(source.width, source.height, edit, maxSide);
  const inDraft = outputSize(source.draft.width, source.draft.height, edit, maxSide);
  const { uri, width, height } = inDraft.w * 2 > output.w ? source.draft : source;
  return manipulate(uri, geometrySteps(width, height, edit, output), PREVIEW_QUALITY);
}

type Slot = keyof PhotoSource['sketches'];

function keptSketch(source: PhotoSource, slot: Slot, edit: PhotoEdit, maxSide: number): Promise<Picture> {
  const { sketches } = source;
  const of = JSON.stringify([edit.crop, edit.rotation, edit.straighten, edit.flipH, edit.flipV, maxSide]);
  if (sketches[slot]?.of !== of) {
    dropSketch(source, slot);
    const picture = sketch(source, edit, maxSide);
    sketches[slot] = { of, picture };
    picture.catch(() => delete sketches[slot]);
  }
  return sketches[slot]!.picture;
}

function dropSketch({ sketches, colorFilters }: PhotoSource, slot: Slot): void {
  sketches[slot]?.picture.then(
    ({ uri }) => colorFilters.release(uri),
    () => {},
  );
  delete sketches[slot];
}

async function renderPreview(source: PhotoSource, photoEdit: PhotoEdit, maxSide: number): Promise<string> {
  const edit = cleanPhotoEdit(photoEdit);
  if (!needsColor(edit)) return (await sketch(source, edit, maxSide)).uri;
  const { uri } = await keptSketch(source, 'preview', edit, maxSide);
  return source.colorFilters.apply(uri, edit, PREVIEW_QUALITY);
}

async function renderThumb(source: PhotoSource, filter: string, side: number): Promise<string> {
  const { uri } = await keptSketch(source, 'thumb', defaultPhotoEdit(), side);
  return source.colorFilters.apply(uri, { filter, filterAmount: 1, adjust: NO_ADJUST }, THUMB_QUALITY);
}

async function exportEdit(source: PhotoSource, photoEdit: PhotoEdit, maxSide: number): Promise<EditedPhoto> {
  const edit = cleanPhotoEdit(photoEdit);
  const { uri, width, height, colorFilters } = source;
  const steps = geometrySteps(width, height, edit, outputSize(width, height, edit, maxSide));
  const shaped = await manipulate(uri, steps, PHOTO_QUALITY);
  if (!needsColor(edit)) return editedPhoto(shaped, source.blob.name);
  const colored = await colorFilters
    .apply(shaped.uri, edit, PHOTO_QUALITY)
    .finally(() => colorFilters.release(shaped.uri));
  return editedPhoto({ ...shaped, uri: colored }, source.blob.name);
}

/** Reads a temporary JPEG as the edited version of the photo of that name; a failure deletes it. */
export async function editedPhoto({ uri, width, height }: Picture, name?: string): Promise<EditedPhoto> {
  try {
    return { blob: await blobDeUri(uri, 'image/jpeg', editedFileName(name)), width, height, uri };
  } catch (failure) {
    release(uri);
    throw failure;
  }
}

function releaseSource(source: PhotoSource): void {
  for (const slot of ['thumb', 'preview'] as const) dropSketch(source, slot);
  release(source.draft.uri);
  source.colorFilters.close();
}

/** What the renderer can do: filters and adjustments; texts, stickers and drawing. */
const CAPS = { color: true, layers: true };

/**
 * Renders a photo and an edit into JPEG files, without layers and strokes. Every address that comes back belongs to the
 * caller, who releases it.
 */
export const fotoRender = { CAPS, loadSource, renderPreview, renderThumb, exportEdit, release, releaseSource };
