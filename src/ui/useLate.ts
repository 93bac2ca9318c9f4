import { useEffect, useState } from 'react';

const LATE_MS = 300;

/**
 * Turns true after a delay, for loading indicators: what loads quickly then shows none, and nothing flickers. The delay
 * begins with `isWaiting`.
 */
export function useLate(ms = LATE_MS, isWaiting = true): boolean {
  const [late, setLate] = useState(false);
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => setLate(true), ms);
    return () => clearTimeout(timer);
  }, [ms, isWaiting]);
  return late;
}
