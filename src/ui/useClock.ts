import { useEffect, useState } from 'react';
import { onForeground } from '../platform/foreground';
import { useEvery } from './useEvery';

/** The time, anew every `ms` while it `runs`, and whenever the app comes back to the front. */
export function useClock(ms: number, runs = true): number {
  const [now, setNow] = useState(Date.now);
  useEvery(ms, () => setNow(Date.now()), runs);
  useEffect(() => (runs ? onForeground((front) => front && setNow(Date.now())) : undefined), [runs]);
  return now;
}
