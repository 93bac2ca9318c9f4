import { number } from '../../base/json';
import type { ChatSession } from '../ChatSession';
import { CLEARED_EVENT } from '../eventTypes';
import { members } from '../members';
import type { ChatLine } from '../records';
import { ehSalaExterna } from '../rooms/externalRooms';
import { serverLine } from './serverLines';

const LOCAL_LINES = 60;

export const localLinesState = () => ({
  /** What the app itself said in each room, on this device only. */
  local: new Map<string, ChatLine[]>(),
  localSeq: 0,
});

export const localLines = members({
  /** Shows the app's own words in a room, to this user on this device only. */
  say(roomId: string, ...texts: string[]): void {
    if (!ehSalaExterna(roomId)) this.sayAs('Servidor', roomId, ...texts);
  },

  sayAs(sender: string, roomId: string, ...texts: string[]): void {
    this.sayAt(sender, roomId, this.serverNow(), ...texts);
    this.speak(roomId, texts.join('\n'));
  },

  sayAt(sender: string, roomId: string, time: number, ...texts: string[]): void {
    const lines = texts.map((text, i): ChatLine => {
      this.localSeq += 1;
      return { ...serverLine(`local:${this.localSeq}`, text, time + i), sender };
    });
    add(this, roomId, lines);
  },

  /** Adds a note about a message that is being sent, by its transaction id; `unsayOf` takes it back. */
  sayOf(txnId: string, roomId: string, text: string): void {
    add(this, roomId, [serverLine(noteId(txnId), text, this.serverNow())]);
    this.speak(roomId, text);
  },

  unsayOf(txnId: string | undefined, roomId: string): void {
    const lines = this.local.get(roomId)?.filter(({ id }) => id !== noteId(txnId));
    if (lines) this.local.set(roomId, lines);
  },

  /** Empties the conversation for this account; for others it stays. */
  async clear(roomId: string): Promise<void> {
    this.local.delete(roomId);
    await this.setRoomData(roomId, CLEARED_EVENT, { ts: this.serverNow() });
    this.emit(`timeline:${roomId}`);
  },

  /** When the room was last cleared, else 0. */
  clearedAt(roomId: string): number {
    return number(this.roomData(roomId, CLEARED_EVENT).ts);
  },
});

const noteId = (txnId?: string): string => `local:of:${txnId}`;

function add(session: ChatSession, roomId: string, lines: ChatLine[]): void {
  session.local.set(roomId, [...(session.local.get(roomId) ?? []), ...lines].slice(-LOCAL_LINES));
  session.emit(`timeline:${roomId}`);
}
