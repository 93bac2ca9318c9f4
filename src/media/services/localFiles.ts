import { blobAt, bytesAt, release, saveTemp } from '../../platform/tempFiles';
import { type NamedBlob, named } from '../fileNames';
import { withoutTags } from '../photoTags';

export const blobDeUri = async (uri: string, tipo: string, nome: string): Promise<NamedBlob> =>
  named(await blobAt(uri), tipo, nome);

/** Reads a temporary file, and deletes it. */
export const taken = (uri: string, type: string, name: string): Promise<NamedBlob> =>
  blobDeUri(uri, type, name).finally(() => release(uri));

/** Reads a photo for sending, without its metadata: nothing in it tells where it was taken. */
export async function readPhoto(uri: string, type: string, name: string): Promise<NamedBlob> {
  const bytes = await bytesAt(uri);
  const plain = withoutTags(bytes);
  // A phone makes no blob of bytes, only of a file.
  if (plain) return taken(await saveTemp(plain), type, name);

  const { manipulate } = await import('../../platform/manipulate');
  const redrawn = await manipulate(uri, [], 0.85).catch(() => null);
  if (redrawn) return taken(redrawn.uri, 'image/jpeg', name.replace(/(\.\w+)?$/, '.jpg'));
  if (/^(.{4}ftyp|II\*\0|MM\0\*)/s.test(String.fromCharCode(...bytes.subarray(0, 8)))) {
    // HEIF or TIFF, which can hold a GPS position, and which this device can't re-encode without it.
    throw new Error('Este formato de foto não abre aqui. Escolha um JPG ou PNG.');
  }
  return blobDeUri(uri, type, name);
}
