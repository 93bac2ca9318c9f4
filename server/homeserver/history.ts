import { matchesGlob } from '../../src/base/glob';
import { type Json, record, text, texts } from '../../src/base/json';
import { lastJoin, membershipOf, stateEvent } from './authRules';
import { type Account, type Homeserver, MatrixError, type Room, type StoredEvent } from './homeserver';

/** A stream position as an opaque token for clients, the same for sync and pagination. */
export const toToken = (position: number): string => `s${position}`;

export function fromToken(token: string): number {
  const position = /^s(-?\d+)$/.exec(token)?.[1];
  if (!position) throw new MatrixError(400, 'M_INVALID_PARAM', 'Invalid stream token');
  return Number(position);
}

/** The event that a state entry held right after `position`, given its latest event. */
export function asOf(latest: StoredEvent | undefined, position: number): StoredEvent | undefined {
  let event = latest;
  while (event && event.position > position) event = event.replaced;
  return event;
}

export const stateAsOf = (room: Room, position: number): StoredEvent[] =>
  [...room.state.values()].flatMap((latest) => asOf(latest, position) ?? []);

/** Whether an account has blocked somebody. */
export function hasBlocked({ accountData }: Account, userId: string): boolean {
  const ignored = accountData.get('m.ignored_user_list')?.content.ignored_users;
  return Object.hasOwn(record(ignored), userId);
}

/** A predicate for the events that an account may read. Messages of people whom it has blocked are left out. */
export function readableBy(room: Room, account: Account): (event: StoredEvent) => boolean {
  const isOpen = openTo(room, account.userId);
  return (event) => isOpen(event) && (event.state_key !== undefined || !hasBlocked(account, event.sender));
}

/** The history visibility and the user's membership at the time of an event decide whether they may read it. */
function openTo(room: Room, userId: string): (event: StoredEvent) => boolean {
  const visibility = stateEvent(room, 'm.room.history_visibility');
  const member = room.members.get(userId);
  const rule = (event?: StoredEvent) => text(event?.content.history_visibility) || 'shared';
  if (
    membershipOf(room, userId) === 'join' &&
    !visibility?.replaced &&
    /^(shared|world_readable)$/.test(rule(visibility))
  )
    return () => true;
  const stay = lastJoin(member);
  return (event) => {
    const then = text(asOf(member, event.position)?.content.membership);
    const rules = rule(asOf(visibility, event.position));
    return (
      then === 'join' ||
      rules === 'world_readable' ||
      (event.type === 'm.room.member' && event.state_key === userId) ||
      (rules === 'shared' && (stay?.position ?? 0) > event.position) ||
      (rules === 'invited' && then === 'invite')
    );
  };
}

/** Binary search for the index of the first event after `position`. */
export function indexAfter(timeline: StoredEvent[], position: number): number {
  let low = 0;
  let high = timeline.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (timeline[middle]!.position > position) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** Compiles a Matrix event filter to a predicate; a field that is absent lets everything through. */
export function passes(filter: Json): (event: { type: string; sender?: string; content: Json }) => boolean {
  const allows = (only: unknown, never: unknown, means: (entry: string, value: string) => boolean) => (value: string) =>
    (!Array.isArray(only) || texts(only).some((entry) => means(entry, value))) &&
    !texts(never).some((entry) => means(entry, value));
  const type = allows(filter.types, filter.not_types, matchesGlob);
  const sender = allows(filter.senders, filter.not_senders, (a, b) => a === b);
  const hasUrl = filter.contains_url;
  if (!['types', 'not_types', 'senders', 'not_senders', 'contains_url'].some((key) => filter[key] !== undefined))
    return () => true;
  return (event) =>
    type(event.type) &&
    (event.sender === undefined || sender(event.sender)) &&
    (typeof hasUrl !== 'boolean' || hasUrl === (typeof event.content.url === 'string'));
}

export interface Viewer {
  userId: string;
  deviceId?: string;
}

/** The event in the client-server format, as this viewer gets it. */
export function clientEvent(hs: Homeserver, event: StoredEvent, viewer: Viewer, now = hs.clock.now()): Json {
  const { event_id, room_id, type, sender, content, origin_server_ts, state_key, redacts, replaced, sentBy } = event;
  const membership = asOf(hs.rooms.get(room_id)?.members.get(viewer.userId), event.position)?.content.membership;
  const relations = bundled(hs, event, viewer, now);
  const unsigned: Json = { age: now - origin_server_ts, membership: membership ?? 'leave' };
  if (replaced) {
    unsigned.prev_content = replaced.content;
    unsigned.prev_sender = replaced.sender;
    unsigned.replaces_state = replaced.event_id;
  }
  if (sentBy && sender === viewer.userId && sentBy.deviceId === viewer.deviceId) unsigned.transaction_id = sentBy.txnId;
  if (event.redactedBy) unsigned.redacted_because = clientEvent(hs, event.redactedBy, viewer, now);
  if (relations) unsigned['m.relations'] = relations;
  return {
    type,
    sender,
    content,
    event_id,
    room_id,
    origin_server_ts,
    ...(state_key !== undefined && { state_key }),
    ...(redacts && { redacts }),
    unsigned,
  };
}

/** The bundled aggregations of an event: its newest edit, references, and a summary of its thread. */
function bundled(hs: Homeserver, event: StoredEvent, viewer: Viewer, now: number): Json | undefined {
  const [room, account] = [hs.rooms.get(event.room_id)!, hs.accounts.get(viewer.userId)!];
  const related = hs.relations.get(event.event_id)?.filter(readableBy(room, account));
  if (!related?.length || event.redactedBy) return;
  const of = (relType: string) => related.filter((child) => record(child.content['m.relates_to']).rel_type === relType);
  const edit = of('m.replace')
    .filter((child) => child.sender === event.sender && child.type === event.type)
    .at(-1);
  const thread = of('m.thread');
  const references = of('m.reference');
  const relations: Json = {};
  if (edit) relations['m.replace'] = clientEvent(hs, edit, viewer, now);
  if (references.length) relations['m.reference'] = { chunk: references.map(({ event_id }) => ({ event_id })) };
  if (thread.length)
    relations['m.thread'] = {
      latest_event: clientEvent(hs, thread.at(-1)!, viewer, now),
      count: thread.length,
      current_user_participated: [event, ...thread].some(({ sender }) => sender === viewer.userId),
    };
  return Object.keys(relations).length ? relations : undefined;
}

/** For lazy-loaded members: the membership events that a client needs to name the senders of these events, and `others`. */
export function membersOf(room: Room, events: StoredEvent[], position: number, others: string[] = []): StoredEvent[] {
  const people = new Set([...events.map(({ sender }) => sender), ...others]);
  return [...people].flatMap((userId) => asOf(room.members.get(userId), position) ?? []);
}
