import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { refusalText } from './useAction';

interface Answer<T> {
  /** Undefined until the first one has come. */
  value?: T;
  /** Why the last one did not come. */
  error: string;
}

/**
 * What a sheet shows of a server: asked for each time `open` turns true, or into another text, and kept until a newer
 * answer comes. Only the answer to the last question counts.
 */
export function useAnswer<T>(
  ask: () => Promise<T>,
  open: boolean | string = true,
  otherwise = 'não deu para carregar',
) {
  const [answer, setAnswer] = useState<Answer<T>>({ error: '' });
  const asked = useRef(0);
  const load = async () => {
    asked.current += 1;
    const mine = asked.current;
    const next = await ask().then(
      (value): Answer<T> => ({ value, error: '' }),
      (failure): Answer<T> => ({ error: refusalText(failure) || otherwise }),
    );
    if (mine !== asked.current) return;
    setAnswer((before) => {
      const after = { ...before, ...next };
      return after.value === before.value && after.error === before.error ? before : after;
    });
  };
  const opened = useEffectEvent(load);
  useEffect(() => {
    if (open) opened();
  }, [open]);
  /** Shows what a change made of the value; an answer that is still on its way no longer counts. */
  const change = (next: (value: T | undefined) => T) => {
    asked.current += 1;
    setAnswer(({ value }) => ({ value: next(value), error: '' }));
  };
  return { ...answer, load, change };
}
