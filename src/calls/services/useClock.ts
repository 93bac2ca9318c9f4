import { useState } from 'react';
import { useEvery } from '../../ui/useEvery';

/** The time, anew every second while it `runs`. */
export function useClock(runs: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEvery(1000, () => setNow(Date.now()), runs);
  return now;
}
