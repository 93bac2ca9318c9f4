import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { refusalOf } from '../base/failures';

interface Answer<T> {
  /** The last answer; undefined until there is one. */
  value?: T;
  /** Why the last request failed; empty when it did not. */
  error: string;
}

/**
 * Fetches what a screen or sheet shows, each time `open` turns true or into another text. The old answer stays until a
 * new one comes. Only the latest request counts, so responses can arrive in any order.
 */
export function useAnswer<T>(
  ask: () => Promise<T>,
  open: boolean | string = true,
  otherwise = 'não deu para carregar',
) {
  const [answer, setAnswer] = useState<Answer<T>>({ error: '' });
  const asked = useRef(0);
  /** Loads it again, and tells whether that succeeded. */
  const load = async (): Promise<boolean> => {
    asked.current += 1;
    const mine = asked.current;
    const next = await ask().then(
      (value): Answer<T> => ({ value, error: '' }),
      (failure): Answer<T> => ({ error: refusalOf(failure, otherwise) }),
    );
    const isDone = !next.error;
    if (mine !== asked.current) return isDone;
    setAnswer((before) => {
      const after = { ...before, ...next };
      return after.value === before.value && after.error === before.error ? before : after;
    });
    return isDone;
  };
  const opened = useEffectEvent(load);
  useEffect(() => {
    if (open) opened();
  }, [open]);
  /** Updates the value locally after a change. A response that is still under way is stale then, and is dropped. */
  const change = (next: (value: T | undefined) => T) => {
    asked.current += 1;
    setAnswer(({ value }) => ({ value: next(value), error: '' }));
  };
  return { ...answer, load, change };
}
