import { randomBytes } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { type Json, list, record, text } from '../../src/base/json';
import { CHANNEL_EVENT, GLOBAL_EVENT } from '../../src/session/eventTypes';
import { MODES_EVENT } from '../../src/text/modesState';
import { askProduct } from './askProduct';
import { authorize, type Draft, forbidden, lastJoin, membershipOf, powers, pruned } from './authRules';
import { enforceFeatures } from './channelFeatures';
import { enforceModes } from './channelModule';
import { type Account, type Device, type Homeserver, MatrixError, type Room, type StoredEvent } from './homeserver';

export const randomId = (bytes = 32): string => randomBytes(bytes).toString('base64url');

const LARGEST_EVENT = 65_536;

export function roomOf(hs: Homeserver, roomId: string): Room {
  const room = hs.rooms.get(roomId);
  if (!room) throw new MatrixError(404, 'M_NOT_FOUND', `Unknown room ${roomId}`);
  return room;
}

/** The room, for a member only. Others get the same error whether it exists or not. */
export function joinedRoom(hs: Homeserver, roomId: string, userId: string): Room {
  const room = hs.rooms.get(roomId);
  if (!room || membershipOf(room, userId) !== 'join') throw forbidden(`User ${userId} not in room ${roomId}`);
  return room;
}

/** The room when the account may look into it: a member, or one who left and did not forget it. */
export function roomSeenBy(hs: Homeserver, roomId: string, { userId }: Account): Room {
  const room = hs.rooms.get(roomId);
  if (!room || !lastJoin(hs.memberships.get(userId)?.get(roomId)))
    throw forbidden(`User ${userId} not in room ${roomId}`);
  return room;
}

interface Sending {
  account: Account;
  device?: Device;
  roomId: string;
  type: string;
  content: Json;
  /** Present on state events, also when empty. */
  stateKey?: string;
  /** Makes sending idempotent: a retry with the same id from the same device returns the first event. */
  txnId?: string;
  /** Backdates the event, for the demo's history. */
  ts?: number;
}

/** Sends an event as one of this server's users, with all checks of the room. */
export function sendEvent(hs: Homeserver, sending: Sending): StoredEvent {
  const { account, device, roomId, type, content, stateKey, txnId, ts } = sending;
  const once = device && txnId && [account.userId, device.id, roomId, txnId].join('\n');
  const earlier = once && hs.transactions.get(once);
  if (earlier) return earlier;
  const room = hs.rooms.get(roomId);
  if (!room) throw forbidden(`User ${account.userId} not in room ${roomId}`);
  const event = addEvent(
    hs,
    room,
    {
      type,
      sender: account.userId,
      content,
      ...(stateKey !== undefined && { state_key: stateKey }),
      ...(type === 'm.room.redaction' && { redacts: text(content.redacts) }),
      ...(device && txnId && { sentBy: { deviceId: device.id, txnId } }),
    },
    ts,
  );
  if (once) hs.transactions.set(once, event);
  return event;
}

/**
 * The only way for an event into a room: authorizes it, then stores it. A state event that changes nothing is not
 * stored; the current one is returned.
 */
export function addEvent(hs: Homeserver, room: Room, draft: Draft, ts = hs.clock.now()): StoredEvent {
  if (Buffer.byteLength(JSON.stringify(draft)) > LARGEST_EVENT)
    throw new MatrixError(413, 'M_TOO_LARGE', 'event too large');
  authorize(room, draft);
  const content = askProduct(hs, room, draft);
  enforceModes(room, draft, hs.clock.now());
  enforceFeatures(room, draft);
  checkAliases(hs, room, draft);
  const redacted = draft.redacts === undefined ? undefined : redactable(hs, room, draft);
  const key = draft.state_key === undefined ? undefined : `${draft.type}\n${draft.state_key}`;
  const replaced = key === undefined ? undefined : room.state.get(key);
  if (replaced?.sender === draft.sender && isDeepStrictEqual(replaced.content, content)) return replaced;

  const event: StoredEvent = {
    ...draft,
    content,
    event_id: `$${randomId()}`,
    room_id: room.id,
    origin_server_ts: ts,
    position: hs.advance(),
    ...(replaced && { replaced }),
  };
  hs.events.set(event.event_id, event);
  room.timeline.push(event);
  room.changed = event.position;
  if (key !== undefined) room.state.set(key, event);
  if (event.type === 'm.room.member' && event.state_key !== undefined) remember(hs, room, event, event.state_key);
  const parent = relatedTo(event);
  if (hs.events.get(parent)?.room_id === room.id)
    hs.relations.set(parent, [...(hs.relations.get(parent) ?? []), event]);
  if (redacted) redact(hs, redacted, event);
  return event;
}

const relatedTo = ({ content }: StoredEvent): string => text(record(content['m.relates_to']).event_id);

/** A room may name only aliases that point to it. */
function checkAliases(hs: Homeserver, room: Room, { type, content }: Draft): void {
  if (type !== 'm.room.canonical_alias') return;
  const names = [content.alias, ...list(content.alt_aliases)].filter((name) => name !== undefined && name !== '');
  if (names.some((name) => typeof name !== 'string' || hs.aliases.get(name) !== room.id))
    throw new MatrixError(400, 'M_BAD_ALIAS', 'Room alias does not point to the room');
}

function remember(hs: Homeserver, room: Room, event: StoredEvent, userId: string): void {
  room.members.set(userId, event);
  const rooms = hs.memberships.get(userId) ?? new Map<string, StoredEvent>();
  hs.memberships.set(userId, rooms.set(room.id, event));
}

function redactable(hs: Homeserver, room: Room, { redacts, sender }: Draft): StoredEvent {
  const target = hs.events.get(redacts ?? '');
  if (target?.room_id !== room.id) throw new MatrixError(404, 'M_NOT_FOUND', 'Could not find the event to redact');
  const power = powers(room);
  if (target.sender !== sender && power.of(sender) < power.level('redact'))
    throw forbidden("You don't have permission to redact events");
  // A redaction would empty the event: the channel's registration, its modes, or the staff's block on it.
  if (target.state_key === '' && [CHANNEL_EVENT, MODES_EVENT, GLOBAL_EVENT].includes(target.type))
    throw forbidden('o registro do canal não pode ser apagado');
  return target;
}

function redact(hs: Homeserver, target: StoredEvent, because: StoredEvent): void {
  const parent = relatedTo(target);
  const others = hs.relations.get(parent)?.filter((event) => event !== target);
  if (others) hs.relations.set(parent, others);
  target.content = pruned(target);
  target.redactedBy = because;
}
