import { shareAsync } from 'expo-sharing';
import { Share } from 'react-native';
import { mediaStore } from './mediaStore';

/** Android passes a shared text through a buffer (Binder's) of about 1 MB, at two bytes a character. */
const LONGEST_TEXT = 100_000;

/** Shares a JSON text: a short one as it is, a long one as a file of that name. */
export async function shareFile(name: string, json: string): Promise<void> {
  if (json.length <= LONGEST_TEXT) {
    await Share.share({ title: name, message: json });
    return;
  }
  const mimeType = 'application/json';
  // The other app may read it at any time, so it is deleted only at the next start, with the received media.
  const address = await mediaStore.save(new TextEncoder().encode(json), mimeType, name);
  await shareAsync(address, { dialogTitle: name, mimeType });
}
