import { useEffect, useEffectEvent } from 'react';
import { backoff } from '../base/promises';

/**
 * Polls: does `work` at once, and again `ms` after it has ended, so that requests never pile up at a slow server. A
 * failure is retried sooner, with exponential backoff. Another `about` starts it anew, false stops it. `stale` tells
 * work under way that its answer is no longer wanted.
 */
export function useEvery(ms: number, work: (stale: () => boolean) => unknown, about: unknown = true): void {
  const latest = useEffectEvent(async (stale: () => boolean) => work(stale));
  useEffect(() => {
    if (about === false) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let gone = false;
    let failures = 0;
    const round = async () => {
      failures = await latest(() => gone).then(
        () => 0,
        () => failures + 1,
      );
      if (!gone) timer = setTimeout(round, failures ? Math.min(ms, backoff(failures)) : ms);
    };
    round();
    return () => {
      gone = true;
      clearTimeout(timer);
    };
  }, [ms, about]);
}
