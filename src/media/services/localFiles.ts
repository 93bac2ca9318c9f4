import { blobAt, release } from '../../platform/files/tempFiles';
import { type NamedBlob, named } from '../fileNames';

/** Reads a file as it is. What somebody picked or took is read by `pickMedia.ts`, which removes a photo's place. */
export const blobDeUri = async (uri: string, tipo: string, nome: string): Promise<NamedBlob> =>
  named(await blobAt(uri), tipo, nome);

/** Reads a temporary file, and deletes it. */
export const taken = (uri: string, type: string, name: string): Promise<NamedBlob> =>
  blobDeUri(uri, type, name).finally(() => release(uri));
