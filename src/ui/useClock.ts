import { useCallback, useEffect, useState } from 'react';
import { dayAt, MINUTE } from '../base/calendar';
import { onForeground } from '../platform/foreground';
import { useEvery } from './useEvery';

const exactly = (now: number) => now;
const startOfDay = (now: number) => dayAt(now, 0);

/**
 * The current time, updated every `ms` while it `runs`, and whenever the app returns to the foreground. The component
 * renders again only when `read` makes another value of it.
 */
export function useClock(ms: number, runs = true, read = exactly): number {
  const [time, setTime] = useState(() => read(Date.now()));
  const tick = useCallback(() => setTime(read(Date.now())), [read]);
  useEvery(ms, tick, runs);
  useEffect(() => (runs ? onForeground((front) => front && tick()) : undefined), [runs, tick]);
  return time;
}

/** The beginning of the local day. */
export const useToday = (): number => useClock(MINUTE, true, startOfDay);
