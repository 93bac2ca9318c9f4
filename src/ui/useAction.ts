import { useState } from 'react';
import { refusalOf } from '../base/failures';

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
  const run = async (change: () => Promise<unknown>, otherwise = 'não deu certo') => {
    if (busy) return false;
    setBusy(true);
    setError('');
    try {
      await change();
      return true;
    } catch (failure) {
      setError(refusalText(failure) || otherwise);
      return false;
    } finally {
      setBusy(false);
    }
  };
  return { busy, error, run, clear: () => setError('') };
}
