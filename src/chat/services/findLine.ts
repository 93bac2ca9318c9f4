import { backoff, pause } from '../../base/promises';
import type { ChatSession } from '../../session/ChatSession';

/** The most pages that are loaded, and their size. */
const LOOKS = 5;
const PAGE = 200;
/** The longest delay before a failed page is requested again: somebody waits for the line. */
const AGAIN_MAX_MS = 30_000;

/**
 * Loads a few pages of history back to a line that isn't loaded yet, until the returned function is called. It starts
 * again when a gap in the sync (a limited timeline) has taken the line away.
 */
export function findLine(session: ChatSession, roomId: string, lineId: string): () => void {
  let looks = LOOKS;
  let failures = 0;
  let isLooking = false;
  const isWanted = () =>
    looks > 0 && session.canPaginate(roomId) && !session.timeline(roomId).some(({ id }) => id === lineId);
  const lookFurther = async () => {
    try {
      await session.loadOlder(roomId, PAGE);
      looks -= 1;
      failures = 0;
    } catch {
      failures += 1;
      await pause(Math.min(backoff(failures), AGAIN_MAX_MS));
    }
  };
  const look = async () => {
    if (isLooking) return;
    isLooking = true;
    while (isWanted()) await lookFurther();
    isLooking = false;
  };
  look();
  const stop = session.subscribe(look);
  return () => {
    looks = 0;
    stop();
  };
}
