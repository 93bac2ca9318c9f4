import { useEffect } from 'react';
import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';
import { useSession } from '../../ui/useSession';

const SILENT = { unread: 0, highlight: 0, lastBody: '', lastSender: '', lastSenderId: '', lastTs: 0 };

/**
 * A room's entry for its own screens, without its last message and unread counts, so that they don't render again at
 * every message. What is loaded of the room stays in memory meanwhile.
 */
export function useRoom(session: ChatSession, id: string): RoomEntry | undefined {
  useEffect(() => session.keepLoaded(id), [session, id]);
  return useSession(session, (of) =>
    of.memo(`silent:${id}`, () => {
      const room = of.room(id);
      return room && { ...room, ...SILENT };
    }),
  );
}
