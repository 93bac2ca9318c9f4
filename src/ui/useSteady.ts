import { useEffect, useState } from 'react';

const STEADY_MS = 500;

/**
 * Whether a list has kept its `order` for a moment. Against misclicks by a layout shift: right after one, a tap is still
 * aimed at the row that stood there before.
 */
export function useSteady(order: string): boolean {
  const [seen, setSeen] = useState(order);
  useEffect(() => {
    const timer = setTimeout(() => setSeen(order), STEADY_MS);
    return () => clearTimeout(timer);
  }, [order]);
  return seen === order;
}
