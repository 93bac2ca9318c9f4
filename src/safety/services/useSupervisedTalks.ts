/*
 * Loads supervised talks page by page, starting over when the filter changes, and keeps the
 * unfiltered counts beside the lines.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { SupervisedTalks, TalksQuery } from '../../api/partnerNetworks';
import { refusalOf } from '../../base/failures';
import { usePages } from '../../ui/usePages';
import { antesDeCursor, mesclaLinhas, type SupervisedLine } from '../supervisedTalks';

/** One dependent's talks that fit the filter. */
export function useSupervisedTalks(load: (query: TalksQuery) => Promise<SupervisedTalks>, filter: TalksQuery) {
  /** The counts of the last load without a filter. */
  const [summary, setSummary] = useState<SupervisedTalks>();
  const { items, query, hasMore, loading, failure, begin, more } = usePages(
    async (antesDe: number | undefined, asked: TalksQuery) => {
      const reply = await load({ ...asked, antesDe });
      // Just a first page without filters replaces the counts; another reply fills them in while
      // there are none.
      const isWhole = !antesDe && !asked.janela && !asked.soRiscos;
      setSummary((before) => (isWhole ? reply : (before ?? reply)));
      return { linhas: reply.linhas, next: antesDeCursor(reply.linhas) };
    },
    (held: SupervisedLine[], { linhas }) => mesclaLinhas(held, linhas),
  );
  const restart = useEffectEvent(begin);
  // Compared by identity: a caller that builds a new filter on each render would restart the
  // loading each time.
  useEffect(() => void restart(filter), [filter]);

  // True from the render with a new filter until `begin` has taken it over; the old lines and
  // error are hidden meanwhile.
  const isOther = query !== filter;
  const waits = loading || isOther;
  return {
    summary,
    lines: isOther ? [] : items,
    hasMore,
    loading: waits,
    error: failure && !waits ? refusalOf(failure, 'não deu para carregar') : '',
    maisAntigas: more,
  };
}
