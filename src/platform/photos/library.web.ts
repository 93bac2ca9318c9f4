/*
 * Stands in for a photo library with the files of one choice, held in `files` until `close`.
 * `allow` has to come first, since `page` only cuts pieces from that list and measures them.
 */
import { GALLERY_ACCEPT, type MidiaEscolhida, PAGINA_GALERIA } from '../../media/galleryItems';
import { chooseFiles } from '../files/chooseFiles.web';
import { chosenFile, measured } from '../files/pickFiles.web';
import { addressOf, blobAt, release } from '../files/tempFiles.web';
import type * as native from './library';

/** A browser gives no access to a photo library: the files that somebody chooses stand in its place. */
export const openLibrary: typeof native.openLibrary = (modo) => {
  let files: MidiaEscolhida[] = [];
  // `splice` empties the list as it hands the files over, so a second call releases nothing twice.
  const close = () => {
    for (const { uri } of files.splice(0)) release(uri);
  };
  return {
    isAllowed: async () => files.length > 0,
    async allow() {
      const chosen = await chooseFiles(GALLERY_ACCEPT[modo], { multiple: true });
      // The former choice goes only once the new one is made; an empty choice leaves the library
      // empty.
      close();
      files = chosen.toSorted((a, b) => b.lastModified - a.lastModified).map(chosenFile);
      return files.length > 0;
    },
    async page(after = '0') {
      // The cursor is an index written as text.
      const end = Number(after) + PAGINA_GALERIA;
      const page = await Promise.all(files.slice(Number(after), end).map(measured));
      return {
        itens: page.map((file) => ({ ...file, id: file.uri })),
        endCursor: String(end),
        hasNextPage: end < files.length,
      };
    },
    close,
  };
};

export const assetAddress: typeof native.assetAddress = async (_id, uri) => addressOf(await blobAt(uri));
