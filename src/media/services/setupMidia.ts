import { freshMediaStore } from '../../platform/mediaStore';
import { setLocalMedia } from '../../session/messages/localMedia';

/** Lets chat sessions keep what they show of received media on the device. */
export function setupMidia(): void {
  const store = freshMediaStore();
  if (store) setLocalMedia(store);
}
