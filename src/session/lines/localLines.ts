import { number } from '../../base/json';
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
  /** Answers the user inside a room. */
  say(roomId: string, ...texts: string[]): void {
    if (!ehSalaExterna(roomId)) this.sayAs('Servidor', roomId, ...texts);
  },

  sayAs(sender: string, roomId: string, ...texts: string[]): void {
    this.sayAt(sender, roomId, this.serverNow(), ...texts);
  },

  sayAt(sender: string, roomId: string, time: number, ...texts: string[]): void {
    const lines = texts.map((text, i): ChatLine => {
      this.localSeq += 1;
      return { ...serverLine(`local:${this.localSeq}`, text, time + i), sender };
    });
    this.local.set(roomId, [...(this.local.get(roomId) ?? []), ...lines].slice(-LOCAL_LINES));
    this.emit(`timeline:${roomId}`);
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
