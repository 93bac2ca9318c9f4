import { useEffect } from 'react';
import { ignore } from '../../base/ignore';
import { onForeground } from '../../platform/foreground';
import type { ChatSession } from '../../session/ChatSession';
import type { ChatLine } from '../../session/records';
import { isSeen, screenHiders } from '../../ui/screenHidden';

/** Marks an open room as read while it is visible (a read receipt), and archives the mentions that come meanwhile. */
export function useReading(session: ChatSession, roomId: string): void {
  useEffect(() => {
    const opened = Date.now();
    let checked: ChatLine[] = [];
    const read = () => {
      if (!session.prepared || !isSeen()) return;
      session.markRead(roomId);
      const lines = session.timeline(roomId);
      if (lines === checked) return;
      checked = lines;
      ignore(session.inboxDismissSeenMentions(roomId, session.serverNow(opened)));
    };
    read();
    const stops = [session.subscribe(read), onForeground(read), screenHiders.subscribe(read)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [session, roomId]);
}
