import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import type { SavedPage } from '../../api/posts';
import { SAVE_ERROR } from '../postActions';
import { mergeSaved, removeSaved, type SavedItem } from '../saved';
import { learnMarks, marksOf } from './postMarks';

const PAGE = 30;
const LOAD_ERROR = 'Não deu para carregar os salvos.';

/** The saved posts, with cursor pagination. */
export function useSavedList(api: ProductApi) {
  const [items, setItems] = useState<SavedItem[]>([]);
  const [loading, setLoading] = useState(true);
  const [erro, setErro] = useState('');
  const paging = useRef<{ next?: SavedPage['next']; isBusy?: boolean }>({}).current;

  /** Loads the next page, or retries the one that failed. */
  const load = async () => {
    if (paging.isBusy) return;
    paging.isBusy = true;
    setLoading(true);
    try {
      const askedAt = Date.now();
      const page = await api.saved({ before: paging.next, limit: PAGE });
      const posts = page.items.map(({ post }) => post);
      learnMarks(api, posts, askedAt);
      paging.next = page.next;
      setItems((held) => mergeSaved(held, page.items));
      setErro('');
    } catch {
      setErro(LOAD_ERROR);
    }
    paging.isBusy = false;
    setLoading(false);
  };
  const loadFirst = useEffectEvent(load);
  useEffect(() => void loadFirst(), []);

  const remove = async (item: SavedItem) => {
    setItems((held) => removeSaved(held, item.post.id));
    setErro('');
    try {
      await marksOf(api, item.post).save(false);
    } catch {
      setItems((held) => mergeSaved(held, [item]));
      setErro(SAVE_ERROR);
    }
  };
  return {
    items,
    loading,
    erro,
    hasFailed: erro === LOAD_ERROR,
    hasMore: !!paging.next,
    load,
    remove,
  };
}
