import { useEffect, useMemo } from 'react';
import { cell } from '../../base/cell';
import { onForeground } from '../../platform/foreground';
import { type Library, openLibrary } from '../../platform/photos/library';
import { useCell } from '../../ui/useCell';
import type { ItemGaleria, ModoGaleria } from '../galleryItems';

interface Galeria {
  estado: 'carregando' | 'ok' | 'negado';
  /** The newest first. */
  itens: ItemGaleria[];
  temMais: boolean;
  carregandoMais: boolean;
  /** The last page failed to load. */
  falhou: boolean;
}

const EMPTY: Galeria = { estado: 'carregando', itens: [], temMais: false, carregandoMais: false, falhou: false };

/** Pagination of a library. `begin` starts over; pages that were requested before it are stale, and dropped. */
export function pagesOf(library: Library) {
  const state = cell(EMPTY);
  let generation = 0;
  let cursor: string | undefined;

  const load = async () => {
    const mine = generation;
    const page = await library.page(cursor).catch(() => null);
    if (mine !== generation) return;
    if (!page) return state.set({ ...state.get(), estado: 'ok', temMais: true, carregandoMais: false, falhou: true });
    cursor = page.endCursor;
    const { itens } = state.get();
    const shown = new Set(itens.map(({ id }) => id));
    const added = page.itens.filter(({ id }) => !shown.has(id));
    state.set({ ...EMPTY, estado: 'ok', itens: [...itens, ...added], temMais: page.hasNextPage });
  };

  return {
    state,
    async begin(permission: Promise<boolean>): Promise<void> {
      const allowed = await permission.catch(() => false);
      generation += 1;
      cursor = undefined;
      state.set({ ...EMPTY, estado: allowed ? 'carregando' : 'negado' });
      if (allowed) await load();
    },
    async carregaMais(): Promise<void> {
      if (!state.get().temMais || state.get().carregandoMais) return;
      state.set({ ...state.get(), carregandoMais: true, falhou: false });
      await load();
    },
  };
}

/** The device's photos and videos. It never asks for the permission by itself. */
export function useGaleria(modo: ModoGaleria) {
  const library = useMemo(() => openLibrary(modo), [modo]);
  const { state, begin, carregaMais } = useMemo(() => pagesOf(library), [library]);
  useEffect(() => {
    begin(library.isAllowed());
    // The user may come back from the system's settings.
    const stop = onForeground((front) => front && state.get().estado === 'negado' && begin(library.isAllowed()));
    return () => {
      stop();
      library.close();
    };
  }, [library, begin, state]);
  return { ...useCell(state), carregaMais, pedirPermissao: () => begin(library.allow()) };
}
