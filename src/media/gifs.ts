import type { GifItem, GifPage } from '../api/gifs';
import { refusalOf } from '../base/failures';
import { record, text } from '../base/json';
import { parseUrl } from '../base/strings';

/** Appends the next page, without duplicates. */
export function mergeGifs(items: GifItem[], { results }: GifPage): GifItem[] {
  const shown = new Set(items.map(({ id }) => id));
  return [...items, ...results.filter(({ id }) => !shown.has(id))];
}

export function gifErrorText(error: unknown): string {
  const { status, message } = record(error);
  if (status === 503 || /503|indispon/i.test(text(message))) return 'GIFs indisponíveis no momento.';
  return refusalOf(error, 'Não deu para buscar GIFs.');
}

/** A GIF's size in pixels, where the provider tells it. */
export const gifSize = ({ w = 0, h = 0 }: GifItem) => (w > 0 && h > 0 ? { w, h } : undefined);

/** Two columns of about the same height. */
export function gifColumns(items: GifItem[]): [GifItem[], GifItem[]] {
  const [left, right] = [
    { items: [] as GifItem[], height: 0 },
    { items: [] as GifItem[], height: 0 },
  ];
  for (const item of items) {
    const column = left.height <= right.height ? left : right;
    const { w, h } = gifSize(item) ?? { w: 1, h: 1 };
    column.items.push(item);
    column.height += h / w;
  }
  return [left.items, right.items];
}

/** The allowlist of hosts that GIFs may come from; "*." stands for every subdomain. */
const GIF_HOSTS: string[] = (process.env.EXPO_PUBLIC_GIF_HOSTS || 'giphy.com *.giphy.com *.tenor.com').split(/[\s,]+/);

export function isGifUrl(address: string): boolean {
  const url = parseUrl(address);
  return (
    url?.protocol === 'https:' &&
    GIF_HOSTS.some((host) => (host.startsWith('*.') ? url.hostname.endsWith(host.slice(1)) : url.hostname === host))
  );
}
