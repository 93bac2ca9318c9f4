import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { GifItem } from '../../api/gifs';
import type { ProductApi } from '../../api/ProductApi';
import { gifErrorText, mergeGifs } from '../gifs';

const TYPING_MS = 350;

interface Found {
  items: GifItem[];
  /** The query that found the items. */
  foundBy: string;
  /** The cursor of the next page. */
  next?: string;
  loading: boolean;
  error: string;
}

/** Searches GIFs while `open`, debounced; without words it gives the trending ones. Stale answers are dropped. */
export function useGifSearch(api: ProductApi, words: string, open: boolean) {
  const [found, setFound] = useState<Found>({ items: [], foundBy: '', loading: true, error: '' });
  const asked = useRef({ q: '', pos: '' });

  const search = async (q: string, pos = '') => {
    const mine = { q, pos };
    asked.current = mine;
    setFound((before) => ({ ...before, loading: true, error: '' }));
    const answer = await api.gifs(q, pos).then(
      (page) => (items: GifItem[]) => ({
        items: pos ? mergeGifs(items, page) : page.results,
        next: page.next,
      }),
      (failure) => (items: GifItem[]) => ({ items: pos ? items : [], error: gifErrorText(failure) }),
    );
    if (mine === asked.current) setFound(({ items }) => ({ foundBy: q, loading: false, error: '', ...answer(items) }));
  };

  const searchNow = useEffectEvent(search);
  useEffect(() => {
    if (!open) return;
    const timer = setTimeout(() => searchNow(words), words ? TYPING_MS : 0);
    return () => clearTimeout(timer);
  }, [open, words]);

  const { next, ...shown } = found;
  return {
    ...shown,
    retry: () => search(asked.current.q, asked.current.pos),
    loadMore: next ? () => search(found.foundBy, next) : undefined,
  };
}
