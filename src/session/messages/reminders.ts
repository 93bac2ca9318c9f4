import { keptWith } from '../../base/keptWith';
import { kept } from '../../base/promises';
import { CHANNEL_EVENT_TYPE } from '../../community/events';
import type { InboxNotice } from '../../notify/inboxItems';
import type { ChatSession } from '../ChatSession';
import type { ChatLine } from '../records';
import { fetchEvent } from './openedEvent';

const remindedLines = keptWith((_: ChatSession) => new Map<string, Promise<ChatLine | null>>());

/** The encrypted message of a reminder, of which the product API knows only the author; null when there is none to read. */
export async function remindedLine(
  session: ChatSession,
  { room_id: roomId, event_id: id }: { room_id?: string; event_id?: string },
): Promise<ChatLine | null> {
  if (!roomId || !id || !session.isEncrypted(roomId)) return null;
  const line = await kept(remindedLines(session), id, () => session.fetchLine(roomId, id)).catch(() => null);
  return line?.undecryptable || line?.removed || line?.event ? null : line;
}

const cancelled = keptWith((_: ChatSession) => new Map<string, Promise<boolean>>());

/** Whether a notice is the reminder of a channel's event that was cancelled since. */
export async function isOfCancelled(
  session: ChatSession,
  { room_id: roomId, event_id: id, app_name }: InboxNotice,
): Promise<boolean> {
  if (!roomId || !id || session.room(roomId)?.kind !== 'channel') return false;
  const { upcoming, past } = await session.channelEvents(roomId, false);
  if ([...upcoming, ...past].some((event) => event.id === id)) return false;
  // A message, an event from before what was read of an encrypted channel, or a cancelled one.
  return kept(cancelled(session), id, async () => {
    const event = await fetchEvent(session.client, roomId, id);
    // A cancelled event that was encrypted has lost its type; but only reminders of messages come with an `app_name`.
    return !!event?.isRedacted() && (event.getType() === CHANNEL_EVENT_TYPE || !app_name);
  });
}
