import { type EventTimeline, type IRoomEvent, type MatrixEvent, Method, type Room } from 'matrix-js-sdk';
import { kept } from '../../base/promises';
import { type CommunitySettings, roleAllowed } from '../../community/features';
import type { CommunityEvent } from '../../community/forum';
import { HALF_OPERATOR } from '../../text/levels';
import type { ChatSession } from '../ChatSession';
import { readEvent } from '../lines/lineEvent';
import { olderToken } from '../lines/timeline';
import { members } from '../members';
import { openedEvent } from '../messages/openedEvent';
import { memberNick } from '../rooms/names';
import { timelinesOf } from '../rooms/roomEvents';
import { sameJson } from '../store';

const PAGE = 500;
/** How many pages of an encrypted room are looked through. */
const ENCRYPTED_PAGES = 4;

export const communityEventsState = () => ({
  /** What encrypted rooms hold before their loaded part, messages left out, by the oldest timeline of that part. */
  earlierEvents: new Map<EventTimeline, Promise<MatrixEvent[]>>(),
  /** What was sent last and failed, by room and type. */
  lastFailed: new Map<string, { event: MatrixEvent; content: object }>(),
});

/** What a channel's forum, events and voice sessions have in common. */
export const communityEvents = members({
  /** The room's latest events of these types since the user came in, the newest first; `named` loads their senders' nicks. */
  async communityEvents(roomId: string, types: string[], named = true): Promise<CommunityEvent[]> {
    const room = this.client.getRoom(roomId);
    if (!room) return [];
    const [{ events }, encrypted] = await Promise.all([
      fetchEvents(this, roomId, types),
      room.hasEncryptionStateEvent() ? encryptedEvents(this, room) : [],
      named && room.loadMembersIfNeeded(),
    ]);
    if (events[0]) this.followClock(events[0]);
    const entry = this.entryOf(room);
    // The homeserver leaves out who is blocked, but what is encrypted comes from the loaded timeline.
    const wanted = encrypted.filter((event) => !this.client.isUserIgnored(event.getSender()!));
    const sealed = new Set(encrypted.map((event) => event.getId()));
    // An answer in the clear to something encrypted may be the server's.
    const clear = events.filter((event) => !sealed.has(event.relationEventId) && !sealed.has(event.getContent().post));
    return [...clear, ...wanted]
      .filter((event) => types.includes(event.getType()) && event.getTs() >= entry)
      .map((event) => communityEvent(room, event))
      .sort((a, b) => b.ts - a.ts);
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
 * Sends what somebody has filled in, and gives its id. A failure leaves nothing in the conversation: whoever filled it
 * in still has it, and tries again from there. The same again goes as the same transaction, since only the answer may
 * have been lost.
 */
export async function sendCommunity(
  { client, echoes, lastFailed }: ChatSession,
  roomId: string,
  type: string,
  content: object,
): Promise<string> {
  const key = `${roomId} ${type}`;
  const failed = lastFailed.get(key);
  lastFailed.delete(key);
  const earlier = failed && sameJson(failed.content, content) ? failed.event : undefined;
  if (earlier?.status === null) return earlier.getId()!;
  const txnId = earlier?.getTxnId();
  // The library keeps a cancelled event's transaction, and would refuse it.
  if (txnId) (client.getRoom(roomId) as unknown as { txnToEvent: Map<string, unknown> }).txnToEvent.delete(txnId);
  try {
    return (await client.sendEvent(roomId, type as never, content as never, txnId)).event_id;
  } catch (error) {
    const unsent = [...(echoes.get(roomId) ?? [])].find((event) => event.error === error);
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

function communityEvent(room: Room, event: MatrixEvent): CommunityEvent {
  const { id, type, sender, senderName, ts, content, redacted } = readEvent(event);
  return { id, type, sender, senderName: memberNick(room, sender, senderName), ts, content, redacted };
}

/** A page of the room's events of these types, back from `from` or from now. */
async function fetchEvents({ client }: ChatSession, roomId: string, types: string[], from?: string) {
  const { chunk, end } = await client.http.authedRequest<{ chunk: IRoomEvent[]; end?: string }>(
    Method.Get,
    `/rooms/${encodeURIComponent(roomId)}/messages`,
    { dir: 'b', limit: `${PAGE}`, filter: JSON.stringify({ types }), from },
  );
  return { events: await Promise.all(chunk.map((given) => openedEvent(client, given))), end };
}

/**
 * What was sent encrypted: the homeserver can't tell the type of it. All that comes before the loaded part of the
 * conversation is looked through only once.
 */
async function encryptedEvents(session: ChatSession, room: Room): Promise<MatrixEvent[]> {
  const earlier = await kept(session.earlierEvents, timelinesOf(room)[0]!, () => fetchEarlier(session, room));
  const loaded = session.eventsOf(room);
  await Promise.all(loaded.map((event) => session.client.decryptEventIfNeeded(event)));
  const removed = new Set(loaded.filter((event) => event.isRedaction()).map((event) => event.getAssociatedId()));
  const known = [
    ...earlier.filter((event) => !removed.has(event.getId())),
    ...loaded.filter((event) => event.isEncrypted() && !event.getId()!.startsWith('~')),
  ];
  return [...new Map(known.map((event) => [event.getId(), event])).values()];
}

async function fetchEarlier(session: ChatSession, room: Room): Promise<MatrixEvent[]> {
  const found: MatrixEvent[] = [];
  let from = session.entryOf(room) ? undefined : olderToken(room);
  for (let page = 0; from && page < ENCRYPTED_PAGES; page += 1) {
    const { events, end } = await fetchEvents(session, room.roomId, ['m.room.encrypted'], from);
    // The key of what can't be read yet may still come.
    found.push(...events.filter((event) => event.getType() !== 'm.room.message' || event.isDecryptionFailure()));
    from = end;
  }
  return found;
}
