import { copyText } from './clipboard';
import type * as native from './shareText';

/** A browser without a share sheet copies the text. */
export const shareText: typeof native.shareText = async (title, text) => {
  if (!navigator.share) {
    await copyText(text);
    return 'copied';
  }
  await navigator.share({ title, text });
  return 'shared';
};
