/*
 * Lets the user choose a picture in a browser and gives it as a new blob with an address of its
 * own. It is decoded first, which turns away what can't be shown, and then cut to a square or
 * passed through `readPhoto`.
 */
import { areaDoRecorte, FOTO_LADO, NO_IMAGE } from '../media/profilePhoto';
import { readPhoto } from '../media/services/localFiles';
import { chooseFiles } from './chooseFiles.web';
import type * as native from './photo';
import { release } from './tempFiles';

export const SQUARE_HINT = 'Aparece o quadrado do meio da foto.';

export const pickPhoto: typeof native.pickPhoto = async ({ square = false } = {}) => {
  const [file] = await chooseFiles('image/*');
  if (!file) return null;
  // What this browser can't decode, other people's could not show either.
  const picture = await createImageBitmap(file).catch((cause) => {
    throw new Error(NO_IMAGE, { cause });
  });
  const uri = URL.createObjectURL(file);
  // The address of the chosen file is needed only until here, and is released on failure too. The
  // caller gets another one.
  const blob = await (square ? cut(picture) : readPhoto(uri, file.type, file.name)).finally(() => release(uri));
  return { blob, uri: URL.createObjectURL(blob) };
};

/** A browser's picker can't crop: the square in the middle is taken. */
function cut(picture: ImageBitmap): Promise<Blob> {
  const { left, top, side } = areaDoRecorte(picture.width, picture.height);
  const canvas = new OffscreenCanvas(FOTO_LADO, FOTO_LADO);
  canvas.getContext('2d')!.drawImage(picture, left, top, side, side, 0, 0, FOTO_LADO, FOTO_LADO);
  return canvas.convertToBlob({ type: 'image/webp', quality: 0.85 });
}
