import type { MatrixEvent, Room } from 'matrix-js-sdk';
import { eventWhen } from '../../community/events';
import { channelSocialSettings } from '../../social/channelSocial';
import type { ChatSession } from '../ChatSession';
import { CHANNEL_EVENT } from '../eventTypes';
import { members } from '../members';
import type { ChatLine } from '../records';
import { remembered } from '../remembered';
import { memberNick } from '../rooms/names';
import { channelLabel, stateContent } from '../rooms/roomState';
import { lineWithContents } from './decorations';
import { type LineEvent, readEvent } from './lineEvent';
import type { LineRoom } from './lineRoom';
import { toLine } from './toLine';

export const eventLineState = () => ({
  /** A cache of events' records; sending and decrypting an event invalidate its record. */
  lineEvents: new WeakMap<MatrixEvent, LineEvent>(),
  /** The line of an event with its contents, memoized until something that it tells changes. */
  lineWithContents: remembered(lineWithContents),
});

export const eventLine = members({
  /** The line of one event by itself; null when it shows none. */
  toLine(room: Room, event: MatrixEvent): ChatLine | null {
    return toLine(this.lineEvent(event), lineRoom(this, room));
  },

  /** The record of an event, the same one until something in the event changes. */
  lineEvent(event: MatrixEvent): LineEvent {
    const known = this.lineEvents.get(event);
    if (known && known.redacted === event.isRedacted()) return known;
    const read = readEvent(event, this.clockAhead);
    this.lineEvents.set(event, read);
    return read;
  },
});

export function lineRoom(session: ChatSession, room: Room): LineRoom {
  const { roomId } = room;
  return {
    me: session.userId,
    nick: (userId, fallback) => memberNick(room, userId, fallback),
    level: (userId) => session.levelInRoom(room, userId),
    channel: () => channelLabel(room),
    isDirect: () => session.dmMap().has(roomId),
    isEncrypted: () => room.hasEncryptionStateEvent(),
    createdAt: () => room.currentState.getStateEvents('m.room.create', '')?.getTs() ?? 0,
    showsForum: () => channelSocialSettings(stateContent(room, CHANNEL_EVENT)).forumInChat,
    isBot: (userId) => session.bots.has(userId),
    isAppBot: (userId) => session.appBots.has(userId),
    isInvisible: (userId) => session.isInvisible(userId),
    hasBlocked: (personId) => session.hasBlocked(personId),
    partner: () => {
      const other = room.getMembers().find(({ userId }) => userId !== session.userId);
      return other ? memberNick(room, other.userId) : '';
    },
    event: (id) => {
      const event = room.findEventById(id);
      return event && session.lineEvent(event);
    },
    place: (id) => session.placeName(id),
    startText: (starts) => eventWhen(starts, Date.now()),
  };
}
