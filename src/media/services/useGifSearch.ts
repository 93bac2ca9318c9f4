import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { GifItem } from '../../api/notices';
import type { ProductApi } from '../../api/ProductApi';
import { gifErrorText, mergeGifs } from '../gifs';

const TYPING_MS = 350;

interface Found {
  items: GifItem[];
  /** The words that found them, and the cursor of their next page. */
  more?: { q: string; pos: string };
  loading: boolean;
  error: string;
}

/** While `open`, the GIFs for these words, or the trending ones for none. Only the answer to the last question counts. */
export function useGifSearch(api: ProductApi, words: string, open: boolean) {
  const [found, setFound] = useState<Found>({ items: [], loading: true, error: '' });
  const asked = useRef(0);

  const search = async (q: string, pos = '') => {
    const mine = ++asked.current;
    setFound((before) => ({ ...before, loading: true, error: '' }));
    const answer = await api.gifs(q, pos).then(
      (page) => (items: GifItem[]) => ({
        items: pos ? mergeGifs(items, page) : page.results,
        more: page.next ? { q, pos: page.next } : undefined,
      }),
      (failure) => (items: GifItem[]) => ({ items: pos ? items : [], error: gifErrorText(failure) }),
    );
    if (mine === asked.current) setFound(({ items }) => ({ loading: false, error: '', ...answer(items) }));
  };

  const searchNow = useEffectEvent(search);
  useEffect(() => {
    if (!open) return;
    const timer = setTimeout(() => searchNow(words), words ? TYPING_MS : 0);
    return () => clearTimeout(timer);
  }, [open, words]);

  const { more, ...shown } = found;
  return { ...shown, retry: () => search(words), loadMore: more && (() => search(more.q, more.pos)) };
}
