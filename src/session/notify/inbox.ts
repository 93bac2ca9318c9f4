import { Method } from 'matrix-js-sdk';
import type { ProductApi } from '../../api/ProductApi';
import { ignore } from '../../base/ignore';
import { type Json, list, number, record, text } from '../../base/json';
import { within } from '../../base/promises';
import { reminderTextFor } from '../../notify/agenda';
import {
  INBOX_EVENT,
  type InboxState,
  inboxArchive,
  inboxArchiveMany,
  inboxDelete,
  inboxMarkAllRead,
  inboxSeenMentionKeys,
  inboxState,
} from '../../notify/inbox';
import { buildInbox, type InboxItem, type InboxNotice, type InboxSources } from '../../notify/inboxItems';
import { messageBody, stripReplyFallback } from '../../text/conversation';
import { stripFormat } from '../../text/format';
import { nickOf } from '../../text/nick';
import type { ChatSession } from '../ChatSession';
import { answeredText } from '../lines/answeredText';
import { authorOf, isUnseen } from '../lines/author';
import { members } from '../members';
import { isOfCancelled, remindedLine } from '../messages/reminders';
import { isServiceAccount } from '../people/accounts';
import type { Mention, RoomEntry } from '../records';
import { memberNick, roomNameOf } from '../rooms/names';

type Source<K extends 'mentions' | 'invites' | 'friends' | 'events'> = NonNullable<InboxSources[K]>;

/** Timeout of the product API, for which the rest of the inbox waits. */
const NOTICES_MS = 5000;
const CHANNELS_AT_ONCE = 5;
/** How many of the newest mentions are taken of what is loaded, and of what the homeserver knows. */
const MENTIONS = 50;

export const inboxSourcesState = () => ({
  /** A cache of the product API's last answer, which is shown while it gives none. */
  inboxNotices: [] as InboxNotice[],
  inboxAsking: undefined as Promise<void> | undefined,
  /** The same for the homeserver's notifications of mentions. */
  inboxHighlights: [] as Json[],
  /** What shows in place of a notice, by its id, where the homeserver knew more: its text, or nothing. */
  inboxLookups: new Map<string, InboxNotice[]>(),
  /** A source gave no answer to the last load, so that something may be missing. */
  inboxFailed: false,
});

/** What waits for the user, gathered from everywhere, and what they have done with it. */
export const inbox = members({
  async inbox(api?: Pick<ProductApi, 'inbox'>): Promise<InboxItem[]> {
    this.inboxFailed = false;
    const [mentions, events] = await Promise.all([
      this.inboxMentions(),
      this.inboxEvents(),
      api && within(NOTICES_MS, askNotices(this, api)),
    ]);
    this.inboxFailed ||= !!this.inboxAsking;
    const notices = (api ? this.inboxNotices : []).flatMap((notice) => {
      const known = this.inboxLookups.get(notice.id);
      if (!known) ignore(lookUp(this, notice));
      return known ?? notice;
    });
    return buildInbox({ mentions, events, notices, ...requestsIn(this) });
  },

  /**
   * Changes when something comes into the inbox or leaves it, as far as the sync and `lookUp` tell: then the inbox is
   * loaded anew.
   */
  async inboxKey(): Promise<string> {
    const events = await this.inboxEvents();
    const items = buildInbox({ mentions: loadedMentions(this), events, ...requestsIn(this) });
    // A mention may lie in the gap that a long absence leaves in the sync.
    const highlights = this.rooms().reduce((sum, { highlight }) => sum + highlight, 0);
    return [this.inboxLookups.size, highlights, ...items.map(({ key }) => key).toSorted()].join();
  },

  /** The newest lines that mention the user, of all that is loaded. */
  recentMentions(count = 8): Mention[] {
    return this.rooms()
      .flatMap(({ id, name, kind }) =>
        this.timeline(id)
          .filter(({ mention }) => mention)
          .map((line) => ({ roomId: id, roomName: name, kind, line })),
      )
      .sort((a, b) => b.line.ts - a.line.ts)
      .slice(0, count);
  },

  /** Mentions that are loaded, and those that only the homeserver still knows. */
  async inboxMentions(count = MENTIONS): Promise<Source<'mentions'>> {
    const query = { only: 'highlight', limit: String(count) };
    this.inboxHighlights = await this.client.http.authedRequest(Method.Get, '/notifications', query).then(
      (answer) => list(record(answer).notifications).map(record),
      () => {
        this.inboxFailed = true;
        return this.inboxHighlights;
      },
    );
    const loaded = loadedMentions(this, count);
    const known = new Set(loaded.map(({ eventId }) => eventId));
    const others = this.inboxHighlights
      .filter(({ event }) => !known.has(text(record(event).event_id)))
      .flatMap((notification) => mentionIn(this, notification));
    return [...loaded, ...others];
  },

  /** The channels that the user came into by somebody's invitation. */
  inboxInvites(): Source<'invites'> {
    return this.rooms().flatMap(({ id, name, kind, left }) => {
      const room = this.client.getRoom(id);
      const entry = room?.currentState.getStateEvents('m.room.member', this.userId);
      const inviter = text(entry?.getUnsigned().prev_sender);
      if (!room || !entry || kind !== 'channel' || left || entry.getPrevContent().membership !== 'invite') return [];
      if (
        !inviter ||
        inviter === this.userId ||
        isServiceAccount(inviter, this.userId) ||
        this.client.isUserIgnored(inviter)
      )
        return [];
      return { roomId: id, roomName: name, inviter, inviterName: memberNick(room, inviter), ts: entry.getTs() };
    });
  },

  /** The upcoming events of the channels that were active last, in small batches: more urgent requests go first. */
  async inboxEvents(count = 30): Promise<Source<'events'>> {
    const channels = this.rooms().filter(({ kind, left }) => kind === 'channel' && !left);
    const read = async ({ id, name }: RoomEntry) => {
      const { upcoming } = await this.channelEvents(id, false).catch(() => {
        this.inboxFailed = true;
        return { upcoming: [] };
      });
      return upcoming.map((event) => ({ roomId: id, roomName: name, event }));
    };
    const found: Source<'events'> = [];
    for (let at = 0; at < Math.min(count, channels.length); at += CHANNELS_AT_ONCE) {
      const reads = channels.slice(at, Math.min(at + CHANNELS_AT_ONCE, count)).map(read);
      found.push(...(await Promise.all(reads)).flat());
    }
    return found;
  },

  inboxFriends(): Source<'friends'> {
    return [...(this.apiFriends?.incoming ?? [])]
      .filter(([userId]) => !this.client.isUserIgnored(userId))
      .map(([userId, ts]) => ({ userId, name: nickOf(userId, this.client.getUser(userId)?.rawDisplayName), ts }));
  },

  inboxState(): InboxState {
    return this.memo('inboxState', () => inboxState(this.accountData(INBOX_EVENT)), `account:${INBOX_EVENT}`);
  },

  /** Dormant: the inbox changes one entry at a time. */
  async writeInbox(state: InboxState): Promise<void> {
    await change(this, () => state);
  },

  /** Marks as seen what came up to `ts`, or up to now. */
  async inboxSeen(ts?: number): Promise<void> {
    const seen = ts ?? this.serverNow();
    await change(this, (state) => inboxMarkAllRead(state, seen));
  },

  async inboxMarkAllRead(): Promise<void> {
    await this.inboxSeen();
  },

  async inboxArchive(key: string, archive = true): Promise<void> {
    await change(this, (state) => inboxArchive(state, key, archive));
  },

  /** Archives the mentions that the user read in the room itself, open since `since`. */
  async inboxDismissSeenMentions(roomId: string, since: number): Promise<void> {
    const lines = this.timeline(roomId);
    const seen = (state: InboxState) => inboxSeenMentionKeys(lines, since, this.userId, state);
    if (seen(this.inboxState()).length) await change(this, (state) => inboxArchiveMany(state, seen(state)));
  },

  async inboxDelete(keys: string[], items: InboxItem[]): Promise<void> {
    await change(this, (state) => inboxDelete(state, keys, items));
  },
});

const loadedMentions = (session: ChatSession, count = MENTIONS): Source<'mentions'> =>
  session
    .recentMentions(count)
    .filter(({ line }) => line.id.startsWith('$') && !session.client.isUserIgnored(line.sender))
    .map(({ roomId, roomName, kind, line: { id, sender, senderName, body, ts } }) => ({
      roomId,
      roomName,
      eventId: id,
      sender,
      senderName,
      body: stripFormat(body),
      ts,
      dm: kind !== 'channel',
    }));

const requestsIn = (session: ChatSession): InboxSources => ({
  now: session.serverNow(),
  invites: session.inboxInvites(),
  friends: session.inboxFriends(),
  contacts: session.contactRequests(),
});

/** Shares a request that is still pending, so that none pile up while the server hangs. */
function askNotices(session: ChatSession, api: Pick<ProductApi, 'inbox'>): Promise<void> {
  const ask = async () => {
    session.inboxNotices = await api.inbox().catch(() => {
      session.inboxFailed = true;
      return session.inboxNotices;
    });
    session.inboxAsking = undefined;
  };
  session.inboxAsking ??= ask();
  return session.inboxAsking;
}

/** Asks the homeserver for what the product API doesn't know of a notice. The inbox doesn't wait for it. */
async function lookUp(session: ChatSession, notice: InboxNotice): Promise<void> {
  const isOver = await isOfCancelled(session, notice);
  const line = isOver ? null : await remindedLine(session, notice);
  if (!isOver && !line) return;
  const read = line && { ...notice, title: reminderTextFor(line.senderName), body: answeredText(line) };
  session.inboxLookups.set(notice.id, read ? [read] : []);
  session.emit('account');
}

const change = (session: ChatSession, next: (state: InboxState) => InboxState): Promise<void> =>
  session.changeAccountData(INBOX_EVENT, (content) => {
    const state = inboxState(content);
    const changed = next(state);
    return changed === state ? content : changed;
  });

/** The mention that a notification of the homeserver stands for; none when the user would not see that message. */
function mentionIn(session: ChatSession, notification: Json): Source<'mentions'> {
  const event = record(notification.event);
  const content = record(event.content);
  const [roomId, eventId, sender] = [text(notification.room_id), text(event.event_id), text(event.sender)];
  const body = stripFormat(stripReplyFallback(messageBody(content)));
  const room = session.client.getRoom(roomId);
  const isEdit = record(content['m.relates_to']).rel_type === 'm.replace';
  const ts = number(event.origin_server_ts);
  if (!eventId || !body || isEdit || room?.getMyMembership() !== 'join' || ts <= session.startOf(room)) return [];
  if (
    sender === session.userId ||
    session.client.isUserIgnored(sender) ||
    isUnseen(session, roomId, { sender, content })
  )
    return [];
  const entry = session.room(roomId);
  return [
    {
      roomId,
      roomName: entry?.name ?? roomNameOf(room),
      eventId,
      ...authorOf(room, sender, content),
      body,
      ts,
      dm: !!entry && entry.kind !== 'channel',
    },
  ];
}
