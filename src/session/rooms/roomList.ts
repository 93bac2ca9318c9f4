import type { Room } from 'matrix-js-sdk';
import { NOT_HERE, refusalOf } from '../../base/failures';
import { share } from '../../base/share';
import { uniqueDms } from '../../text/conversation';
import type { ChatSession } from '../ChatSession';
import { CHANNEL_EVENT } from '../eventTypes';
import { members } from '../members';
import type { RoomEntry } from '../records';
import type { Topic } from '../store';
import { ehSalaExterna } from './externalRooms';
import { stateContent } from './roomState';
import { FAVORITE, hasEnded } from './roomSummary';

/** Changes after which every entry is stale. */
const COMMON_TOPICS: Topic[] = [
  'membership',
  'account:m.direct',
  'account:m.ignored_user_list',
  'account:m.push_rules',
  'accounts',
];
/** Changes after which the list of conversations is stale. */
export const LIST_TOPICS: Topic[] = ['timeline', 'state', 'counts', 'data', ...COMMON_TOPICS];

export const roomListState = () => ({
  /** Rooms that the user was taken out of and has closed. */
  dismissed: new Set<string>(),
});

export const roomList = members({
  /** The conversations, newest first. */
  rooms(): RoomEntry[] {
    const list = () => {
      const doubles = this.doubles();
      const entries = entriesOf(this).filter(({ id }) => !doubles.has(id));
      const external = this.externas?.summaries();
      return external ? [...entries, ...external].sort(newestFirst) : entries;
    };
    return this.memo('rooms', list, ...LIST_TOPICS);
  },

  /** Duplicates of direct conversations, which are not listed, each with the one that is shown in its place. */
  doubles(): ReadonlyMap<string, string> {
    const find = () => {
      const entries = entriesOf(this);
      const listed = uniqueDms(entries, this.recordedDms(), createdIn(this));
      const shown = new Map(listed.map(({ id, dmUserId = id }) => [dmUserId, id]));
      const doubles = entries.map(({ id, dmUserId = id }) => [id, shown.get(dmUserId)!] as const);
      return new Map(doubles.filter(([id, kept]) => id !== kept));
    };
    return this.memo('doubles', find, ...LIST_TOPICS);
  },

  /** Where a direct conversation goes on, if in a duplicate; the user has had it open since `opened` (device time). */
  successor(roomId: string, opened = Date.now()): string | undefined {
    // Both apps choose by the server's times, and that of an own message comes with the sync.
    if (this.isSending(roomId)) return;
    const partner = this.room(roomId)?.dmUserId;
    const talks = partner ? entriesOf(this).filter(({ dmUserId }) => dmUserId === partner) : [];
    const open = { id: roomId, since: this.serverNow(opened) };
    const kept = uniqueDms(talks, this.recordedDms(), createdIn(this), open)[0]?.id;
    return kept === roomId ? undefined : kept;
  },

  /** Any conversation, also one that is not listed because it is a duplicate. */
  room(roomId: string): RoomEntry | undefined {
    const byId = () => new Map([...entriesOf(this), ...this.rooms()].map((entry) => [entry.id, entry]));
    return this.memo('roomsById', byId, ...LIST_TOPICS).get(roomId);
  },

  /** Takes a room that the user is out of off the list. */
  async closeLeft(roomId: string): Promise<void> {
    if (ehSalaExterna(roomId)) return this.externas?.close(roomId);
    this.dismissed.add(roomId);
    this.emit('membership');
    // The homeserver tells of the removal once: a start from an earlier sync would list the room again.
    await this.client.store.save(true);
    await this.client.forget(roomId).catch(() => {});
  },

  async returnTo(roomId: string, key?: string): Promise<void> {
    await this.joinRoomId(roomId, key);
  },

  /** Leaves a room, and takes it off the list also if somebody else was faster or an earlier response got lost. */
  async leaveRoom(roomId: string): Promise<void> {
    if (ehSalaExterna(roomId)) return this.externas?.close(roomId);
    if (this.room(roomId)?.left) return this.closeLeft(roomId);
    try {
      await this.client.leave(roomId);
    } catch (error) {
      if (refusalOf(error) !== NOT_HERE) throw error;
      await this.closeLeft(roomId);
    }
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
    await this.changeState(roomId, CHANNEL_EVENT, (channel) => ({ ...channel, live }));
  },
});

const createdIn =
  ({ client }: ChatSession) =>
  (roomId: string): number =>
    client.getRoom(roomId)?.currentState.getStateEvents('m.room.create', '')?.getTs() ?? 0;

const newestFirst = (a: RoomEntry, b: RoomEntry): number => b.lastTs - a.lastTs;

/** A room that somebody else took the user out of stays until the user closes it. */
const isListed = (session: ChatSession, room: Room): boolean =>
  room.getMyMembership() === 'join' || (!session.dismissed.has(room.roomId) && !!session.leftInfo(room));

const entriesOf = (session: ChatSession): RoomEntry[] =>
  session.memo(
    'entries',
    () => session.memo('readEntries', () => entryReader(session), ...COMMON_TOPICS)(),
    ...LIST_TOPICS,
  );

/**
 * Incremental: the returned function gives the entries of all rooms, newest first, and rebuilds only those of rooms in
 * which something has changed.
 */
function entryReader(session: ChatSession): () => RoomEntry[] {
  const { client, changedRooms } = session;
  const make = (room: Room) => session.summarize(room, session.dmMap().get(room.roomId));
  const isStale = ({ id, block }: RoomEntry) => changedRooms.has(id) || hasEnded(block);
  let entries = client
    .getRooms()
    .filter((room) => isListed(session, room))
    .map(make);
  changedRooms.clear();
  return () => {
    const fresh = (entry: RoomEntry) => share(entry, make(client.getRoom(entry.id)!));
    entries = entries.map((entry) => (isStale(entry) ? fresh(entry) : entry));
    changedRooms.clear();
    return entries.toSorted(newestFirst);
  };
}
