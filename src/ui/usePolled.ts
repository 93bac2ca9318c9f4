import { useRef } from 'react';
import { share } from '../base/share';
import { useAnswer } from './useAnswer';
import { useEvery } from './useEvery';

/**
 * Polls an answer as long as `about` is not false. Parts of it that did not change keep their identity (structural
 * sharing), so that memoized rows don't render again.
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
