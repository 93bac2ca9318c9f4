import { pause } from '../../base/promises';
import type { ChatSession } from '../../session/ChatSession';

/** How many pages it looks back. */
const LOOKS = 5;
/** Until a page is asked for again that did not come. */
const AGAIN_MS = 2000;

/**
 * Looks a few pages back for a line that is not loaded yet, until the returned function is called; also one that a gap in
 * the room's history has taken away meanwhile.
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
