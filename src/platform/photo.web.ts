import { launchImageLibraryAsync } from 'expo-image-picker';
import { areaDoRecorte, FOTO_LADO } from '../app/photoRules';
import { readPhoto } from '../media/services/localFiles';
import type * as native from './photo';
import { release } from './tempFiles';

export const pickPhoto: typeof native.pickPhoto = async ({ square = false } = {}) => {
  const { assets } = await launchImageLibraryAsync({ mediaTypes: 'images' });
  const { file, uri = '' } = assets?.[0] ?? {};
  if (!file) return null;
  const picture = square && (await createImageBitmap(file).catch(() => null));
  const blob = await (picture ? cut(picture) : readPhoto(uri, file.type, file.name)).finally(() => release(uri));
  return { blob, uri: URL.createObjectURL(blob) };
};

/** A browser has no tool to cut with: the middle is taken. */
function cut(picture: ImageBitmap): Promise<Blob> {
  const { left, top, side } = areaDoRecorte(picture.width, picture.height);
  const canvas = new OffscreenCanvas(FOTO_LADO, FOTO_LADO);
  canvas.getContext('2d')!.drawImage(picture, left, top, side, side, 0, 0, FOTO_LADO, FOTO_LADO);
  return canvas.convertToBlob({ type: 'image/webp', quality: 0.85 });
}
