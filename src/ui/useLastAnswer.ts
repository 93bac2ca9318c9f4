import { useEffect } from 'react';
import { useAnswer } from './useAnswer';
import { useKept } from './useKept';

/**
 * Stale-while-revalidate: the last answer is cached with `owner`, and shows at once while it is loaded again. Another
 * `round` reloads it.
 */
export function useLastAnswer<T>(owner: object, key: string, ask: () => Promise<T>, round: unknown = '') {
  const [value, keep] = useKept<T | undefined>(owner, key, undefined);
  const { value: fresh, error, load } = useAnswer(async () => ({ key, answer: await ask() }), `${key} ${round}`);
  useEffect(() => {
    if (fresh?.key === key) keep(fresh.answer);
  }, [fresh, key, keep]);
  return { value: fresh?.key === key ? fresh.answer : value, error, load };
}
