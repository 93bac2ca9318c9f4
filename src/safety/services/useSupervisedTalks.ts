import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { SupervisedTalks, TalksQuery } from '../../api/partnerNetworks';
import { refusalOf } from '../../base/failures';
import { antesDeCursor, mesclaLinhas, type SupervisedLine } from '../supervisedTalks';

interface Talks {
  /** The counts of the last load without a filter. */
  summary?: SupervisedTalks;
  lines: SupervisedLine[];
  hasMore: boolean;
  loading: boolean;
  error: string;
}

/**
 * One dependent's talks that fit the filter, with cursor pagination. A stale response, to any but the latest request,
 * is dropped.
 */
export function useSupervisedTalks(load: (query: TalksQuery) => Promise<SupervisedTalks>, filter: TalksQuery) {
  const [talks, setTalks] = useState<Talks>({ lines: [], hasMore: true, loading: true, error: '' });
  const asked = useRef(0);

  const ask = async (held: SupervisedLine[]) => {
    asked.current += 1;
    const mine = asked.current;
    const isWhole = !held.length && !filter.janela && !filter.soRiscos;
    setTalks((before) => ({ ...before, lines: held, loading: true, error: '' }));
    const change = await load({ ...filter, antesDe: antesDeCursor(held) }).then(
      (reply) => (before: Talks) => ({
        summary: isWhole ? reply : (before.summary ?? reply),
        lines: mesclaLinhas(held, reply.linhas),
        hasMore: reply.linhas.length > 0,
      }),
      (failure) => () => ({ error: refusalOf(failure, 'não deu para carregar') }),
    );
    if (mine === asked.current) setTalks((before) => ({ ...before, ...change(before), loading: false }));
  };

  const begin = useEffectEvent(() => ask([]));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another filter starts again from the first page
  useEffect(() => void begin(), [filter]);

  /** Loads the next page, or retries the first one when that failed. */
  const maisAntigas = () => talks.loading || ask(talks.lines);
  return { ...talks, maisAntigas };
}
