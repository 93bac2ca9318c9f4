/*
 * Pages through the device's photos and videos once access is granted. `check` runs for each new
 * library and `start` stores the answer, loading the first page only after a yes. While the answer
 * is no, each return to the foreground checks again; `pedirPermissao` takes the same path through
 * `library.allow()`.
 */
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { onForeground } from '../../platform/foreground';
import { openLibrary } from '../../platform/photos/library';
import { usePages } from '../../ui/usePages';
import type { ItemGaleria, ModoGaleria } from '../galleryItems';

/** The device's photos and videos. It never asks for the permission by itself. */
export function useGaleria(modo: ModoGaleria) {
  const library = useMemo(() => openLibrary(modo), [modo]);
  const [isAllowed, setAllowed] = useState<boolean>();
  const { items, hasMore, loading, failure, begin, more } = usePages(
    async (after?: string) => {
      const { itens, endCursor, hasNextPage } = await library.page(after);
      return { itens, next: hasNextPage ? endCursor : undefined };
    },
    (held: ItemGaleria[], { itens }) => {
      // Pages can overlap when the library changes between two loads: held a, b and a page of b, c
      // give a, b, c.
      const shown = new Set(held.map(({ id }) => id));
      return [...held, ...itens.filter(({ id }) => !shown.has(id))];
    },
  );
  const start = async (permission: Promise<boolean>) => {
    // A failed permission call counts as a refusal, so the state becomes 'negado' and does not
    // stay undecided.
    const allowed = await permission.catch(() => false);
    setAllowed(allowed);
    if (allowed) await begin();
  };
  const check = useEffectEvent(() => start(library.isAllowed()));
  useEffect(() => {
    check();
    return () => library.close();
  }, [library]);
  // The user may come back from the system's settings.
  useEffect(() => (isAllowed === false ? onForeground((front) => front && check()) : undefined), [isAllowed]);

  // A first page that failed is not 'carregando': the state is then 'ok' and `falhou` tells of the
  // failure.
  const isFirst = loading && !items.length && !failure;
  return {
    estado: isAllowed === false ? 'negado' : isFirst ? 'carregando' : 'ok',
    /** The newest first. */
    itens: items,
    temMais: hasMore,
    carregandoMais: loading && !isFirst,
    /** The last page failed to load. */
    falhou: !!failure && !loading,
    carregaMais: more,
    pedirPermissao: () => start(library.allow()),
  };
}
