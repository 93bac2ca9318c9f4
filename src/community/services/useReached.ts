import { useEffect, useState } from 'react';
import { DAY } from '../../base/calendar';
import type { ChatSession } from '../../session/ChatSession';

/** Whether the server's clock has come to that moment; the caller is drawn again when it does. */
export function useReached(session: ChatSession, at = Number.POSITIVE_INFINITY): boolean {
  const [, wake] = useState({});
  const left = at - session.serverNow();
  useEffect(() => {
    if (left <= 0 || !Number.isFinite(left)) return;
    // A timer of many weeks overflows, and fires at once.
    const timer = setTimeout(() => wake({}), Math.min(left, DAY));
    return () => clearTimeout(timer);
  });
  return left <= 0;
}
