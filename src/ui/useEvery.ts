import { useEffect, useEffectEvent } from 'react';

/**
 * Polls: does `work` at once, and again `ms` after it has ended, even if it failed, so that requests never pile up at a
 * slow server. Another `about` starts it anew, false stops it. `stale` tells work under way that its answer is no
 * longer wanted.
 */
export function useEvery(ms: number, work: (stale: () => boolean) => unknown, about: unknown = true): void {
  const latest = useEffectEvent(async (stale: () => boolean) => work(stale));
  useEffect(() => {
    if (about === false) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let gone = false;
    const round = async () => {
      await latest(() => gone).catch(() => {});
      if (!gone) timer = setTimeout(round, ms);
    };
    round();
    return () => {
      gone = true;
      clearTimeout(timer);
    };
  }, [ms, about]);
}
