import type { MatrixEvent, Room } from 'matrix-js-sdk';
import { record } from '../../base/json';
import { preview } from '../../base/strings';
import { isSys } from '../../chat/timelineRows';
import { stripFormat } from '../../text/format';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import type { ChatLine } from '../records';
import { ehSalaExterna } from '../rooms/externalRooms';
import { previewText } from '../rooms/lastMessage';

/** `lineId` is the message that a text tells of; the app's own words have none. */
type Hear = (text: string, lineId?: string) => void;

export const spokenState = () => ({
  /** What is called for each open conversation, by its room. */
  hearers: new Map<string, Hear>(),
  /** Events that have come into these rooms, and can't be read yet. */
  unspoken: new WeakSet<MatrixEvent>(),
});

/** What is new in an open conversation, for those who hear the screen. */
export const spoken = members({
  /** Calls back with what others write in a room from now on, and with what the app itself says there. */
  onSpoken(roomId: string, hear: Hear): () => void {
    if (ehSalaExterna(roomId)) return followPartner(this, roomId, hear);
    this.hearers.set(roomId, hear);
    return () => void this.hearers.delete(roomId);
  },

  /** Speaks the app's own words. */
  speak(roomId: string, text: string): void {
    this.hearers.get(roomId)?.(preview(stripFormat(text)));
  },

  /** Speaks a message in the words of the room list: as it arrives or, when it is encrypted, once it can be read. */
  maybeSpeak(event: MatrixEvent, room: Room, isFresh = false): void {
    const hear = this.hearers.get(room.roomId);
    if (!hear || !this.notifiableLive || event.getSender() === this.userId) return;
    if (isFresh) this.unspoken.add(event);
    if (event.getType() === 'm.room.encrypted' || event.isDecryptionFailure() || !this.unspoken.delete(event)) return;
    const line = this.toLine(room, event);
    if (!line || isSys(line)) return;
    const message = { event, content: record(event.getOriginalContent()) };
    const words = previewText(message, false, (userId) => room.getMember(userId)?.rawDisplayName);
    hear(`${line.senderName}: ${words}`, line.id);
  },
});

const numberOf = ({ id }: ChatLine): number => Number(id.split(':').at(-1));

/**
 * The lines of a partner network are numbered, and new ones stand at the end. So does what was said before, which some
 * networks replay to whoever joins.
 */
function followPartner(session: ChatSession, roomId: string, hear: Hear): () => void {
  const before = session.timeline(roomId).at(-1);
  let [newest, latest] = before ? [numberOf(before), before.ts] : [0, 0];
  return session.subscribe(() => {
    const lines = session.timeline(roomId);
    for (const line of lines.slice(lines.findLastIndex((known) => numberOf(known) <= newest) + 1)) {
      newest = numberOf(line);
      if (line.ts < latest) continue;
      latest = line.ts;
      const text = preview(stripFormat(line.body));
      if (line.kind === 'service') hear(text);
      else if (!isSys(line) && line.sender !== session.userId) hear(`${line.senderName}: ${text}`, line.id);
    }
  });
}
