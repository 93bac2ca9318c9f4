import { useCallback, useRef, useState } from 'react';
import type { ChatSession } from '../../session/ChatSession';

/** Loads what was said before the lines of a room, until some more of them show; `busy` while it is on its way. */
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
      // The next look further back asks again.
    }
    running.current = false;
    setBusy(false);
  }, [session, roomId]);
  return { busy, load };
}
