/*
 * Keeps a room's pinned messages in one state event, a list of event IDs with the oldest pin
 * first. Reading turns the list round and takes each line from the loaded timeline or, failing
 * that, from the homeserver. Pinning and unpinning rewrite the whole list through `changeState`.
 */
import type { Room } from 'matrix-js-sdk';
import { texts } from '../../base/json';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import type { ChatLine } from '../records';
import { stateContent } from '../rooms/roomState';
import { sentId } from './messageActions';
import { fetchEvent } from './openedEvent';

const PINS = 'm.room.pinned_events';
/**
 * Checked only when pinning; a longer list that came from elsewhere is still read whole.
 */
const PINS_MAX = 50;

export type PinnedLine = Pick<ChatLine, 'id' | 'sender' | 'senderName' | 'ts' | 'body'>;

/** Dormant: no screen shows or pins messages yet. */
export const pins = members({
  /** The pinned messages, the newest pin first. */
  pinnedIds(roomId: string): string[] {
    const read = () => texts(stateContent(this.client.getRoom(roomId), PINS).pinned).reverse();
    return this.memo(`pins:${roomId}`, read, `state:${roomId}`);
  },

  /** The pinned messages as lines. Those that the homeserver doesn't give are left out. */
  async pinnedLines(roomId: string): Promise<PinnedLine[]> {
    const room = this.client.getRoom(roomId);
    if (!room) return [];
    const loaded = new Map(this.timeline(roomId).map((line) => [line.id, line]));
    const lines: PinnedLine[] = [];
    for (const id of this.pinnedIds(roomId)) {
      // Awaited in turn, which keeps the lines in the order of the pins.
      const line = loaded.get(id) ?? (await fetchPinned(this, room, id));
      if (line) lines.push({ id, sender: line.sender, senderName: line.senderName, ts: line.ts, body: bodyOf(line) });
    }
    return lines;
  },

  canPin(roomId: string): boolean {
    return !!this.client.getRoom(roomId)?.currentState.maySendStateEvent(PINS, this.userId);
  },

  async setPinned(roomId: string, lineId: string, pin: boolean): Promise<void> {
    // Only a new pin goes through `sentId`; to unpin, the ID is taken as given.
    const eventId = pin ? await sentId(this, roomId, lineId) : lineId;
    await this.changeState(roomId, PINS, ({ pinned }) => {
      // Without its old place, a message pinned again becomes the newest, and with 50 pins it
      // finds 49 others and passes.
      const others = texts(pinned).filter((id) => id !== eventId);
      if (pin && others.length >= PINS_MAX) throw new Error('no máximo 50 mensagens fixadas');
      return { pinned: pin ? [...others, eventId] : others };
    });
  },
});

async function fetchPinned(session: ChatSession, room: Room, eventId: string): Promise<ChatLine | null> {
  // One pin that can't be fetched must not cost the user the rest.
  const event = await fetchEvent(session.client, room.roomId, eventId).catch(() => null);
  return event && session.toLine(room, event);
}

function bodyOf({ kind, body, removed }: ChatLine): string {
  if (removed) return '(mensagem apagada)';
  // Kinds without an entry here show their own text.
  return { image: '📷 Foto', file: `📎 ${body}`, audio: '🎤 Mensagem de voz' }[kind as string] ?? body;
}
