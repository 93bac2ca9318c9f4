/*
 * Pages through the bookmarked posts and removes one optimistically. Every page read also passes
 * its posts to `learnMarks`, and a removal is sent through the same marks. A removal that fails
 * puts the item back and shows an error until the next removal or page request ends it.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import type { SavedPage } from '../../api/posts';
import { usePages } from '../../ui/usePages';
import { isGone, SAVE_ERROR } from '../postActions';
import { mergeSaved, removeSaved, type SavedItem } from '../saved';
import { learnMarks, marksOf } from './postMarks';

const PAGE = 30;
const LOAD_ERROR = 'Não deu para carregar os salvos.';

/** The saved posts. */
export function useSavedList(api: ProductApi) {
  const [saveError, setSaveError] = useState('');
  const { items, loading, hasMore, failure, begin, more, change } = usePages(
    async (before?: SavedPage['next']) => {
      // Taken before the request, so the marks are dated by the asking and not by the arrival.
      const askedAt = Date.now();
      const page = await api.saved({ before, limit: PAGE }).finally(() => setSaveError(''));
      const posts = page.items.map(({ post }) => post);
      learnMarks(api, posts, askedAt);
      return page;
    },
    (held: SavedItem[], page) => mergeSaved(held, page.items),
  );
  const loadFirst = useEffectEvent(begin);
  useEffect(() => void loadFirst(), []);

  const remove = async (item: SavedItem) => {
    change((held) => removeSaved(held, item.post.id));
    setSaveError('');
    try {
      await marksOf(api, item.post).save(false);
    } catch (failure) {
      // A post that is gone stays off the list, without an error.
      if (isGone(failure)) return;
      change((held) => mergeSaved(held, [item]));
      setSaveError(SAVE_ERROR);
    }
  };
  return {
    items,
    loading,
    erro: saveError || (failure ? LOAD_ERROR : ''),
    hasFailed: !!failure,
    hasMore,
    load: more,
    remove,
  };
}
