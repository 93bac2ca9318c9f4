import { useRef, useState } from 'react';
import type { RoundResult } from '../../api/apps';
import type { AppContext } from '../../app/context';
import { useEvery } from '../../ui/useEvery';
import type { GameCard } from '../gameCards';
import { SECOND } from './useCountdown';

/** How often a round that is still open on the server is asked for again. */
const RETRIES = 5;

/** The result of a card's round, requested once when it is `over`; again only while the server's clock is behind. */
export function useRoundResult({ api }: AppContext, roomId: string, { app, round = '' }: GameCard, over: boolean) {
  const [outcome, setOutcome] = useState<{ result?: RoundResult }>();
  const retries = useRef(RETRIES);
  const ask = async (stale: () => boolean) => {
    const result = await api.round(app, roomId, round).catch(() => undefined);
    if (stale()) return;
    if (result?.closed !== false) setOutcome({ result });
    else if (!retries.current--) setOutcome({});
  };
  useEvery(SECOND, ask, over && !!round && !outcome);
  return { result: outcome?.result, failed: !!outcome && !outcome.result };
}
