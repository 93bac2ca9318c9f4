import { type MatrixEvent, NotificationCountType, type Room } from 'matrix-js-sdk';
import { isRecord, type Json, label, number, record, text } from '../../base/json';
import { entryTs } from '../../text/conversation';
import { nickOf } from '../../text/nick';
import { CHANNEL_EVENT } from '../eventTypes';
import { authorOf, isUnseen } from '../lines/author';
import { members } from '../members';
import { mostUnread, showsReading } from '../messages/receipts';
import { isServiceAccount } from '../people/accounts';
import type { LeftInfo, RoomEntry } from '../records';
import { isMessage, lastMessage, previewText } from './lastMessage';
import { memberNick, roomNameOf } from './names';
import { aliasOf, hasLeft, isSystem, joinRuleOf, networkRecord, stateContent } from './roomState';

export const FAVORITE = 'm.favourite';

export const roomSummary = members({
  /** What the lists show of a room; `partner` is that of a direct conversation. */
  summarize(room: Room, partner?: string): RoomEntry {
    const alias = aliasOf(room);
    const channel = stateContent(room, CHANNEL_EVENT);
    const network = networkRecord(room);
    const block = blockOf(network.block);
    const entry = this.entryOf(room);
    const events = this.eventsOf(room);
    const shows = (event: MatrixEvent) =>
      event.status !== 'not_sent' &&
      event.getTs() >= entry &&
      !isUnseen(this, room.roomId, { sender: event.getSender()!, content: record(event.getOriginalContent()) });
    const last = lastMessage(events, shows);
    const notify = this.notifyLevel(room.roomId);
    const uncounted = notify === 'all' ? unreadBeforeEntry(room, events).filter(shows).length : 0;
    const most = mostUnread(room, this.readSent.get(room.roomId));
    const sender = last?.event.getSender() ?? '';
    const author = authorOf(room, sender, record(last?.event.getOriginalContent()));
    return {
      id: room.roomId,
      kind: partner ? 'dm' : alias ? 'channel' : 'group',
      name: partner
        ? partnerNick(room, partner, text(this.client.getUser(partner)?.rawDisplayName))
        : alias.slice(1).split(':')[0] || roomNameOf(room),
      alias,
      topic: label(stateContent(room, 'm.room.topic').topic),
      unread: Math.min(most, room.getUnreadNotificationCount(NotificationCountType.Total) + uncounted),
      highlight: Math.min(most, room.getUnreadNotificationCount(NotificationCountType.Highlight)),
      lastBody: last
        ? previewText(last, sender === this.userId, (userId) => room.getMember(userId)?.rawDisplayName)
        : '',
      lastSender: author.senderName,
      lastSenderId: author.sender,
      lastTs: last?.event.getTs() ?? Math.max(0, room.getLastActiveTimestamp()),
      joined: room.getJoinedMemberCount(),
      encrypted: room.hasEncryptionStateEvent(),
      system: isSystem(room),
      registered: isRegistered(room, channel),
      favorite: FAVORITE in room.tags,
      notify,
      block: hasEnded(block) ? undefined : block,
      locked: record(network.locked),
      minAge: number(channel.min_age),
      avatar: text(stateContent(room, 'm.room.avatar').url) || undefined,
      cover: text(channel.cover) || undefined,
      timezone: text(channel.timezone) || undefined,
      language: text(channel.language) || undefined,
      dmUserId: partner,
      live: !!channel.live,
      left: this.leftInfo(room),
      ...(partner && this.dmState(room, partner)),
    };
  },

  /** Nothing up to this moment shows: it is from before the user came in, or was cleared. */
  startOf(room: Room): number {
    return Math.max(this.clearedAt(room.roomId), this.entryOf(room) - 1);
  },

  /** When the user last came into a channel, as far as the loaded history tells; else 0. */
  entryOf(room: Room): number {
    if (!aliasOf(room)) return 0;
    const own = this.eventsOf(room)
      .filter((event) => event.getType() === 'm.room.member' && event.getStateKey() === this.userId)
      .map((event) => ({
        type: event.getType(),
        stateKey: event.getStateKey(),
        ts: event.getTs(),
        membership: text(event.getContent().membership),
        prevMembership: text(event.getPrevContent().membership),
      }));
    return entryTs(own, this.userId);
  },

  /** Why the user is out of a room that somebody else took them out of. */
  leftInfo(room: Room): LeftInfo | undefined {
    const membership = room.getMyMembership();
    const event = room.currentState.getStateEvents('m.room.member', this.userId);
    const by = event?.getSender();
    if (!event || !by || by === this.userId) return;
    const banned = membership === 'ban';
    const before = event.getPrevContent().membership;
    if (!banned && (membership !== 'leave' || (before !== 'join' && before !== 'ban'))) return;
    // Whoever was never in has lost nothing, and a homeserver may send them the ban but nothing else of the room.
    if (!before || before === 'invite' || !room.getCreator()) return;
    return {
      by: isServiceAccount(by, room.myUserId) ? 'Servidor' : memberNick(room, by),
      banned,
      reason: this.hasBlocked(by) ? undefined : label(event.getContent().reason) || undefined,
      ts: event.getTs(),
      unbanned: (!banned && before === 'ban') || undefined,
      canReturn: !banned && joinRuleOf(room) !== 'invite',
    };
  },
});

/** A room doesn't tell how people call themselves after they have left it. */
const partnerNick = (room: Room, partner: string, newest: string): string =>
  hasLeft(room, partner) ? nickOf(partner, newest) : memberNick(room, partner, newest);

/**
 * What others wrote between an invitation and the entry, which the app may have made by itself. No homeserver counts it
 * as unread, and nobody would notice a friend's first words.
 */
function unreadBeforeEntry(room: Room, events: MatrixEvent[]): MatrixEvent[] {
  const me = room.myUserId;
  let isInvited = false;
  return events.slice(events.findLastIndex(showsReading(room, me)) + 1).filter((event) => {
    const isOwnEntry = event.getType() === 'm.room.member' && event.getStateKey() === me;
    if (isOwnEntry) isInvited = event.getContent().membership === 'invite';
    const isSaid = isMessage(event) && !event.isRelation('m.replace') && !event.isRedacted();
    return isInvited && isSaid && event.getSender() !== me;
  });
}

/**
 * Without a `registered` field, a channel counts as registered if a person created it, or if it is the network's own.
 */
export function isRegistered(room: Room, channel: Json): boolean {
  if ('registered' in channel) return !!channel.registered;
  const creator = room.getCreator();
  return isSystem(room) || (!!creator && !isServiceAccount(creator, room.myUserId));
}

const blockOf = (block: unknown): RoomEntry['block'] =>
  isRecord(block) ? { reason: text(block.reason), until: number(block.until) || undefined } : undefined;

export const hasEnded = (block: RoomEntry['block']): boolean => !!block?.until && block.until <= Date.now();
