import { useEffect, useState } from 'react';
import { cell } from '../../base/cell';
import { inForeground, onForeground } from '../../platform/foreground';
import type { ChatSession } from '../../session/ChatSession';
import { screenHiders } from '../../ui/screenHidden';
import { lineIds, type Row } from '../timelineRows';

/**
 * Marks an open room as read while it is visible (a read receipt), and archives the mentions that were in view. Returns
 * the setter for the rows in view.
 */
export function useReading(session: ChatSession, roomId: string): (inView: readonly Row[]) => void {
  const [inView] = useState(() => cell<readonly Row[]>([]));
  useEffect(() => {
    let checked: unknown[] = [];
    const read = () => {
      if (!inForeground() || screenHiders.get()) return;
      session.markRead(roomId);
      const now = [session.timeline(roomId), inView.get()];
      if (now.every((value, index) => value === checked[index])) return;
      checked = now;
      session.inboxDismissSeenMentions(roomId, new Set(inView.get().flatMap(lineIds))).catch(() => {
        checked = [];
      });
    };
    read();
    const stops = [session.subscribe(read), inView.subscribe(read), onForeground(read), screenHiders.subscribe(read)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [session, roomId, inView]);
  return inView.set;
}
