import { createContext, useCallback, useContext, useRef, useState } from 'react';
import { refusalOf } from '../base/failures';
import { useIsShown } from './useIsShown';

/** Takes a failure that has no screen left to show it. */
export const TellLate = createContext((_text: string): void => {});

/** What to tell of a change that failed. */
export const refusalText = (error: unknown): string => refusalOf(error, '');

/** Gives the words of a failure to its screen; when that is gone, or not `open`, to the bar above the app instead. */
export function useRefusal(open = true): (failure: unknown, otherwise?: string) => string {
  const isShown = useIsShown(open);
  const tellLate = useContext(TellLate);
  return useCallback(
    (failure, otherwise = 'não deu certo') => {
      const refusal = refusalText(failure) || otherwise;
      if (isShown()) return refusal;
      tellLate(`O que você pediu há pouco não foi feito: ${refusal}`);
      return '';
    },
    [isShown, tellLate],
  );
}

/**
 * One change at a time: whether it runs, and the refusal to show when it failed; `otherwise` is for a failure that
 * brings no words of its own. A sheet that is also drawn while closed says whether it is `open`.
 */
export function useAction(open = true): {
  busy: boolean;
  error: string;
  run: (change: () => Promise<unknown>, otherwise?: string) => Promise<boolean>;
  /** Takes the refusal away. */
  clear: () => void;
} {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const refusal = useRefusal(open);
  // Two taps can come before one drawing.
  const running = useRef(false);
  const run = async (change: () => Promise<unknown>, otherwise?: string) => {
    if (running.current) return false;
    running.current = true;
    setBusy(true);
    setError('');
    try {
      await change();
      return true;
    } catch (failure) {
      setError(refusal(failure, otherwise));
      return false;
    } finally {
      running.current = false;
      setBusy(false);
    }
  };
  return { busy, error, run, clear: () => setError('') };
}
