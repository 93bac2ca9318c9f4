import { Share } from 'react-native';

/** Gives a text to another app; fails when nothing takes it. */
export async function shareText(title: string, message: string): Promise<'shared' | 'copied'> {
  await Share.share({ title, message });
  return 'shared';
}
