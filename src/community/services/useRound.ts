import { useState } from 'react';
import type { RoundResult } from '../../api/apps';
import type { AppContext } from '../../app/context';
import { useEvery } from '../../ui/useEvery';
import type { GameCard } from '../gameCards';
import { SECOND } from './useCountdown';

/** The result of a card's round, once it is `over`. The server may close the round a moment later, so it is polled. */
export function useRoundResult({ api }: AppContext, roomId: string, { app, round = '' }: GameCard, over: boolean) {
  const [outcome, setOutcome] = useState<{ result?: RoundResult; failed?: boolean }>();
  const ask = async (stale: () => boolean) => {
    const result = await api.round(app, roomId, round).catch(() => undefined);
    if (stale()) return;
    if (!result) setOutcome({ failed: true });
    else if (result.answer) setOutcome({ result });
  };
  useEvery(SECOND, ask, over && !!round && !outcome);
  return { result: outcome?.result, failed: !!outcome?.failed };
}
