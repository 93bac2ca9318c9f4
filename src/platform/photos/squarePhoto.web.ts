/** The side of a square photo, in pixels. */
export const FOTO_LADO = 512;

/** The crop area: the square in the middle of a picture, smaller the larger the zoom. */
export function areaDoRecorte(width: number, height: number, zoom = 1): { left: number; top: number; side: number } {
  const side = Math.min(width, height) / Math.max(1, zoom);
  return { left: (width - side) / 2, top: (height - side) / 2, side };
}

/** A browser's picker can't crop: the square in the middle is taken. What can't be decoded comes back as it is. */
export async function squareOf(file: File): Promise<File> {
  const picture = await createImageBitmap(file).catch(() => null);
  if (!picture) return file;
  const { left, top, side } = areaDoRecorte(picture.width, picture.height);
  const canvas = new OffscreenCanvas(FOTO_LADO, FOTO_LADO);
  canvas.getContext('2d')!.drawImage(picture, left, top, side, side, 0, 0, FOTO_LADO, FOTO_LADO);
  const square = await canvas.convertToBlob({ type: 'image/webp', quality: 0.85 });
  return new File([square], file.name, { type: square.type });
}
