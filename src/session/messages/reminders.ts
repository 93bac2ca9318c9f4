import { keptWith } from '../../base/keptWith';
import { kept } from '../../base/promises';
import type { ChatSession } from '../ChatSession';
import type { ChatLine } from '../records';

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
