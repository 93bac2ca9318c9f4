import { useRef } from 'react';
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import { ONLINE_REPORT_EVERY_MS, type OnlineReport, onlineReportDue } from '../../channels/discovery';
import { ehSalaExterna } from '../../session/rooms/externalRooms';
import { useEvery } from '../../ui/useEvery';
import { useSession } from '../../ui/useSession';

/** Reports how many people are online in the channel on screen, which the product API shows in its listings. */
export function useOnlineReport({ session, api }: AppContext, roomId: string): void {
  const last = useRef<OnlineReport>(undefined);
  const n = useSession(session, (of) => {
    if (!of.prepared || of.room(roomId)?.kind !== 'channel' || ehSalaExterna(roomId)) return 0;
    const people = of.members(roomId);
    // A user who was kicked may still have the channel on screen.
    const isIn = people.some(({ id }) => id === of.userId);
    return isIn ? people.filter(({ presence }) => presence !== 'offline').length : 0;
  });
  const report = () => {
    const at = Date.now();
    if (!onlineReportDue(last.current, n, at)) return;
    last.current = { n, at };
    ignore(api.reportOnline(roomId, n));
  };
  useEvery(ONLINE_REPORT_EVERY_MS / 2, report, n > 0 && n);
}
