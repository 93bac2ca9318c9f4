import { setStringAsync } from 'expo-clipboard';

/** Fails when the text did not reach the clipboard. */
export async function copyText(text: string): Promise<void> {
  if (!(await setStringAsync(text))) throw new Error('the clipboard refused the text');
}
