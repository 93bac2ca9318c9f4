import { useEffect, useEffectEvent, useState } from 'react';

/** Looks up what is typed, debounced by `pauseMs`. Stale answers are dropped, and an empty text is not looked up. */
export function useLookup<T>(typed: string, ask: (typed: string) => Promise<T>, pauseMs = 0): T | undefined {
  const [found, setFound] = useState<{ typed: string; answer: T }>();
  const lookUp = useEffectEvent(ask);
  useEffect(() => {
    if (!typed) return;
    let isCurrent = true;
    const timer = setTimeout(() => lookUp(typed).then((answer) => isCurrent && setFound({ typed, answer })), pauseMs);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [typed, pauseMs]);
  return found?.typed === typed ? found.answer : undefined;
}
