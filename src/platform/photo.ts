import { launchImageLibraryAsync } from 'expo-image-picker';
import { readPhoto } from '../media/services/localFiles';

export interface PickedPhoto {
  blob: Blob;
  /** Where it can be shown from. */
  uri: string;
}

/** What the user reads about the square crop. */
export const SQUARE_HINT = 'Ao escolher, ajuste o quadrado do recorte.';

/** Lets the user choose a picture, and crop it `square`; null when they cancel. It comes without its metadata. */
export async function pickPhoto({ square = false } = {}): Promise<PickedPhoto | null> {
  const { assets } = await launchImageLibraryAsync({
    mediaTypes: 'images',
    quality: 0.85,
    exif: false,
    allowsEditing: square,
    aspect: [1, 1],
  });
  const photo = assets?.[0];
  if (!photo) return null;
  return { blob: await readPhoto(photo.uri, photo.mimeType ?? 'image/jpeg', 'foto'), uri: photo.uri };
}
