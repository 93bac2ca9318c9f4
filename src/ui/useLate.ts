import { useEffect, useState } from 'react';

const LATE_MS = 300;

/** Turns true once a wait is long enough to be shown: what comes soon brings no flicker. */
export function useLate(): boolean {
  const [late, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), LATE_MS);
    return () => clearTimeout(timer);
  }, []);
  return late;
}
