import { useEffect } from 'react';
import { ignore } from '../../base/ignore';
import { inForeground, onForeground } from '../../platform/foreground';
import type { ChatSession } from '../../session/ChatSession';
import type { ChatLine } from '../../session/records';
import { screenHiders } from '../../ui/screenHidden';

/** How many lines a room shows when it opens. */
const FIRST_SHOWN = 20;

/** Marks an open room as read while it is visible (a read receipt), and takes the mentions in it out of the inbox. */
export function useReading(session: ChatSession, roomId: string): void {
  useEffect(() => {
    let since: number | undefined;
    let seen: ChatLine[] = [];
    const read = () => {
      if (!inForeground() || screenHiders.get()) return;
      session.markRead(roomId);
      const lines = session.timeline(roomId);
      const hasMention = lines !== seen && lines.some(({ mention }) => mention);
      seen = lines;
      since ??= lines.slice(-FIRST_SHOWN)[0]?.ts;
      if (hasMention) ignore(session.inboxDismissSeenMentions(roomId, since));
    };
    read();
    const stops = [session.subscribe(read), onForeground(read), screenHiders.subscribe(read)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [session, roomId]);
}
