export const FOTO_MAX_BYTES = 5 * 1024 * 1024;
/** The side of a profile photo, in pixels. */
export const FOTO_LADO = 512;

export const NO_IMAGE = 'Escolha uma imagem (PNG, JPG, WebP ou GIF).';

export const fotoError = ({ type, size }: Pick<Blob, 'type' | 'size'>): string => {
  if (type && !type.startsWith('image/')) return NO_IMAGE;
  return size > FOTO_MAX_BYTES ? 'A imagem pode ter até 5 MB.' : '';
};

/** The crop area: the square in the middle of a picture, smaller the larger the zoom. */
export function areaDoRecorte(width: number, height: number, zoom = 1): { left: number; top: number; side: number } {
  const side = Math.min(width, height) / Math.max(1, zoom);
  return { left: (width - side) / 2, top: (height - side) / 2, side };
}
