import { launchImageLibraryAsync } from 'expo-image-picker';

export interface PickedPhoto {
  blob: Blob;
  /** Where it can be shown from. */
  uri: string;
}

/** Lets the user choose a picture, and cut it `square`; null when they choose none. */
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
  if (photo.file) return { blob: photo.file, uri: photo.uri };
  const bytes = await (await fetch(photo.uri)).blob();
  return { blob: bytes.slice(0, bytes.size, photo.mimeType ?? 'image/jpeg'), uri: photo.uri };
}
