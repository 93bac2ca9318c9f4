import { File, Paths } from 'expo-file-system';

/** The names that `saveTemp` gives. */
export const TEMP_NAME = /^foto-\d+-\d+\.jpg$/;

let made = 0;

const newTemp = () => new File(Paths.cache, `foto-${Date.now()}-${made++}.jpg`);

/** Writes a picture to a temporary file, until `release` deletes it. A string is base64, which no script decodes. */
export async function saveTemp(picture: Uint8Array | string): Promise<string> {
  const file = newTemp();
  try {
    file.create({ overwrite: true });
    await file.write(picture, typeof picture === 'string' ? { encoding: 'base64' } : {});
    return file.uri;
  } catch (failure) {
    release(file.uri);
    throw failure;
  }
}

export const bytesAt = (uri: string): Promise<Uint8Array<ArrayBuffer>> => new File(uri).bytes();

/** The file at an address as a blob without a type. A phone makes blobs only in `fetch`. */
export async function blobAt(uri: string): Promise<Blob> {
  // `fetch` finds no file with a space or an accent in its path, as the gallery's often have: these are copied first.
  const copy = /^file:[\w./-]+$/.test(uri) ? undefined : newTemp();
  try {
    if (copy) await new File(uri).copy(copy);
    const reply = await fetch(copy?.uri ?? uri);
    if (!reply.ok) throw new Error('Este arquivo não está mais no aparelho.');
    // `slice` drops the type, which is only a guess from the extension.
    return (await reply.blob()).slice();
  } finally {
    release(copy?.uri);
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
