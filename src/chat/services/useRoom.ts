import { useSession } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';

const SILENT = { unread: 0, highlight: 0, lastBody: '', lastSender: '', lastSenderId: '', lastTs: 0 };

/** A room as if nothing had been said in it: its screens are not drawn again for every message. */
export const useRoom = (session: ChatSession, id: string): RoomEntry | undefined =>
  useSession(session, (of) =>
    of.memo(`silent:${id}`, () => {
      const room = of.room(id);
      return room && { ...room, ...SILENT };
    }),
  );
