import { useState } from 'react';
import type { RoundResult } from '../../api/apps';
import type { AppContext } from '../../app/context';
import { useEvery } from '../../ui/useEvery';
import type { GameCard } from '../gameCards';
import { SECOND } from './useCountdown';

const RETRY_MS = 10 * SECOND;

/**
 * The result of a card's round, once it is `over`. The server may close the round a moment later, so it is polled; after
 * a failure at once again, then less often.
 */
export function useRoundResult({ api }: AppContext, roomId: string, { app, round = '' }: GameCard, over: boolean) {
  const [result, setResult] = useState<RoundResult>();
  const [failed, setFailed] = useState(false);
  const ask = async (stale: () => boolean) => {
    const answer = await api.round(app, roomId, round).catch(() => undefined);
    if (stale()) return;
    setFailed(!answer);
    if (answer?.answer) setResult(answer);
  };
  useEvery(failed ? RETRY_MS : SECOND, ask, over && !!round && !result);
  return { result, failed };
}
