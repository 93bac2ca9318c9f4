import { manipulate, type Picture } from '../../platform/manipulate';
import type { PickedMedia } from '../../platform/pickAttachment';
import { readPixels, writePixels } from '../../platform/pixels';
import { release } from '../../platform/tempFiles';
import { colorize, type RgbaImage } from '../colorPass';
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

const PREVIEW_QUALITY = 0.8;
const THUMB_QUALITY = 0.7;
/** The longest side of a source's draft. */
const DRAFT_SIDE = 1400;

/** The photo that is being edited. */
export interface PhotoSource extends Picture {
  blob: PickedMedia['blob'];
  /** A small copy: what it has enough pixels for is made without reading the whole photo again. */
  draft: Picture;
  /** The pixels that were last decoded for thumbnails and for previews: a change of colour starts from them. */
  image: Partial<Record<'thumb' | 'preview', { of: string; rgba: Promise<RgbaImage> }>>;
}

async function loadSource(blob: PickedMedia['blob'], uri?: string, dims?: Size): Promise<PhotoSource> {
  if (!uri) throw new Error('foto sem endereço no aparelho');
  const draft = await manipulate(uri, [], PHOTO_QUALITY, dims && DRAFT_SIDE);
  const { w, h } = dims ?? { w: draft.width, h: draft.height };
  // Some pickers tell the size of a photo that is stored sideways as it is stored.
  const [width, height] = (w - h) * (draft.width - draft.height) < 0 ? [h, w] : [w, h];
  return { blob, uri, width, height, draft, image: {} };
}

/** The geometry of a preview or a thumbnail. A draft with half of the pixels along a side still looks sharp. */
function sketch(source: PhotoSource, edit: PhotoEdit, maxSide: number): Promise<Picture> {
  const output = outputSize(source.width, source.height, edit, maxSide);
  const inDraft = outputSize(source.draft.width, source.draft.height, edit, maxSide);
  const { uri, width, height } = inDraft.w * 2 > output.w ? source.draft : source;
  return manipulate(uri, geometrySteps(width, height, edit, output), PREVIEW_QUALITY);
}

const decoded = ({ uri }: Picture): Promise<RgbaImage> => readPixels(uri).finally(() => release(uri));

function keptPixels(source: PhotoSource, slot: keyof PhotoSource['image'], edit: PhotoEdit, maxSide: number) {
  const { image } = source;
  const of = JSON.stringify([edit.crop, edit.rotation, edit.straighten, edit.flipH, edit.flipV, maxSide]);
  if (image[slot]?.of !== of) {
    image[slot] = { of, rgba: sketch(source, edit, maxSide).then(decoded) };
    image[slot].rgba.catch(() => delete image[slot]);
  }
  return image[slot].rgba;
}

async function renderPreview(source: PhotoSource, photoEdit: PhotoEdit, maxSide: number): Promise<string> {
  const edit = cleanPhotoEdit(photoEdit);
  if (!needsColor(edit)) return (await sketch(source, edit, maxSide)).uri;
  return writePixels(colorize(await keptPixels(source, 'preview', edit, maxSide), edit), PREVIEW_QUALITY);
}

async function renderThumb(source: PhotoSource, filter: string, side: number): Promise<string> {
  const whole = await keptPixels(source, 'thumb', defaultPhotoEdit(), side);
  return writePixels(colorize(whole, { filter, filterAmount: 1, adjust: NO_ADJUST }), THUMB_QUALITY);
}

async function exportEdit(source: PhotoSource, photoEdit: PhotoEdit, maxSide: number): Promise<EditedPhoto> {
  const edit = cleanPhotoEdit(photoEdit);
  const { uri, width, height } = source;
  const steps = geometrySteps(width, height, edit, outputSize(width, height, edit, maxSide));
  const shaped = await manipulate(uri, steps, PHOTO_QUALITY);
  if (!needsColor(edit)) return editedPhoto(shaped, source.blob.name);
  const colored = await writePixels(colorize(await decoded(shaped), edit), PHOTO_QUALITY);
  return editedPhoto({ ...shaped, uri: colored }, source.blob.name);
}

/** Reads a temporary JPEG as the edited form of the photo of that name; a failure releases it. */
export async function editedPhoto({ uri, width, height }: Picture, name?: string): Promise<EditedPhoto> {
  try {
    return { blob: await blobDeUri(uri, 'image/jpeg', editedFileName(name)), width, height, uri };
  } catch (failure) {
    release(uri);
    throw failure;
  }
}

function releaseSource(source: PhotoSource): void {
  source.image = {};
  release(source.draft.uri);
}

/** What the renderer can do: filters and adjustments; texts, stickers and drawing. */
const CAPS = { color: true, layers: true };

/**
 * Makes JPEG files of a photo and an edit, without its layers and strokes. Every address that comes back belongs to the
 * caller, who releases it.
 */
export const fotoRender = { CAPS, loadSource, renderPreview, renderThumb, exportEdit, release, releaseSource };
