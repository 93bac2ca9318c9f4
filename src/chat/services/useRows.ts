import { useMemo, useState } from 'react';
import type { AppContext } from '../../app/context';
import { share } from '../../base/share';
import type { ExternalUser } from '../../irc/channelLinks';
import { useLabelledLines } from '../../irc/services/useLabelledLines';
import type { ChatSession } from '../../session/ChatSession';
import type { ChatLine, RoomEntry } from '../../session/records';
import { useToday } from '../../ui/useClock';
import { useSession } from '../../ui/useSession';
import { type Row, threadRows, timelineRows } from '../timelineRows';

/** The rows of a conversation. Unchanged rows keep their identity, so their memoized components don't render again. */
export function useRows(
  { session, irc }: AppContext,
  roomId: string,
  kind: RoomEntry['kind'],
  externos: ExternalUser[],
): Row[] {
  const lines = useLabelledLines(session, roomId, externos);
  const delivery = useSession(session, (of) => of.deliveryOf(roomId));
  const readMark = useSession(session, (of) => of.readMark(roomId));
  const roles = useSession(session, (of) => (kind === 'channel' ? rolesIn(of, roomId) : undefined));
  const today = useToday();
  const keep = useSameRows(today);
  return useMemo(() => {
    const powerOf = (userId: string) => roles?.[userId] ?? 0;
    return keep(timelineRows({ lines, kind, compact: irc, today, powerOf, delivery, readMark }));
  }, [keep, lines, kind, irc, today, roles, delivery, readMark]);
}

/**
 * The power levels of those who have a role, by user id. The record keeps its identity when people type or come and go.
 */
const rolesIn = (session: ChatSession, roomId: string): Record<string, number> =>
  session.memo(`powers:${roomId}`, () =>
    Object.fromEntries(session.members(roomId).flatMap(({ id, power }) => (power ? [[id, power]] : []))),
  );

/** The rows of a thread, which keep their identity likewise. */
export function useThreadRows(session: ChatSession, lines: ChatLine[], rootId: string): Row[] {
  const keep = useSameRows(useToday());
  const [opened] = useState(() => session.serverNow());
  return useMemo(() => keep(threadRows(lines, rootId, opened)), [keep, lines, rootId, opened]);
}

/** `today` begins at another moment in another time zone. Then all rows are new ones, since they show times. */
const useSameRows = (today: number) =>
  // biome-ignore lint/correctness/useExhaustiveDependencies: begins anew with each day
  useMemo(() => {
    let kept: Row[] = [];
    return (rows: Row[]) => {
      kept = share(kept, rows);
      return kept;
    };
  }, [today]);
