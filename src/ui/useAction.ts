import { createContext, useCallback, useContext, useRef, useState } from 'react';
import { refusalOf } from '../base/failures';
import { useIsShown } from './useIsShown';

/** Shows an error message whose screen is gone; `LateFailures` provides it. */
export const TellLate = createContext((_text: string): void => {});

/**
 * Turns a failure into the error message for its screen. When that is unmounted or not `open`, the message goes to the
 * bar above the app instead, and the result is empty.
 */
export function useRefusal(open = true): (failure: unknown, otherwise?: string) => string {
  const isShown = useIsShown(open);
  const tellLate = useContext(TellLate);
  return useCallback(
    (failure, otherwise = 'não deu certo') => {
      const refusal = refusalOf(failure, otherwise);
      if (isShown()) return refusal;
      tellLate(`O que você pediu há pouco não foi feito: ${refusal}`);
      return '';
    },
    [isShown, tellLate],
  );
}

/**
 * Runs one change at a time, with its busy state and error message; a second tap meanwhile is ignored. `otherwise` is
 * the message for a failure that has none of its own. A sheet that stays mounted while it is closed passes `open`.
 */
export function useAction(open = true): {
  busy: boolean;
  error: string;
  run: (change: () => Promise<unknown>, otherwise?: string) => Promise<boolean>;
  /** Clears the error message. */
  clear: () => void;
} {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const refusal = useRefusal(open);
  // A ref, not state: two taps can come before the next render.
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
  const clear = useCallback(() => setError(''), []);
  return { busy, error, run, clear };
}
