/*
 * Holds the choice of the compact look in state and mirrors it to the secure store.
 */
import { useCallback, useEffect, useState } from 'react';
import { ignore } from '../base/ignore';
import { secureStore } from '../platform/secureStore';

const KEY = 'bv.look';
const COMPACT = 'compact';

/** The look of the chat, which this device keeps until the account signs out. */
export function useCompactLook(): [isCompact: boolean, setCompact: (on: boolean) => void] {
  const [isCompact, setIsCompact] = useState(false);
  // The first render is never compact: the kept choice arrives only after the asynchronous read,
  // and a failed read leaves the state as it was.
  useEffect(() => ignore(secureStore.get(KEY).then((kept) => kept === COMPACT && setIsCompact(true))), []);
  const setCompact = useCallback((on: boolean) => {
    setIsCompact(on);
    ignore(secureStore.set(KEY, on ? COMPACT : ''));
  }, []);
  return [isCompact, setCompact];
}

export const forgetLook = (): Promise<void> => secureStore.remove(KEY).catch(() => {});
