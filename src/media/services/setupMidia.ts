import { freshMediaStore } from '../../platform/files/mediaStore';
import { setLocalMedia } from '../../session/messages/localMedia';

/** Has chat sessions cache received media on the device's disk, where it has such a store. */
export function setupMidia(): void {
  const store = freshMediaStore();
  if (store) setLocalMedia(store);
}
