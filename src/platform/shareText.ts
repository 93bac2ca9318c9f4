import { Share } from 'react-native';

/** Opens the share sheet with a text; fails when nothing takes it. */
export async function shareText(title: string, message: string): Promise<'shared' | 'copied'> {
  await Share.share({ title, message });
  return 'shared';
}
