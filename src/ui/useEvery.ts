import { useEffect, useEffectEvent } from 'react';

/**
 * Does `work` at once, and again `ms` after each time that it ended, well or not: a slow server gets no pile of
 * requests. Another `about` begins anew, and false stops it; `stale` tells work under way that its answer is unwanted.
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
