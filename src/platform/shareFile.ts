import { File, Paths } from 'expo-file-system';
import { shareAsync } from 'expo-sharing';
import { Share } from 'react-native';

/** Android hands a shared text over through a buffer of about 1 MB, at two bytes a character. */
const LONGEST_TEXT = 100_000;

/** Gives a JSON text to another app: a short one as it is, a long one as a file of that name. */
export async function shareFile(name: string, json: string): Promise<void> {
  if (json.length <= LONGEST_TEXT) {
    await Share.share({ title: name, message: json });
    return;
  }
  const file = new File(Paths.cache, name);
  file.write(json);
  await shareAsync(file.uri, { dialogTitle: name, mimeType: 'application/json' });
}
