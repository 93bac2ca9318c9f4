import { useEffect, useEffectEvent } from 'react';
import { poll } from '../base/poll';

/** Polls (`poll`) while the component is there. Another `about` starts it anew, false stops it. */
export function useEvery(ms: number, work: (stale: () => boolean) => unknown, about: unknown = true): void {
  const latest = useEffectEvent(work);
  useEffect(() => (about === false ? undefined : poll(ms, (stale) => latest(stale))), [ms, about]);
}
