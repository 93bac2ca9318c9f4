/*
 * Tests a file's type, then its size; an empty type passes, and '' means that nothing is objected.
 */
import { isPicture } from './mediaType';

export const FOTO_MAX_BYTES = 5 * 1024 * 1024;

export const NO_IMAGE = 'Escolha uma imagem (PNG, JPG, WebP ou GIF).';

export const fotoError = ({ type, size }: Pick<Blob, 'type' | 'size'>): string => {
  if (type && !isPicture(type)) return NO_IMAGE;
  return size > FOTO_MAX_BYTES ? 'A imagem pode ter até 5 MB.' : '';
};
