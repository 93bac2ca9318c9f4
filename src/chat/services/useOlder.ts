import { useCallback, useEffect, useRef, useState } from 'react';
import { isRefusal } from '../../base/failures';
import { poll } from '../../base/poll';
import type { ChatSession } from '../../session/ChatSession';

/** The longest delay before a failed page is requested again: somebody waits for it. */
const AGAIN_MAX_MS = 30_000;

/**
 * Pagination: loads older pages of a room until more lines show, since a page may hold only hidden events. Retries as
 * long as the room is open: the list asks once, and whoever is at its top can't scroll there again.
 */
export function useOlder(session: ChatSession, roomId: string): { busy: boolean; load(): void } {
  const end = useRef<() => void>(undefined);
  const [busy, setBusy] = useState(false);
  const stop = useCallback(() => {
    end.current?.();
    end.current = undefined;
    setBusy(false);
  }, []);
  const load = useCallback(() => {
    if (end.current || !session.canPaginate(roomId)) return;
    setBusy(true);
    const first = session.timeline(roomId)[0];
    end.current = poll(AGAIN_MAX_MS, async (stale) => {
      try {
        do await session.loadOlder(roomId);
        while (!stale() && session.canPaginate(roomId) && session.timeline(roomId)[0] === first);
      } catch (error) {
        if (!isRefusal(error)) throw error;
      }
      if (!stale()) stop();
    });
  }, [session, roomId, stop]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another room ends it too
  useEffect(() => stop, [session, roomId, stop]);
  return { busy, load };
}
