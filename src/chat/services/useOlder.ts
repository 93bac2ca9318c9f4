import { useCallback, useRef, useState } from 'react';
import type { ChatSession } from '../../session/ChatSession';

/** Pagination: loads older pages of a room until more lines show, since a page may hold only hidden events. */
export function useOlder(session: ChatSession, roomId: string): { busy: boolean; load(): void } {
  const running = useRef(false);
  const [busy, setBusy] = useState(false);
  const load = useCallback(async () => {
    if (running.current || !session.canPaginate(roomId)) return;
    running.current = true;
    setBusy(true);
    const first = session.timeline(roomId)[0];
    try {
      do await session.loadOlder(roomId);
      while (session.canPaginate(roomId) && session.timeline(roomId)[0] === first);
    } catch {
      // No retry here: scrolling to the top again asks again.
    }
    running.current = false;
    setBusy(false);
  }, [session, roomId]);
  return { busy, load };
}
