import { File, Paths } from 'expo-file-system';

/**
 * Caches a sound as a file, until `release` deletes it. One that an earlier run cached by that name is reused, unless
 * its size shows that the write was interrupted.
 */
export async function writeCache(name: string, bytes: Uint8Array, _type: string): Promise<string> {
  const file = new File(Paths.cache, 'vorla-sons', name);
  if (file.exists && file.size === bytes.length) return file.uri;
  file.create({ intermediates: true, overwrite: true });
  try {
    await file.write(bytes);
  } catch (failure) {
    file.delete();
    throw failure;
  }
  return file.uri;
}
