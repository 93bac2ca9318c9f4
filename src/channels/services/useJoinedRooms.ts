import type { ChatSession } from '../../session/ChatSession';
import { useSession } from '../../ui/useSession';

/** The ids of the rooms that the user is in. */
export const useJoinedRooms = (session: ChatSession): Set<string> =>
  new Set(
    useSession(session, (of) => of.rooms())
      .filter(({ left }) => !left)
      .map(({ id }) => id),
  );
