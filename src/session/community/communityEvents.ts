import type { MatrixEvent, Room } from 'matrix-js-sdk';
import { keptWith } from '../../base/keptWith';
import { sameJson } from '../../base/share';
import { type CommunitySettings, roleAllowed } from '../../community/features';
import type { CommunityEvent } from '../../community/forum';
import { HALF_OPERATOR } from '../../text/levels';
import type { ChatSession } from '../ChatSession';
import { forgetTransaction } from '../matrixInternals';
import { members } from '../members';
import { requireAccount } from '../rooms/arrival';
import { memberNick } from '../rooms/names';
import { EarlierEvents } from './earlierEvents';

export const communityEventsState = () => ({
  /** The last event that could not be sent, by room and type: a retry reuses its transaction id. */
  lastFailed: new Map<string, { event: MatrixEvent; content: object }>(),
});

/**
 * How far back to look. An encrypted room's events can't be filtered by type on the server: all of them have to be
 * fetched and decrypted.
 */
export type Depth = 'whole' | 'recent';

/** How many pages of an encrypted room's messages count as recent. */
const RECENT_PAGES = 2;

/** What a channel's forum, events and voice sessions have in common. */
export const communityEvents = members({
  /**
   * The room's events of these types since the user came in, newest first. They are cached, and only what is missing is
   * fetched. If that fails, `recent` falls back on what was read before, and `whole` throws. `named` loads the senders'
   * nicks.
   */
  async communityEvents(
    roomId: string,
    types: string[],
    depth: Depth = 'whole',
    named = true,
  ): Promise<CommunityEvent[]> {
    // The last run's events are not all that there are.
    if (depth === 'whole') await requireAccount(this);
    const room = this.client.getRoom(roomId);
    if (!room) return [];
    const clear = earlierOf(this, room, types);
    const sealed = room.hasEncryptionStateEvent() ? earlierOf(this, room, ['m.room.encrypted']) : undefined;
    const load = () => Promise.all([clear.load(), sealed?.load(depth === 'whole' ? undefined : RECENT_PAGES)]);
    await Promise.all([load(), named && room.loadMembersIfNeeded()])
      // Race: while the members were loading, the sync may have left a gap.
      .then(load)
      .catch((failure) => {
        if (depth === 'whole' || !clear.wasRead) throw failure;
      });
    // Last, with what the sync has brought meanwhile: what is read while it is encrypted is cached as nothing.
    if (sealed) await Promise.all(this.eventsOf(room).map((event) => this.client.decryptEventIfNeeded(event)));
    const read = () => {
      const known = [...clear.events, ...(sealed?.events ?? []), ...this.eventsOf(room)];
      const entry = this.entryOf(room);
      // Local echoes are dated by the device's clock, which may be slow.
      return present(this, known, types)
        .filter((event) => event.status || event.getTs() >= entry)
        .map((event) => communityEvent(this, room, event));
    };
    return this.memo(
      `community:${roomId} ${types}`,
      read,
      `timeline:${roomId}`,
      `events:${roomId}`,
      `state:${roomId}`,
      'account:m.ignored_user_list',
    );
  },

  async removeCommunity(roomId: string, eventId: string): Promise<void> {
    await this.client.redactEvent(roomId, eventId);
  },

  canPostForum(roomId: string): boolean {
    return mayUse(this, roomId, 'forum');
  },

  canScheduleEvents(roomId: string): boolean {
    return mayUse(this, roomId, 'events');
  },

  canStartVoice(roomId: string): boolean {
    return mayUse(this, roomId, 'voice');
  },

  isChannelStaff(roomId: string): boolean {
    return this.oper || this.powerOf(roomId, this.userId) >= HALF_OPERATOR;
  },
});

/**
 * Sends an event that was filled in on a form, and gives its id. When that fails the local echo is removed: the form
 * still holds everything, and retries. A retry of the same content reuses the transaction id, so it is idempotent if
 * only the answer was lost.
 */
export async function sendCommunity(
  session: ChatSession,
  roomId: string,
  type: string,
  content: object,
): Promise<string> {
  const { client, lastFailed } = session;
  const key = `${roomId} ${type}`;
  const failed = lastFailed.get(key);
  lastFailed.delete(key);
  const earlier = failed && sameJson(failed.content, content) ? failed.event : undefined;
  if (earlier?.status === null) return earlier.getId()!;
  const txnId = earlier?.getTxnId();
  if (txnId) forgetTransaction(client.getRoom(roomId)!, txnId);
  try {
    return (await client.sendEvent(roomId, type as never, content as never, txnId)).event_id;
  } catch (error) {
    const room = client.getRoom(roomId);
    const unsent = room && session.eventsOf(room).findLast((event) => event.error === error);
    // Only the answer was lost, and the sync has already brought the event.
    if (unsent?.status === null) return unsent.getId()!;
    if (unsent) {
      client.cancelPendingEvent(unsent);
      lastFailed.set(key, { event: unsent, content });
    }
    throw error;
  }
}

function mayUse(session: ChatSession, roomId: string, feature: keyof CommunitySettings): boolean {
  const { on, roles } = session.community(roomId)[feature];
  return session.oper || (on && roleAllowed(session.powerOf(roomId, session.userId), roles));
}

function communityEvent(session: ChatSession, room: Room, event: MatrixEvent): CommunityEvent {
  const { id, type, sender, senderName, ts, content, redacted } = session.lineEvent(event);
  return { id, type, sender, senderName: memberNick(room, sender, senderName), ts, content, redacted };
}

/** Cache of each room's older events, by their types. */
const earlierIn = keptWith((_: Room) => new Map<string, EarlierEvents>());

function earlierOf(session: ChatSession, room: Room, types: string[]): EarlierEvents {
  const ofRoom = earlierIn(room);
  // The homeserver leaves out events of ignored people, so the cache also depends on who is ignored.
  const key = [...types, ...session.client.getIgnoredUsers()].join();
  const known = ofRoom.get(key) ?? new EarlierEvents(session, room, types);
  ofRoom.set(key, known);
  return known;
}

/**
 * The events of these types, newest first, without duplicates, removed ones, local echoes and those of ignored people.
 */
function present({ client }: ChatSession, events: MatrixEvent[], types: string[]): MatrixEvent[] {
  const removed = new Set(events.filter((event) => event.isRedaction()).map((event) => event.getAssociatedId()));
  const sealed = new Set(events.filter((event) => event.isEncrypted()).map((event) => event.getId()));
  const counts = (event: MatrixEvent) =>
    types.includes(event.getType()) &&
    !event.getId()!.startsWith('~') &&
    !removed.has(event.getId()) &&
    !client.isUserIgnored(event.getSender()!) &&
    // An unencrypted reply to something encrypted may be forged by the server.
    (event.isEncrypted() || !(sealed.has(event.relationEventId) || sealed.has(event.getContent().post)));
  return [...new Map(events.filter(counts).map((event) => [event.getId(), event])).values()].sort(
    (a, b) => b.getTs() - a.getTs(),
  );
}
