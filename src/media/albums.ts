import type { ChatLine } from '../session/records';
import { continuesGroup } from '../text/conversation';
import { captionOf } from './fileNames';

export const ALBUM_MAX_SHOWN = 4;

/** Photos that one person sent in a row. */
export interface PhotoAlbums {
  /** The lines of each album in timeline order, by the id of the first. */
  lead: Map<string, ChatLine[]>;
  /** The ids of the other lines, which show within their album. */
  hidden: Set<string>;
}

/** A photo that failed to send stands alone to say so, and one with a caption to show it. */
const isPhoto = (line: ChatLine): boolean =>
  line.kind === 'image' && !!line.media && !line.removed && !line.replyTo && !line.failed && !captionOf(line);

export const photoAlbums = (lines: readonly ChatLine[]): PhotoAlbums => {
  const runs: ChatLine[][] = [];
  let previous: ChatLine | undefined;
  for (const line of lines) {
    if (isPhoto(line)) {
      if (previous && isPhoto(previous) && continuesGroup(previous, line)) runs.at(-1)!.push(line);
      else runs.push([line]);
    }
    previous = line;
  }
  const albums = runs.filter((run) => run.length > 1);
  return {
    lead: new Map(albums.map((album) => [album[0]!.id, album])),
    hidden: new Set(albums.flatMap((album) => album.slice(1).map((line) => line.id))),
  };
};

export const albumShown = (count: number): { shown: number; extra: number } => {
  const shown = Math.min(count, ALBUM_MAX_SHOWN);
  return { shown, extra: count - shown };
};
