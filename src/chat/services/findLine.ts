import { pause } from '../../base/promises';
import type { ChatSession } from '../../session/ChatSession';

/** The most pages that are loaded. */
const LOOKS = 5;
/** The delay before a failed page is requested again. */
const AGAIN_MS = 2000;

/**
 * Loads a few pages of history back to a line that isn't loaded yet, until the returned function is called. It starts
 * again when a gap in the sync (a limited timeline) has taken the line away.
 */
export function findLine(session: ChatSession, roomId: string, lineId: string): () => void {
  let looks = LOOKS;
  let isLooking = false;
  const isWanted = () =>
    looks > 0 && session.canPaginate(roomId) && !session.timeline(roomId).some(({ id }) => id === lineId);
  const lookFurther = () => session.loadOlder(roomId).then(() => (looks -= 1));
  const look = async () => {
    if (isLooking) return;
    isLooking = true;
    while (isWanted()) await lookFurther().catch(() => pause(AGAIN_MS));
    isLooking = false;
  };
  look();
  const stop = session.subscribe(look);
  return () => {
    looks = 0;
    stop();
  };
}
