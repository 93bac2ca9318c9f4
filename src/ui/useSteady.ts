import { useEffect, useState } from 'react';

const STEADY_MS = 500;

/**
 * Whether what is `shown` has been the same for a moment. Against misclicks by a layout shift: right after one, a tap is
 * still aimed at what stood there before. A component that comes up over other controls passes another value as `before`,
 * so that it isn't steady from the start.
 */
export function useSteady(shown: unknown, before = shown): boolean {
  const [seen, setSeen] = useState(before);
  useEffect(() => {
    const timer = setTimeout(() => setSeen(shown), STEADY_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  return seen === shown;
}
