import { eventBlockReason } from '../../channels/welcome';
import type { ChatSession } from '../../session/ChatSession';

/** Why the user can't schedule an event in that room; empty when they can. */
export function whyNoEvents(session: ChatSession, roomId: string): string {
  if (session.rulesPending(roomId)) return 'aceite primeiro as regras do canal';
  const { kind = 'group', registered = false } = session.room(roomId) ?? {};
  const eventsOn = session.community(roomId).events.on;
  return eventBlockReason({
    kind,
    registered,
    oper: session.oper,
    eventsOn,
    allowed: session.canScheduleEvents(roomId),
  });
}
