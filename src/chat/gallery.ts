import { dayName } from '../base/calendar';
import type { ChatLine } from '../session/records';
import { mediaNoun } from '../text/chatTexts';
import { splitLinks, stripFormat } from '../text/format';

export type GalleryTab = 'fotos' | 'videos' | 'arquivos' | 'links';

/** Something that was posted: a line's file, or one of its links. */
export interface Shared {
  line: ChatLine;
  url?: string;
  /** What the link is called. */
  text?: string;
}

export type Gallery = Record<GalleryTab, Shared[]>;

/** The attachments and links of a conversation's lines, the newest first. */
export function galleryOf(lines: readonly ChatLine[]): Gallery {
  const newest = [...lines].reverse();
  const all = (fits: (line: ChatLine) => boolean) => newest.filter(fits).map((line) => ({ line }));
  return { fotos: all(isImage), videos: all(isVideo), arquivos: all(isFile), links: newest.flatMap(linksOf) };
}

export const isImage = ({ kind, media, removed }: ChatLine): boolean =>
  !!media && !removed && (kind === 'image' || (kind === 'file' && /^image\//i.test(media.mimetype)));

export const isVideo = ({ kind, media, removed, body }: ChatLine): boolean =>
  !!media && !removed && kind === 'file' && mediaNoun(media.mimetype, media.name || body, kind).noun === 'vídeo';

/** Any file but a picture, a video or a voice message. */
export const isFile = (line: ChatLine): boolean =>
  !!line.media && !line.removed && line.kind === 'file' && !isImage(line) && !isVideo(line);

const WRITTEN = new Set<ChatLine['kind']>(['text', 'emote', 'notice']);

export function linksOf(line: ChatLine): Shared[] {
  if (line.removed || !WRITTEN.has(line.kind)) return [];
  return splitLinks(stripFormat(line.body)).flatMap(({ url, text }) => (url ? { line, url, text } : []));
}

/** The local day of a time: the year, the month from 0 on, and the day. */
export function dayKey(time: number): string {
  const date = new Date(time);
  return [date.getFullYear(), date.getMonth(), date.getDate()].join('-');
}

/**
 * A row of a tab: the name of a day, or what was posted on it. Its React key is stable while new things come above it,
 * so its pictures are not loaded again.
 */
export type GalleryRow = { key: string; day: string } | { key: string; shared: Shared[] };

const IN_A_ROW: Record<GalleryTab, number> = { fotos: 3, videos: 3, arquivos: 1, links: 1 };

export function galleryRows(gallery: Gallery, tab: GalleryTab, now: number): GalleryRow[] {
  const rows: GalleryRow[] = [];
  let day = '';
  let open: Shared[] = [];
  for (const [index, shared] of gallery[tab].entries()) {
    const { id, ts } = shared.line;
    const isNewDay = dayKey(ts) !== day;
    if (isNewDay) {
      day = dayKey(ts);
      rows.push({ key: day, day: dayName(ts, now) });
    }
    if (isNewDay || open.length === IN_A_ROW[tab]) {
      open = [];
      rows.push({ key: tab === 'links' ? `${id}:${index}` : id, shared: open });
    }
    open.push(shared);
  }
  return rows;
}
