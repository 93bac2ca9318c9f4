import { File } from 'expo-file-system';
import { isAvailableAsync, shareAsync } from 'expo-sharing';

/**
 * Opens a local file in the phone's viewer for it, else in the share sheet. Does nothing when the user has gone
 * elsewhere meanwhile, and it is not `awaited` any more.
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
