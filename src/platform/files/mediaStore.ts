import { File, Paths } from 'expo-file-system';
import { bytesOf } from '../../base/bytes';
import { safeFileName } from '../../media/fileNames';
import type { MediaStore } from '../../session/messages/localMedia';
import { release, TEMP_NAME } from './tempFiles';

const FOLDER = 'vorla-midia';
/** The cache folders in which the system leaves what was recorded, picked, captured and rendered. */
const SYSTEM_FOLDERS = ['Audio', 'Camera', 'DocumentPicker', 'ImageManipulator', 'ImagePicker'];

let saved = 0;

/** Writes received media as files, since a phone's pictures and players load no blobs. */
export const mediaStore: MediaStore = {
  bytes: true,
  async save(data, type, name) {
    const own = `${Date.now().toString(36)}${saved.toString(36)}`;
    saved += 1;
    const file = new File(Paths.cache, FOLDER, own, safeFileName(name, type));
    file.create({ intermediates: true });
    await file.write(await bytesOf(data));
    return file.uri;
  },
  revoke: release,
};

/** The device's media cache, without what an earlier run left in it; null in a browser, which holds media in memory. */
export function freshMediaStore(): MediaStore | null {
  for (const left of Paths.cache.exists ? Paths.cache.list() : []) {
    try {
      if (left.name === FOLDER || SYSTEM_FOLDERS.includes(left.name) || TEMP_NAME.test(left.name)) left.delete();
    } catch {
      // What can't be deleted now goes at the next start.
    }
  }
  return mediaStore;
}
