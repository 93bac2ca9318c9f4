import { useState } from 'react';
import { refusalOf } from '../../base/failures';

export interface Sending {
  /** What is on its way. */
  note: string;
  /** Why the last thing failed. */
  error: string;
  setError(text: string): void;
  /** Shows `note` until `work` has ended; false when it failed, which shows too. */
  run(work: () => Promise<unknown>, otherwise: string, note?: string): Promise<boolean>;
}

/** What a composer tells of the things that it sends, several at a time. */
export function useSending(): Sending {
  const [running, setRunning] = useState<readonly { note: string }[]>([]);
  const [error, setError] = useState('');

  const run: Sending['run'] = async (work, otherwise, note = '') => {
    const own = { note };
    setError('');
    setRunning((all) => [...all, own]);
    try {
      await work();
      return true;
    } catch (failure) {
      setError(refusalOf(failure, otherwise));
      return false;
    } finally {
      setRunning((all) => all.filter((one) => one !== own));
    }
  };

  return { note: running.filter(({ note }) => note).at(-1)?.note ?? '', error, setError, run };
}
