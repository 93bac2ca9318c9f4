import { useEffect, useState } from 'react';
import type { RoundResult } from '../../api/apps';
import type { AppContext } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import { useEvery } from '../../ui/useEvery';
import type { GameCard } from '../gameCards';

const SECOND = 1000;

/** The server's time, for a countdown: the caller renders again at each full second before `ends`, and at `ends`. */
export function useCountdown(session: ChatSession, ends = 0): number {
  const [, wake] = useState({});
  const now = session.serverNow();
  useEffect(() => {
    if (now >= ends) return;
    const timer = setTimeout(() => wake({}), (ends - now) % SECOND || SECOND);
    return () => clearTimeout(timer);
  });
  return now;
}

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
