/*
 * Downloads a chosen GIF as a named blob, optionally through a mirror.
 */
import { PRODUCT_API } from '../../api/endpoints';
import type { GifItem } from '../../api/gifs';
import { type NamedBlob, named } from '../fileNames';
import { isGifUrl } from '../gifs';

/** A mirror of the GIF hosts, for development offline; "/" is the product API. */
const MIRROR = process.env.EXPO_PUBLIC_GIF_MIRROR;

/**
 * With a mirror, only the path of the original address is kept; its query is dropped.
 */
export const gifAddress = (url: string): string =>
  MIRROR ? new URL(MIRROR, PRODUCT_API).origin + new URL(url).pathname : url;

export async function fetchGifFile({ id, url }: GifItem, fetcher: typeof fetch = fetch): Promise<NamedBlob> {
  // Checks the original address, before any mirror replaces its host.
  if (!isGifUrl(url)) throw new Error('GIF inválido');
  const reply = await fetcher(gifAddress(url));
  if (!reply.ok) throw new Error('não deu para baixar o GIF');
  // An id of "a/b.1" gives "ab1.gif", an empty one "gif.gif".
  return named(await reply.blob(), 'image/gif', `${(id || 'gif').replace(/[^\w-]/g, '')}.gif`);
}
