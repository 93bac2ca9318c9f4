import { useEffect, useState } from 'react';
import { DAY } from '../../base/calendar';
import type { ChatSession } from '../../session/ChatSession';

/** Whether the server's clock has reached that moment; the caller renders again when it does. */
export function useReached(session: ChatSession, at = Number.POSITIVE_INFINITY): boolean {
  const [, wake] = useState({});
  const left = at - session.serverNow();
  useEffect(() => {
    if (left <= 0 || !Number.isFinite(left)) return;
    // `setTimeout` overflows beyond 24 days, and then fires at once.
    const timer = setTimeout(() => wake({}), Math.min(left, DAY));
    return () => clearTimeout(timer);
  });
  return left <= 0;
}
