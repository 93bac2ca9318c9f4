/*
 * Runs a paged GIF search whenever the panel opens or the words change, after a pause in typing.
 */
import { useEffect, useEffectEvent } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import { usePages } from '../../ui/usePages';
import { gifErrorText, mergeGifs } from '../gifs';

const TYPING_MS = 350;

/** Searches GIFs while `open`, debounced; without words it gives the trending ones. */
export function useGifSearch(api: ProductApi, words: string, open: boolean) {
  const { items, query, hasMore, loading, failure, begin, more } = usePages(
    (pos: string | undefined, q: string) => api.gifs(q, pos),
    mergeGifs,
  );
  const searchNow = useEffectEvent(begin);
  useEffect(() => {
    if (!open) return;
    // Each change of the words clears the timer before, so only the last text within 350 ms is
    // searched. Empty words have no typing to wait for.
    const timer = setTimeout(() => searchNow(words), words ? TYPING_MS : 0);
    return () => clearTimeout(timer);
  }, [open, words]);

  const error = failure && !loading ? gifErrorText(failure) : '';
  // `loadMore` is withheld after an error, so that scrolling does not repeat a failing request;
  // `retry` remains for that.
  return { items, foundBy: query, loading, error, retry: more, loadMore: hasMore && !error ? more : undefined };
}
