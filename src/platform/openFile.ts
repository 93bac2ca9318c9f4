import { File } from 'expo-file-system';
import { isAvailableAsync, shareAsync } from 'expo-sharing';

/**
 * Shows a file of the device in the app that the phone has for it, else gives it to one that the user chooses. One that
 * is not `awaited` any more doesn't come up.
 */
export async function openFile(address: string, mimeType: string, name: string, awaited = true): Promise<void> {
  if (!awaited) return;
  const file = new File(address);
  const shown = await file.preview({ mimeType, title: name }).then(
    () => true,
    () => false,
  );
  if (shown) return;
  if (!(await isAvailableAsync())) throw new Error('Este aparelho não consegue abrir o arquivo.');
  await shareAsync(address, { mimeType, dialogTitle: name });
}
