import { useRef, useState } from 'react';

interface List<T, Query> {
  items: T[];
  /** The query that found the items. */
  query?: Query;
  hasMore: boolean;
  /** Also true before the first request. */
  loading: boolean;
  /** Why the last page failed to load. It stays while that is tried again. */
  failure?: unknown;
}

/**
 * Cursor pagination: `ask` gets the `next` of the page before, and none for the first.
 *
 * `begin` starts over. What is still under way then is dropped, and the old items stay until the new ones come. `more`
 * loads the next page, or retries the one that failed; it does nothing while another is loading.
 */
export function usePages<T, Page extends { next?: unknown }, Query = void>(
  ask: (after: Page['next'], query: Query) => Promise<Page>,
  merge: (held: T[], page: Page) => T[],
) {
  const [list, setList] = useState<List<T, Query>>({ items: [], hasMore: false, loading: true });
  /** The last request. Once it has settled, `isDue` tells whether there is a page to ask for. */
  const latest = useRef<{ query: Query; next?: Page['next']; isDue: boolean }>(undefined);

  const load = async (query: Query, after?: Page['next']) => {
    const mine = { query, isDue: false };
    latest.current = mine;
    setList((before) => ({ ...before, loading: true }));
    const { page, failure } = await ask(after, query).then(
      (answer) => ({ page: answer, failure: undefined }),
      (reason: unknown) => ({ page: undefined, failure: reason }),
    );
    if (mine !== latest.current) return;
    const next = page ? page.next : after;
    latest.current = { query, next, isDue: !page || !!next };
    setList(({ items }) => {
      const held = after ? items : [];
      return { items: page ? merge(held, page) : held, query, hasMore: !!next, loading: false, failure };
    });
  };

  return {
    ...list,
    begin: (query: Query) => load(query),
    more: async () => {
      const { query, next, isDue } = latest.current ?? {};
      if (isDue) await load(query!, next);
    },
    /** Updates the items locally; a page that is under way is merged into them. */
    change: (next: (items: T[]) => T[]) => setList((before) => ({ ...before, items: next(before.items) })),
  };
}
