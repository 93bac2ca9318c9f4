import { File, Paths } from 'expo-file-system';

/** The names that `saveTemp` gives. */
export const TEMP_NAME = /^foto-\d+-\d+\.jpg$/;

let made = 0;

/** Gives a picture an address, until `release` frees it. */
export async function saveTemp(bytes: Uint8Array): Promise<string> {
  const file = new File(Paths.cache, `foto-${Date.now()}-${made++}.jpg`);
  try {
    file.create({ overwrite: true });
    await file.write(bytes);
    return file.uri;
  } catch (failure) {
    release(file.uri);
    throw failure;
  }
}

/** Deletes a file of the app's cache. Any other address, an original of the gallery above all, is left alone. */
export function release(uri: string | undefined): void {
  try {
    if (uri?.startsWith(Paths.cache.uri)) new File(uri).delete();
  } catch {
    // It is gone already, or goes at the next start.
  }
}
