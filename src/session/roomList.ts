/*
 * Builds the conversation list and carries out actions on single rooms. Each Matrix room passes
 * `isListed`, becomes an entry memoized under its own id, and is merged with the summaries that
 * the partner networks' provider holds. `room` looks up in a map made from `rooms`, so a room that
 * is off the list gives undefined even when the client still holds it.
 */
import type { Room } from 'matrix-js-sdk';
import { uniqueDms } from '../text/conversation';
import type { ChatSession } from './ChatSession';
import { CHANNEL_EVENT } from './eventTypes';
import { ehSalaExterna } from './externalRooms';
import { members } from './members';
import type { RoomEntry } from './records';
import { stateContent } from './roomState';
import { FAVORITE, hasEnded } from './roomSummary';
import type { Topic } from './store';

const LIST_TOPICS: Topic[] = ['timeline', 'state', 'counts', 'data', 'membership', 'accounts'];

export const roomListState = () => ({
  /** Rooms that the user was taken out of and has closed. */
  dismissed: new Set<string>(),
});

export const roomList = members({
  /** The conversations, newest first. */
  rooms(): RoomEntry[] {
    const list = () => {
      const entries = this.client
        .getRooms()
        .filter((room) => isListed(this, room))
        .map((room) => entryFor(this, room));
      const external = this.externas?.summaries() ?? [];
      // Sorted twice: `uniqueDms` gets its entries newest first, and the external ones are
      // appended after that. With Matrix rooms at 5 and 3 and an external one at 4, the second
      // sort gives 5, 4, 3.
      return [...uniqueDms(entries.sort(newestFirst)), ...external].sort(newestFirst);
    };
    return this.memo('rooms', list, ...LIST_TOPICS);
  },

  room(roomId: string): RoomEntry | undefined {
    const byId = () => new Map(this.rooms().map((entry) => [entry.id, entry]));
    return this.memo('roomsById', byId, ...LIST_TOPICS).get(roomId);
  },

  /** Takes a room that the user is out of off the list. */
  async closeLeft(roomId: string): Promise<void> {
    if (ehSalaExterna(roomId)) return this.externas?.close(roomId);
    this.dismissed.add(roomId);
    // Comes after the id is in `dismissed`, so that whoever reads the list on this signal no
    // longer finds the room. A failed `forget` is swallowed and the room stays dismissed.
    this.emit('membership');
    await this.client.forget(roomId).catch(() => {});
  },

  async returnTo(roomId: string): Promise<void> {
    await this.joinRoomId(roomId);
  },

  async leaveRoom(roomId: string): Promise<void> {
    if (ehSalaExterna(roomId)) return this.externas?.close(roomId);
    await this.client.leave(roomId);
  },

  async setFavorite(roomId: string, on: boolean): Promise<void> {
    if (on) await this.client.setRoomTag(roomId, FAVORITE, { order: 0.5 });
    else await this.client.deleteRoomTag(roomId, FAVORITE);
  },

  isEncrypted(roomId: string): boolean {
    return !!this.client.getRoom(roomId)?.hasEncryptionStateEvent();
  },

  liveChannel(roomId: string): boolean {
    return !!stateContent(this.client.getRoom(roomId), CHANNEL_EVENT).live;
  },

  async setLiveChannel(roomId: string, live: boolean): Promise<void> {
    // The spread keeps the other fields of the channel record, which a write would otherwise drop.
    await this.changeState(roomId, CHANNEL_EVENT, (channel) => ({ ...channel, live }));
  },
});

const newestFirst = (a: RoomEntry, b: RoomEntry): number => b.lastTs - a.lastTs;

/** A room that somebody else took the user out of stays until the user closes it. */
const isListed = (session: ChatSession, room: Room): boolean =>
  room.getMyMembership() === 'join' || (!session.dismissed.has(room.roomId) && !!session.leftInfo(room));

function entryFor(session: ChatSession, room: Room): RoomEntry {
  const id = room.roomId as `!${string}`;
  const entry = session.memo(id, () => summaryOf(session, room), id, 'data:m.direct', 'data:m.push_rules', 'accounts');
  // A block can run out by the clock alone, without a topic that renews the memoized entry, so an
  // entry whose block has ended is summarized anew.
  return hasEnded(entry.block) ? summaryOf(session, room) : entry;
}

const summaryOf = (session: ChatSession, room: Room): RoomEntry =>
  session.summarize(room, session.dmMap().get(room.roomId));
