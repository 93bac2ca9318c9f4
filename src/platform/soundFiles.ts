import { getDocumentAsync } from 'expo-document-picker';
import { File, Paths } from 'expo-file-system';

/** Gives a sound an address, until `release` frees it. One that an earlier run saved under that name stays as it is. */
export async function writeCache(name: string, bytes: Uint8Array, _type: string): Promise<string> {
  const file = new File(Paths.cache, 'vorla-sons', name);
  if (file.exists) return file.uri;
  file.create({ intermediates: true });
  try {
    await file.write(bytes);
  } catch (failure) {
    file.delete();
    throw failure;
  }
  return file.uri;
}

/** A copy of the audio file that the user chooses, until `release` frees it. */
export async function pickSoundFile(): Promise<{ uri: string; name?: string; type?: string; size?: number } | null> {
  const { assets } = await getDocumentAsync({ type: 'audio/*', copyToCacheDirectory: true });
  if (!assets?.[0]) return null;
  const { uri, name, mimeType, size } = assets[0];
  return { uri, name, type: mimeType, size };
}
