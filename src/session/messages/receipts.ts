import { type MatrixEvent, ReceiptType, type Room } from 'matrix-js-sdk';
import { MINUTE } from '../../base/calendar';
import { isRefusal } from '../../base/failures';
import { ignore } from '../../base/ignore';
import { record, text } from '../../base/json';
import {
  DELIVERED_EVENT,
  type DeliveryState,
  deliveryStates,
  READ_PREFS_EVENT,
  type Reader,
  type ReadMark,
  type ReceiptRoom,
  readMark,
  readReceiptsShown,
  receiptKind,
  showReadOn,
} from '../../chat/receipts';
import { isSys, withoutAnswers } from '../../chat/timelineRows';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import { IGNORED } from '../people/blocking';
import { ehSalaExterna } from '../rooms/externalRooms';
import { memberNick } from '../rooms/names';
import { aliasOf, joinRuleOf } from '../rooms/roomState';
import type { Topic } from '../store';

const TYPING_MS = 5000;

export const receiptsState = () => ({
  /** The last message that has reached each member, by room. */
  delivered: new Map<string, Map<string, string>>(),
  /** The last message for which this device has sent a delivery receipt, by room. */
  deliveredSent: new Map<string, string>(),
  /** The event of this device's last read receipt, by room. */
  readSent: new Map<string, string>(),
});

/** Delivery receipts, read receipts and typing notices. */
export const receipts = members({
  /** Everything in the room has been read. */
  markRead(roomId: string): void {
    this.ext(roomId)?.markRead(roomId);
    const room = this.client.getRoom(roomId);
    // Events that show no line count as unread at the server as well.
    const newest = room?.getLiveTimeline().getEvents().at(-1);
    const eventId = newest?.getId();
    if (!room || !newest || !eventId || this.readSent.get(roomId) === eventId) return;
    // An own message tells the others enough, but doesn't reset the server's count of unread messages before it.
    if (showsReading(room, this.userId)(newest) && !room.getUnreadNotificationCount()) return;
    this.readSent.set(roomId, eventId);
    // Where events may lack, `mostUnread` counts from here.
    if (mayLackEvents(room)) this.emit(`counts:${roomId}`);
    ignore(tellRead(this, room, newest));
  },

  receiptRoom(room: Room): ReceiptRoom {
    const kind = this.dmMap().has(room.roomId) ? 'dm' : aliasOf(room) ? 'channel' : 'group';
    return { kind, joined: room.getJoinedMemberCount(), joinRule: joinRuleOf(room) };
  },

  showRead(): boolean {
    return showReadOn(this.accountData(READ_PREFS_EVENT));
  },

  async setShowRead(show: boolean): Promise<void> {
    await this.writeAccountData(READ_PREFS_EVENT, { show });
  },

  /** Sends a delivery receipt for a fresh message, as a to-device message to its author's devices. */
  maybeDelivered(event: MatrixEvent, room: Room): void {
    const [eventId, userId] = [event.getId(), event.getSender()];
    if (!this.notifiableLive || !eventId || !userId || userId === this.userId) return;
    if (!['m.room.message', 'm.room.encrypted'].includes(event.getType())) return;
    const { roomId } = room;
    if (this.deliveredSent.get(roomId) === eventId || !readReceiptsShown(this.receiptRoom(room))) return;
    this.deliveredSent.set(roomId, eventId);
    const payload = { room_id: roomId, event_id: eventId };
    ignore(this.client.queueToDevice({ eventType: DELIVERED_EVENT, batch: [{ userId, deviceId: '*', payload }] }));
  },

  /** Handles a delivery receipt, which somebody's `maybeDelivered` has sent. */
  onDelivered(event: MatrixEvent): void {
    if (event.getType() !== DELIVERED_EVENT) return;
    const content = record(event.getContent());
    const [roomId, eventId, sender] = [text(content.room_id), text(content.event_id), text(event.getSender())];
    if (!eventId || sender === this.userId || !this.client.getRoom(roomId)?.getMember(sender)) return;
    this.delivered.set(roomId, new Map(this.delivered.get(roomId)).set(sender, eventId));
    this.emit(`receipts:${roomId}`);
  },

  /** The ticks of the user's own lines, by line. */
  deliveryOf(roomId: string): Map<string, DeliveryState> {
    const states = () => {
      const progress = progressIn(this, roomId);
      if (!progress) return new Map<string, DeliveryState>();
      const { readers, eventIds } = progress;
      const byMember = (field: 'upTo' | 'entry') => new Map(readers.map((reader) => [reader.id, reader[field] ?? '']));
      return deliveryStates(
        this.timeline(roomId),
        this.userId,
        readers.map(({ id }) => id),
        this.delivered.get(roomId) ?? new Map(),
        byMember('upTo'),
        eventIds,
        byMember('entry'),
      );
    };
    return this.memo(`delivery:${roomId}`, states, ...topicsOf(roomId));
  },

  /**
   * How far the others have read. The mark stands under a message, in a group never inside a thread: few would see it.
   */
  readMark(roomId: string): ReadMark | null {
    const mark = () => {
      const progress = progressIn(this, roomId);
      const lines = this.timeline(roomId);
      const shown = this.dmMap().has(roomId) ? lines : withoutAnswers(lines);
      const messages = shown.filter((line) => !isSys(line));
      return progress && readMark(messages, this.userId, progress.readers, progress.eventIds);
    };
    return this.memo(`read:${roomId}`, mark, ...topicsOf(roomId));
  },

  setTyping(roomId: string, typing: boolean): void {
    if (!ehSalaExterna(roomId)) ignore(this.client.sendTyping(roomId, typing, TYPING_MS));
  },

  /** The names of the others who are writing. */
  typing(roomId: string): string[] {
    const names = () => {
      const external = this.ext(roomId)?.members(roomId);
      if (external) return external.filter(({ typing }) => typing).map(({ name }) => name);
      const room = this.client.getRoom(roomId);
      const writing = room?.getJoinedMembers().filter(({ typing, userId }) => typing && userId !== this.userId);
      return writing?.map(({ userId }) => memberNick(room!, userId)) ?? [];
    };
    const topics: Topic[] = ehSalaExterna(roomId) ? ['state'] : [`typing:${roomId}`, `state:${roomId}`];
    return this.memo(`typing:${roomId}`, names, ...topics);
  },
});

const topicsOf = (roomId: string): Topic[] => [
  `timeline:${roomId}`,
  `receipts:${roomId}`,
  `state:${roomId}`,
  `counts:${roomId}`,
  'account:m.direct',
  'accounts',
];

/** What somebody writes only after reading. */
const ANSWERS = ['m.room.message', 'm.room.encrypted', 'm.reaction'];

const isAnswer = (event: MatrixEvent): boolean => ANSWERS.includes(event.getType());

/**
 * A predicate whose last match is how far somebody's read receipt reaches. The library's synthetic receipts prove
 * nothing, since any event makes one, be it a new nick or an automatic join.
 */
function isReached(room: Room, userId: string): (event: MatrixEvent) => boolean {
  const named = room.getEventReadUpTo(userId, true);
  if (named || !mayLackEvents(room)) return (event) => event.getId() === named;
  const { Read, ReadPrivate } = ReceiptType;
  const times = [Read, ReadPrivate].map((type) => room.getReadReceiptForUserId(userId, true, type)?.data.ts ?? 0);
  const readAt = Math.max(...times);
  // A local echo has the device's time.
  return (event) => !event.status && event.getTs() <= readAt;
}

/**
 * Whether a receipt may name a message that the homeserver leaves out, because its author is blocked. Otherwise an event
 * that isn't loaded is older than all that are. The record outlasts the last block, as the gap does until the next start.
 */
const mayLackEvents = ({ client }: Room): boolean => !!client.getAccountData(IGNORED as never);

/** Whether an event proves that somebody has read what came before it: they wrote it, or their receipt reaches it. */
export function showsReading(room: Room, userId: string): (event: MatrixEvent) => boolean {
  const isRead = isReached(room, userId);
  return (event) => isRead(event) || (event.getSender() === userId && isAnswer(event));
}

/**
 * A predicate whose last match is from where the homeserver counts what is unread: the user's read receipt, or their join.
 * An own message proves nothing here, since it may have been scheduled.
 */
export function endsUnread(room: Room, userId: string): (event: MatrixEvent) => boolean {
  const isRead = isReached(room, userId);
  const joins = (event: MatrixEvent) =>
    event.getType() === 'm.room.member' && event.getStateKey() === userId && event.getContent().membership === 'join';
  return (event) => isRead(event) || (joins(event) && event.getPrevContent().membership !== 'join');
}

/**
 * How much can be unread: no more than others have said after the message that the user's receipt names, be it the
 * homeserver's or the one `sent` by this device. The homeserver still counts what somebody wrote before they were
 * blocked, also where no message is left whose receipt would clear that. The time of a receipt would not do: one that was
 * sent late is newer than what nobody has read.
 */
export function mostUnread(room: Room, sent?: string): number {
  if (!mayLackEvents(room)) return Number.POSITIVE_INFINITY;
  const events = room.getLiveTimeline().getEvents();
  const named = [room.getEventReadUpTo(room.myUserId, true), sent];
  const read = events.findLastIndex((event) => named.includes(event.getId()!));
  const isSaid = (event: MatrixEvent) =>
    event.getSender() !== room.myUserId &&
    !event.isState() &&
    !event.isRedacted() &&
    !event.isRelation('m.annotation') &&
    !event.isRelation('m.replace');
  return read < 0 ? Number.POSITIVE_INFINITY : events.slice(read + 1).filter(isSaid).length;
}

const isIn = (membership: unknown): boolean => membership === 'invite' || membership === 'join';

/** How far the others have come with a room's events; null where that is not shown. */
const progressIn = (session: ChatSession, roomId: string) =>
  session.memo(`progress:${roomId}`, () => readProgress(session, roomId), ...topicsOf(roomId));

function readProgress(session: ChatSession, roomId: string): { readers: Reader[]; eventIds: string[] } | null {
  const room = session.client.getRoom(roomId);
  if (!room || !readReceiptsShown(session.receiptRoom(room))) return null;
  const events = session.eventsOf(room);
  const entries = new Map<string, string>();
  for (const event of events) {
    // Whoever left and came back was there before.
    const isFirst = event.getType() === 'm.room.member' && !event.getPrevContent().membership;
    if (isFirst && isIn(event.getContent().membership)) entries.set(event.getStateKey()!, event.getId()!);
  }
  const eventIds = events.map((event) => event.getId() ?? '');
  const isDirect = session.dmMap().has(roomId);
  const readers = room
    .getJoinedMembers()
    .filter(({ userId }) => userId !== session.userId && !session.isInvisible(userId))
    // Agents and apps answer, but never open a room.
    .filter(({ userId }) => isDirect || !session.isMachine(userId))
    .map(({ userId: id }) => ({
      id,
      name: memberNick(room, id),
      upTo: events.findLast(showsReading(room, id))?.getId() ?? '',
      entry: isDirect ? undefined : entries.get(id),
    }));
  return { readers, eventIds };
}

/** Sends a read receipt, and retries with exponential backoff until it has arrived or a newer one takes its place. */
async function tellRead(session: ChatSession, room: Room, event: MatrixEvent, wait = 1000): Promise<void> {
  const { roomId } = room;
  const isNewest = () => session.readSent.get(roomId) === event.getId();
  const kind = receiptKind(session.receiptRoom(room), session.showRead()) as ReceiptType;
  try {
    // Only an unthreaded receipt covers the messages in threads too.
    await session.client.sendReadReceipt(event, kind, true);
  } catch (error) {
    if (!isNewest()) return;
    if (isRefusal(error)) session.readSent.delete(roomId);
    else session.after(wait, () => isNewest() && ignore(tellRead(session, room, event, Math.min(2 * wait, MINUTE))));
  }
}
