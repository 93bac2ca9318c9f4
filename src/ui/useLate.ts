import { useEffect, useState } from 'react';

const LATE_MS = 300;

/** Turns true after a delay, for loading indicators: what loads quickly then shows none, and nothing flickers. */
export function useLate(ms = LATE_MS): boolean {
  const [late, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), ms);
    return () => clearTimeout(timer);
  }, [ms]);
  return late;
}
