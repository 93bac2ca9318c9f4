import { useEffect } from 'react';
import type { AppContext } from '../../app/context';
import type { RoomEntry } from '../../session/records';
import { useVisitState } from '../../ui/useKept';
import { useSession } from '../../ui/useSession';

const SILENT = { unread: 0, highlight: 0, lastBody: '', lastSender: '', lastSenderId: '', lastTs: 0 };

/**
 * A room's entry for its own screens, without its last message and unread counts, so that they don't render again at
 * every message. What is loaded of the room stays in memory meanwhile. The screens close when the room leaves the list,
 * as after `/part` or a block.
 */
export function useRoom({ session, nav }: AppContext, id: string): RoomEntry | undefined {
  const room = useSession(session, (of) =>
    of.memo(`silent:${id}`, () => {
      const listed = of.room(id);
      return listed && { ...listed, ...SILENT };
    }),
  );
  useEffect(() => session.keepLoaded(id), [session, id]);
  const isListed = !!room;
  const [wasListed, setWasListed] = useVisitState('listed', isListed);
  useEffect(() => {
    if (isListed) setWasListed(true);
    else if (wasListed) nav.closeRoom(id);
  }, [isListed, wasListed, setWasListed, nav, id]);
  return room;
}
