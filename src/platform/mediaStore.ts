import { Directory, File, Paths } from 'expo-file-system';
import { safeFileName } from '../media/fileNames';
import type { MediaStore } from '../session/messages/localMedia';

const FOLDER = 'vorla-midia';
/** Where the system leaves voice recordings. */
const RECORDINGS = 'Audio';

let saved = 0;

/** Writes received media as files, which pictures and players of a phone load. */
const store: MediaStore = {
  bytes: true,
  async save(data, type, name) {
    const own = `${Date.now().toString(36)}${saved.toString(36)}`;
    saved += 1;
    const file = new File(Paths.cache, FOLDER, own, safeFileName(name, type));
    file.create({ intermediates: true });
    file.write(data instanceof Uint8Array ? data : new Uint8Array(await new Response(data).arrayBuffer()));
    return file.uri;
  },
  revoke(address) {
    if (address.startsWith('file:')) new File(address).delete();
  },
};

/** The device's store for media, without what an earlier run left behind; none where memory does. */
export function freshMediaStore(): MediaStore | null {
  for (const folder of [FOLDER, RECORDINGS]) {
    try {
      const left = new Directory(Paths.cache, folder);
      if (left.exists) left.delete();
    } catch {
      // What can't be deleted now goes at the next start.
    }
  }
  return store;
}
