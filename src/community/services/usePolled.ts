import { useRef } from 'react';
import { share } from '../../session/store';
import { useAnswer } from '../../ui/useAnswer';
import { useEvery } from '../../ui/useEvery';

/**
 * An answer that is asked for again and again, as long as `about` is not false. What it says as before stays the same
 * records, so that no row is drawn for it.
 */
export function usePolled<T>(ask: () => Promise<T>, ms: number, otherwise?: string, about: unknown = true) {
  const last = useRef<T>(undefined);
  const shared = async () => {
    const next = await ask();
    last.current = share(last.current, next);
    return last.current;
  };
  const { value, error, load } = useAnswer(shared, false, otherwise);
  useEvery(ms, load, about);
  return { value, error, load };
}
