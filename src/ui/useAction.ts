import { createContext, useContext, useRef, useState } from 'react';
import { refusalOf } from '../base/failures';
import { useIsShown } from './useIsShown';

/** Takes a failure that has no screen left to show it. */
export const TellLate = createContext((_text: string): void => {});

/** What to tell of a change that failed. */
export const refusalText = (error: unknown): string => refusalOf(error, '');

/**
 * One change at a time: whether it runs, and the refusal to show when it failed; `otherwise` is for a failure that
 * brings no words of its own.
 */
export function useAction(): {
  busy: boolean;
  error: string;
  run: (change: () => Promise<unknown>, otherwise?: string) => Promise<boolean>;
  /** Takes the refusal away. */
  clear: () => void;
} {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const isShown = useIsShown();
  const tellLate = useContext(TellLate);
  // Two taps can come before one drawing.
  const running = useRef(false);
  const run = async (change: () => Promise<unknown>, otherwise = 'não deu certo') => {
    if (running.current) return false;
    running.current = true;
    setBusy(true);
    setError('');
    try {
      await change();
      return true;
    } catch (failure) {
      const refusal = refusalText(failure) || otherwise;
      if (isShown()) setError(refusal);
      else tellLate(`O que você pediu há pouco não foi feito: ${refusal}`);
      return false;
    } finally {
      running.current = false;
      setBusy(false);
    }
  };
  return { busy, error, run, clear: () => setError('') };
}
