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

/** What a conversation's lines brought along, the newest first. */
export function galleryOf(lines: readonly ChatLine[]): Gallery {
  const gallery: Gallery = { fotos: [], videos: [], arquivos: [], links: [] };
  for (const line of [...lines].reverse()) {
    if (line.removed) continue;
    const tab = tabOf(line);
    if (tab) gallery[tab].push({ line });
    else if (WRITTEN.has(line.kind)) gallery.links.push(...linksOf(line));
  }
  return gallery;
}

const WRITTEN = new Set<ChatLine['kind']>(['text', 'emote', 'notice']);

function tabOf({ kind, media, body }: ChatLine): GalleryTab | undefined {
  if (!media || (kind !== 'image' && kind !== 'file')) return undefined;
  if (kind === 'image' || /^image\//i.test(media.mimetype)) return 'fotos';
  return mediaNoun(media.mimetype, media.name || body, kind).noun === 'vídeo' ? 'videos' : 'arquivos';
}

const linksOf = (line: ChatLine): Shared[] =>
  splitLinks(stripFormat(line.body)).flatMap(({ url, text }) => (url ? { line, url, text } : []));

/** A row of a tab: the name of a day, or what was posted on it. */
export type GalleryRow = { key: string; day: string } | { key: string; shared: Shared[] };

const IN_A_ROW: Record<GalleryTab, number> = { fotos: 3, videos: 3, arquivos: 1, links: 1 };

export function galleryRows(gallery: Gallery, tab: GalleryTab, now: number): GalleryRow[] {
  const rows: GalleryRow[] = [];
  let day = '';
  let open: Shared[] = [];
  for (const [index, shared] of gallery[tab].entries()) {
    const { id, ts } = shared.line;
    const isNewDay = new Date(ts).toDateString() !== day;
    if (isNewDay) {
      day = new Date(ts).toDateString();
      rows.push({ key: day, day: dayName(ts, now) });
    }
    if (isNewDay || open.length === IN_A_ROW[tab]) {
      open = [];
      rows.push({ key: `${id}:${index}`, shared: open });
    }
    open.push(shared);
  }
  return rows;
}

/** "Quarta-feira, 3 de março", with the year when it is another one. */
function dayName(time: number, now: number): string {
  const date = new Date(time);
  const year = date.getFullYear() === new Date(now).getFullYear() ? undefined : 'numeric';
  const name = date.toLocaleDateString('pt-BR', { weekday: 'long', day: 'numeric', month: 'long', year });
  return name.charAt(0).toUpperCase() + name.slice(1);
}
