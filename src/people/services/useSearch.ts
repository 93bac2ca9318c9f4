import { useEffect, useEffectEvent, useState } from 'react';
import { useVisitState } from '../../ui/useKept';
import { searchErrorText } from '../search';

interface Answer<T> {
  query?: string;
  value?: T;
  error?: string;
}

/**
 * A debounced search: `ask` runs once the typing has rested for `ms`, and never without a query. Stale answers, those
 * to earlier queries, are dropped. The last one still shows when the user comes back from a result. Use it once in a
 * visit.
 */
export function useSearch<T>(
  query: string | null,
  ms: number,
  ask: (query: string, isCurrent: () => boolean) => Promise<T>,
  explain: (failure: unknown) => string = searchErrorText,
) {
  const [answer, setAnswer] = useVisitState<Answer<T>>('found', {});
  const [tries, setTries] = useState(0);
  const search = useEffectEvent(async (wanted: string, isCurrent: () => boolean) => {
    const next = await ask(wanted, isCurrent).then(
      (value): Answer<T> => ({ value }),
      (failure): Answer<T> => ({ error: explain(failure) }),
    );
    if (!isCurrent()) return;
    // Coming back searches again; when that fails, the earlier result stays.
    setAnswer((before) =>
      next.error && before.value && before.query === wanted ? before : { ...next, query: wanted },
    );
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another try asks the same again
  useEffect(() => {
    if (query === null) return;
    let isCurrent = true;
    const timer = setTimeout(() => search(query, () => isCurrent), query ? ms : 0);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [query, ms, tries]);

  const { value, error = '' }: Answer<T> = answer.query === query ? answer : {};
  return {
    /** Undefined while the answer is loading, and after an error. */
    value,
    error,
    /** The last answer, whichever query it was for. */
    last: answer.value,
    load() {
      setAnswer({});
      setTries(tries + 1);
    },
    change: (next: (value: T) => T) =>
      setAnswer((before) => ({ ...before, value: before.value && next(before.value) })),
  };
}
