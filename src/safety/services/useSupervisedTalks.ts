import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { SupervisedTalks, TalksQuery } from '../../api/partnerNetworks';
import { refusalText } from '../../ui/useAction';
import { antesDeCursor, mesclaLinhas, type SupervisedLine } from '../supervisedTalks';

interface Talks {
  /** Of the last load without a filter. */
  summary?: SupervisedTalks;
  lines: SupervisedLine[];
  hasMore: boolean;
  loading: boolean;
  error: string;
}

/** The pages of one dependent's talks that fit the filter. Only the answer to the last question counts. */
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
      (failure) => () => ({ error: refusalText(failure) }),
    );
    if (mine === asked.current) setTalks((before) => ({ ...before, ...change(before), loading: false }));
  };

  const begin = useEffectEvent(() => ask([]));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another filter begins anew
  useEffect(() => void begin(), [filter]);

  /** The next page; after a failed first one, that one again. */
  const maisAntigas = () => talks.loading || ask(talks.lines);
  return { ...talks, maisAntigas };
}
