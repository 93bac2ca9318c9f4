import { useEffect, useState } from 'react';
import type { ChatSession } from '../../session/ChatSession';

export const SECOND = 1000;

/**
 * The server's time, for a countdown: the caller renders again whenever another whole `unit` before `ends` has passed,
 * and at `ends`.
 */
export function useCountdown(session: ChatSession, ends = 0, unit = SECOND): number {
  const [, wake] = useState({});
  const now = session.serverNow();
  useEffect(() => {
    if (now >= ends) return;
    // One more millisecond: a text that rounds down changes just after the full unit.
    const timer = setTimeout(() => wake({}), ((ends - now) % unit) + 1);
    return () => clearTimeout(timer);
  });
  return now;
}
