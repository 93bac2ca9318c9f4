import { ignore } from '../../base/ignore';
import type { ChatSession } from '../../session/ChatSession';

/** How many pages it looks back. */
const LOOKS = 5;

/**
 * Looks a few pages back for a line that is not loaded yet, until the returned function is called. A look that failed is
 * made again when the session hears from its server.
 */
export function findLine(session: ChatSession, roomId: string, lineId: string): () => void {
  let looks = LOOKS;
  let isLooking = false;
  const isWanted = () =>
    looks > 0 && session.canPaginate(roomId) && !session.timeline(roomId).some(({ id }) => id === lineId);
  const look = async () => {
    if (isLooking) return;
    isLooking = true;
    try {
      for (; isWanted(); looks -= 1) await session.loadOlder(roomId);
    } finally {
      isLooking = false;
    }
  };
  ignore(look());
  const stop = session.subscribe(() => ignore(look()));
  return () => {
    looks = 0;
    stop();
  };
}
