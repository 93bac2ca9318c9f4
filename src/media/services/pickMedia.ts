import { loadCode } from '../../base/promises';
import { pickFiles } from '../../platform/files/pickFiles';
import { blobAt, bytesAt, release, saveTemp } from '../../platform/files/tempFiles';
import { assetAddress } from '../../platform/photos/library';
import { UNKNOWN_TYPE } from '../../session/messages/localMedia';
import type { PickedFile } from '../../session/messages/media';
import { limiteSelecao } from '../../social/createModes';
import { ATTACH_ACCEPT, type PickKind } from '../attachments';
import type { Size } from '../crop';
import { type NamedBlob, named, safeFileName, stampedName, tipoDoNome } from '../fileNames';
import { GALLERY_ACCEPT, type MidiaEscolhida, type ModoGaleria } from '../galleryItems';
import { mediaType } from '../mediaType';
import { withoutTags } from '../photoTags';
import { fotoError, NO_IMAGE } from '../profilePhoto';
import { blobDeUri, taken } from './localFiles';

/** A file that can be sent. If it was picked as a photo, nothing in it tells where it was taken. */
export interface PickedMedia {
  blob: PickedFile;
  /** Where a photo can be shown from, until `release` frees it. */
  uri?: string;
  dims?: Size;
}

/** Lets the user choose a file of the device, or take a photo; null when they choose none. */
export async function pickAttachment(kind: PickKind): Promise<PickedMedia | null> {
  const [file] = await pickFiles(ATTACH_ACCEPT[kind], { camera: kind === 'camera' });
  if (!file) return null;
  // A browser lets people choose any file in place of a photo. One of an unknown type may be a photo.
  const isPhoto = ATTACH_ACCEPT[kind] === 'image/*' && (file.tipo || 'image/').startsWith('image/');
  return isPhoto ? lerMidia(file) : { blob: await asItIs(file) };
}

/** Lets the user choose what the gallery would show, without access to all of it. Empty when they cancel. */
export const escolherDoAparelho = (modo: ModoGaleria): Promise<MidiaEscolhida[]> =>
  pickFiles(GALLERY_ACCEPT[modo], { limit: limiteSelecao(modo) });

/**
 * Lets the user pick a photo for their profile, or a `square` of one; null when they cancel. Throws the error message
 * to show.
 */
export async function escolherFoto(options?: { square: boolean }): Promise<PickedMedia | null> {
  const [file] = await pickFiles('image/*', options);
  if (!file) return null;
  // What this device can't decode, other people's could not show either.
  const photo = file.dims && (await lerMidia(file));
  const refusal = photo ? fotoError(photo.blob) : NO_IMAGE;
  if (photo && !refusal) return photo;
  release(file.uri);
  throw new Error(refusal);
}

/** Reads what was chosen or captured. The caller releases the result's `uri`; a failure releases it here. */
export async function lerMidia({ id, uri: given, video, nome, tipo, dims }: MidiaEscolhida): Promise<PickedMedia> {
  const uri = id ? await assetAddress(id, given) : given;
  const type = mediaType(tipo) || tipoDoNome(nome, video);
  try {
    const blob = await (video ? blobDeUri : readPhoto)(uri, type, safeFileName(nome || stampedName(video), type));
    return { blob, uri, dims };
  } catch (failure) {
    release(uri);
    throw failure;
  }
}

/** Reads a photo without its metadata. */
async function readPhoto(uri: string, type: string, name: string): Promise<NamedBlob> {
  const bytes = await bytesAt(uri);
  const plain = withoutTags(bytes);
  // A phone makes no blob of bytes, only of a file.
  if (plain) return taken(await saveTemp(plain), type, name);

  const { manipulate } = await loadCode(() => import('../../platform/photos/manipulate'));
  const redrawn = await manipulate(uri, [], 0.85).catch(() => null);
  if (redrawn) return taken(redrawn.uri, 'image/jpeg', name.replace(/(\.\w+)?$/, '.jpg'));
  if (/^(.{4}ftyp|II\*\0|MM\0\*|\x89PNG)/s.test(String.fromCharCode(...bytes.subarray(0, 8)))) {
    // HEIF, TIFF or a turned PNG, which can hold a GPS position, and which this device can't re-encode without it.
    throw new Error('Este formato de foto não abre aqui. Escolha um JPG ou PNG.');
  }
  return blobDeUri(uri, type, name);
}

/** Reads a document, and deletes the picker's copy. A browser's file has a name already. */
async function asItIs({ uri, video, nome, tipo = UNKNOWN_TYPE }: MidiaEscolhida): Promise<PickedFile> {
  const file: PickedFile = await blobAt(uri).finally(() => release(uri));
  return file.name ? file : named(file, tipo, safeFileName(nome || stampedName(video), tipo));
}
