/*
 * Holds the chosen files in one list, which `allow` fills, `page` cuts into pages and `close`
 * empties, so `page` is empty until `allow` has run.
 */
import { chooseFiles } from './chooseFiles.web';
import type * as native from './library';
import { measured, rawFile } from './pickFiles.web';
import type { RawFile } from './rawFile';
import { addressOf, blobAt, release } from './tempFiles.web';

/** A browser gives no access to a photo library: the files that somebody chooses stand in its place. */
export const openLibrary: typeof native.openLibrary = (accept) => {
  let files: RawFile[] = [];
  const close = () => {
    for (const { uri } of files.splice(0)) release(uri);
  };
  return {
    isAllowed: async () => files.length > 0,
    async allow() {
      const chosen = await chooseFiles(accept, { multiple: true });
      // Only now, so a choice that fails leaves the former files usable.
      close();
      files = chosen.toSorted((a, b) => b.lastModified - a.lastModified).map(rawFile);
      return files.length > 0;
    },
    async page(length, after = '0') {
      // The cursor is an offset: 50 files in pages of 20 end at 20, 40 and 60, and 60 has no next.
      const end = Number(after) + length;
      const page = await Promise.all(files.slice(Number(after), end).map(measured));
      return {
        files: page.map((file) => ({ ...file, id: file.uri })),
        endCursor: String(end),
        hasNextPage: end < files.length,
      };
    },
    close,
  };
};

/**
 * A second object URL for the same blob, which outlives the release of `uri` in `close`.
 */
export const assetAddress: typeof native.assetAddress = async (_id, uri) => addressOf(await blobAt(uri));
