import { EventTimeline, type IEvent, type MatrixEvent, type Room } from 'matrix-js-sdk';
import { ignore } from '../../base/ignore';
import { label } from '../../base/json';
import { within } from '../../base/promises';
import { reachedEntry } from '../../text/conversation';
import { localpart } from '../../text/nick';
import type { ChatSession } from '../ChatSession';
import { HISTORY_EVENT, ONLINE_EVENT } from '../eventTypes';
import { members } from '../members';
import { fetchEvent, openedEvent } from '../messages/openedEvent';
import type { ChatLine } from '../records';
import { ehSalaExterna } from '../rooms/externalRooms';
import { timelinesOf } from '../rooms/roomEvents';
import { channelLabel, creatorsOf, hasLeft, stateContent } from '../rooms/roomState';
import type { Topic } from '../store';
import { lineRoom } from './eventLine';
import { type Conversation, timelineFolder } from './foldTimeline';
import type { LineEvent } from './lineEvent';

/** How many lines a conversation shows at first, and how many more with each page of history. */
export const LINES = 400;
const PAGE = 40;
/** How long a page of history waits for its decryption: where a key is missing, the library asks the server first. */
const OPENING_MS = 1000;
/** The lines that greet somebody who joins are dated this shortly before the join, where the history starts. */
const GREETING_MS = 10;

export const timelineState = () => ({
  /** How many lines a room shows, where the user has paginated back. */
  linesShown: new Map<string, number>(),
  /** The rooms of which a page of history is being decrypted. */
  decrypting: new Set<string>(),
});

export const timeline = members({
  /** The lines of a conversation, the oldest first. */
  timeline(roomId: string): ChatLine[] {
    const external = () => this.ext(roomId)?.timeline(roomId) ?? [];
    return ehSalaExterna(roomId) ? this.memo(`xtl:${roomId}`, external, 'timeline') : linesOf(this, roomId).shown;
  },

  /** A line of a conversation by itself, which need not be loaded; null when it is gone. */
  async fetchLine(roomId: string, lineId: string): Promise<ChatLine | null> {
    const room = this.client.getRoom(roomId);
    const event = room && (await fetchEvent(this.client, roomId, lineId));
    if (!event) return null;
    const edit = event.getServerAggregatedRelation<IEvent>('m.replace');
    const events = edit ? [event, await openedEvent(this.client, edit)] : [event];
    const fold = timelineFolder(() => conversation(this, room));
    const lines = fold(recordReader(this)(events), []);
    return lines.find(({ id }) => id === lineId) ?? null;
  },

  /** Whether there is more history to show or to load. */
  canPaginate(roomId: string): boolean {
    const room = this.client.getRoom(roomId);
    if (!room) return false;
    return linesOf(this, roomId).hasMore || (!isAtStart(this, room) && !!olderToken(room));
  },

  async loadOlder(roomId: string, count = PAGE): Promise<void> {
    const room = this.client.getRoom(roomId);
    if (!room || !this.canPaginate(roomId)) return;
    if (!linesOf(this, roomId).hasMore) await loadPage(this, room, count);
    // After a gap in the sync fewer lines are loaded than the user had scrolled back to.
    const before = this.linesShown.get(roomId) ?? LINES;
    this.linesShown.set(roomId, Math.max(before, linesOf(this, roomId).shown.length + count));
    this.emit(`timeline:${roomId}`, `events:${roomId}`);
  },
});

/** Loads a page of history and waits for its decryption: announced as a whole, it is folded and drawn only once. */
async function loadPage(session: ChatSession, room: Room, limit: number): Promise<void> {
  const { client, decrypting } = session;
  const live = () => room.getLiveTimeline().getEvents();
  const newest = live().at(-1)!;
  await client.paginateEventTimeline(timelinesOf(room)[0]!, { backwards: true, limit });
  // Race: what was removed while the request ran may have come as it was before.
  for (const event of live().slice(live().lastIndexOf(newest) + 1)) room.tryApplyRedaction(event);
  decrypting.add(room.roomId);
  await within(OPENING_MS, Promise.allSettled(session.eventsOf(room).map((event) => event.getDecryptionPromise())));
  decrypting.delete(room.roomId);
}

/** Whether what is loaded reaches back to where the room's history starts for the user. */
function isAtStart(session: ChatSession, room: Room): boolean {
  const first = timelinesOf(room)[0]!.getEvents()[0];
  return (
    reachedEntry(!!channelLabel(room), session.entryOf(room)) ||
    first?.getType() === 'm.room.create' ||
    (!!first && first.getTs() <= session.clearedAt(room.roomId))
  );
}

/** The pagination token for what is older than all that is loaded; null at the room's beginning. */
export const olderToken = (room: Room): string | null =>
  timelinesOf(room)[0]!.getPaginationToken(EventTimeline.BACKWARDS);

function linesOf(session: ChatSession, roomId: string): { shown: ChatLine[]; hasMore: boolean } {
  const surroundings: Topic[] = [
    `state:${roomId}`,
    `data:${roomId}`,
    'account:m.direct',
    'account:m.ignored_user_list',
    `account:${HISTORY_EVENT}`,
    'accounts',
  ];
  // The heartbeat changes this record every minute, so only rooms that need it depend on it.
  if (session.hidesOffline(roomId)) surroundings.push(`account:${ONLINE_EVENT}`);
  const read = () => {
    const room = session.client.getRoom(roomId);
    if (!room) return { shown: [], hasMore: false };
    const folder = () => timelineFolder(() => conversation(session, room));
    const fold = session.memo(`fold:${roomId}`, folder, ...surroundings);
    const recordsOf = session.memo(`records:${roomId}`, () => recordReader(session), `events:${roomId}`);
    const lines = fold(recordsOf(session.eventsOf(room)), session.local.get(roomId) ?? []);
    const count = session.linesShown.get(roomId) ?? LINES;
    return { shown: lines.slice(-count), hasMore: lines.length > count };
  };
  return session.memo(`tl:${roomId}`, read, `timeline:${roomId}`, ...surroundings);
}

function conversation(session: ChatSession, room: Room): Conversation {
  const { roomId } = room;
  const about = lineRoom(session, room);
  const hides = session.hidesOffline(roomId);
  return {
    ...about,
    lineOf: (event) => session.lineWithContents(event, about),
    fullName: (userId) => fullName(room, userId),
    start: session.startOf(room),
    localStart: Math.max(session.clearedAt(roomId), session.entryOf(room) - GREETING_MS),
    channel: about.channel(),
    topic: label(stateContent(room, 'm.room.topic').topic),
    isDirect: about.isDirect(),
    founders: creatorsOf(room),
    autoRole: session.autoRole(roomId),
    gaps: hides ? session.offlineGaps() : [],
    isLive: hides === 'live',
    mayEndPolls: (userId) => session.canRedactOthers(roomId, userId),
    choices: session.cardChoices,
    now: session.serverNow(),
    hasLeft: (userId) => hasLeft(room, userId),
  };
}

/** Maps events to their records, incrementally: as long as events are only appended, just the new ones are read. */
function recordReader(session: ChatSession): (events: MatrixEvent[]) => LineEvent[] {
  let known: MatrixEvent[] = [];
  let records: LineEvent[] = [];
  return (events) => {
    if (!known.every((event, i) => event === events[i])) records = [];
    records = [...records, ...events.slice(records.length).map((event) => readable(session, event))];
    known = events;
    return records;
  };
}

/** The record of an event. Starts its decryption too, since the library decrypts history lazily. */
function readable(session: ChatSession, event: MatrixEvent) {
  const read = session.lineEvent(event);
  if (read.locked === 'opening') ignore(session.client.decryptEventIfNeeded(event));
  return read;
}

function fullName(room: Room, userId: string): string {
  const name = room.getMember(userId)?.name;
  return name && name !== userId ? name : localpart(userId);
}
