import { useEffect, useState } from 'react';

const LATE_MS = 300;

/** Turns true once a wait is long enough to be shown: what comes soon brings no flicker. */
export function useLate(ms = LATE_MS): boolean {
  const [late, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), ms);
    return () => clearTimeout(timer);
  }, [ms]);
  return late;
}
