import { useEffect, useState } from 'react';
import { onForeground } from '../platform/foreground';
import { useEvery } from './useEvery';

/** The current time, updated every `ms` while it `runs`, and whenever the app returns to the foreground. */
export function useClock(ms: number, runs = true): number {
  const [now, setNow] = useState(Date.now);
  useEvery(ms, () => setNow(Date.now()), runs);
  useEffect(() => (runs ? onForeground((front) => front && setNow(Date.now())) : undefined), [runs]);
  return now;
}
