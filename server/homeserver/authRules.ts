/*
 * Decides whether an event may enter a room, from the room's current state and before the event is
 * stored. authorize is the entry: it sends membership events to rules of their own and measures
 * other events against the sender's power, with further checks for a change of the power levels. A
 * refusal is a thrown MatrixError; returning means consent. The small readers of state, membership
 * and power are shared by these rules, and pruned reduces the content of a redacted event.
 */
import { isRecord, type Json, number, record, text, texts } from '../../src/base/json';
import { MatrixError, type Room, type StoredEvent } from './homeserver';

/** An event before it is authorized and stored. */
export type Draft = Pick<StoredEvent, 'type' | 'sender' | 'content' | 'state_key' | 'redacts' | 'sentBy'>;

export const badState = (error: string) => new MatrixError(403, 'M_BAD_STATE', error);

export const forbidden = (error: string) => new MatrixError(403, 'M_FORBIDDEN', error);

/**
 * State is keyed by type and state key with a line break between; most lookups here use the empty
 * state key.
 */
export const stateEvent = (room: Room, type: string, stateKey = ''): StoredEvent | undefined =>
  room.state.get(`${type}\n${stateKey}`);

/**
 * Somebody without a membership event counts as having left.
 */
export const membershipOf = (room: Room, userId: string): string =>
  text(room.members.get(userId)?.content.membership) || 'leave';

/** The newest join of somebody, followed back from their latest membership event in the room. */
export function lastJoin(member?: StoredEvent): StoredEvent | undefined {
  let event = member;
  // Steps back through the events that each one replaced. Leave, then join gives that join;
  // somebody who never joined gives undefined.
  while (event && event.content.membership !== 'join') event = event.replaced;
  return event;
}

const LEVELS = {
  users_default: 0,
  events_default: 0,
  state_default: 50,
  ban: 50,
  kick: 50,
  redact: 50,
  invite: 0,
} as const;

/** The room's power levels. Without an event for them the creator has 100, and everybody may do all but moderate. */
export function powers(room: Room) {
  const content = stateEvent(room, 'm.room.power_levels')?.content;
  const creators = creatorsOf(room);
  const above = hasSovereignCreators(room.version);
  // A level missing from the event falls back to LEVELS. Only when there is no event at all does
  // state_default drop to 0.
  const level = (key: keyof typeof LEVELS): number =>
    number(content?.[key], !content && key === 'state_default' ? 0 : LEVELS[key]);
  return {
    level,
    // Sovereign creators come first, then the entry in users, then the default. Before version 12
    // a creator has 100 only while there is no power levels event; after that an unlisted creator
    // gets users_default like others.
    of: (userId: string): number =>
      above && creators.includes(userId)
        ? Number.POSITIVE_INFINITY
        : number(record(content?.users)[userId], !content && creators.includes(userId) ? 100 : level('users_default')),
    // An entry for the event type wins over the general default for state or other events.
    toSend: (type: string, isState: boolean): number =>
      number(record(content?.events)[type], level(isState ? 'state_default' : 'events_default')),
  };
}

/** From room version 12 on nobody stands above or beside the creators, whatever the power levels say. */
export const hasSovereignCreators = (version: string): boolean => Number(version) >= 12;

function creatorsOf(room: Room): string[] {
  const create = stateEvent(room, 'm.room.create');
  return create ? [create.sender, ...texts(create.content.additional_creators)] : [];
}

/** The authorization rules of the Matrix standard for events of this server's own people: throws the refusal. */
export function authorize(room: Room, draft: Draft): void {
  const { type, sender, state_key: stateKey } = draft;
  if (type === 'm.room.create') {
    // The create event must be the first in the room, so nobody needs to be a member for it.
    if (room.timeline.length > 0) throw forbidden('The room has been created already');
    return;
  }
  if (type === 'm.room.member' && stateKey !== undefined) {
    authorizeMembership(room, draft, stateKey);
    return;
  }
  if (membershipOf(room, sender) !== 'join') throw forbidden(`User ${sender} not in room ${room.id}`);
  const power = powers(room);
  const needed = power.toSend(type, stateKey !== undefined);
  if (power.of(sender) < needed)
    throw forbidden(
      `You don't have permission to post that to the room. user_level (${power.of(sender)}) < send_level (${needed})`,
    );
  // A state key that starts with "@" belongs to the user it names, whatever the sender's power.
  if (stateKey?.startsWith('@') && stateKey !== sender) throw forbidden('You are not allowed to set others state');
  if (type === 'm.room.power_levels') authorizePowerLevels(room, draft);
}

function authorizeMembership(room: Room, { sender, content }: Draft, target: string): void {
  const power = powers(room);
  const was = membershipOf(room, target);
  const own = sender === target;
  // Needs both the level for the action and more power than the target: with 50 one can kick
  // somebody at 0, but not another at 50.
  const outranks = (level: 'kick' | 'ban') =>
    power.of(sender) >= power.level(level) && power.of(target) < power.of(sender);

  if (content.membership === 'join') {
    // Lets the creator into a new room, where the create event is still the only one and there is
    // neither an invitation nor a join rule.
    const founding = room.timeline.length === 1 && stateEvent(room, 'm.room.create')?.sender === target;
    const open = stateEvent(room, 'm.room.join_rules')?.content.join_rule === 'public';
    if (!own) throw forbidden('Cannot force another user to join.');
    if (was === 'ban') throw badState('You are banned from this room');
    // Somebody already joined may send a join again, which is how a changed profile gets into the
    // room.
    if (!founding && !open && was !== 'invite' && was !== 'join') throw forbidden('You are not invited to this room.');
    return;
  }
  // Comes before the check that the sender has joined, because somebody invited may decline
  // without ever joining.
  if (content.membership === 'leave' && own) {
    if (was === 'ban' || was === 'leave') throw forbidden(`User ${sender} not in room ${room.id}`);
    return;
  }
  if (membershipOf(room, sender) !== 'join') throw forbidden(`User ${sender} not in room ${room.id}`);
  switch (content.membership) {
    case 'invite':
      if (was === 'ban') throw badState(`${target} is banned from the room`);
      if (was === 'join') throw forbidden(`${target} is already in the room.`);
      if (power.of(sender) < power.level('invite')) throw forbidden("You don't have permission to invite users");
      return;
    case 'leave':
      // Lifting a ban takes the ban level and then also the kick rule below. With ban at 60 and
      // kick at 50, a sender at 50 can kick but not unban.
      if (was === 'ban' && power.of(sender) < power.level('ban')) throw forbidden("You don't have permission to unban");
      if (!outranks('kick')) throw forbidden(`You cannot kick user ${target}.`);
      return;
    case 'ban':
      if (!outranks('ban')) throw forbidden("You don't have permission to ban");
      return;
    default:
      throw new MatrixError(400, 'M_BAD_JSON', `Invalid membership ${content.membership}`);
  }
}

/** Nobody grants or revokes a power level above their own. */
function authorizePowerLevels(room: Room, { sender, content }: Draft): void {
  const maps = ['events', 'notifications', 'users'] as const;
  const levels = [
    ...Object.keys(LEVELS).map((key) => content[key]),
    ...maps.flatMap((map) => Object.values(record(content[map]))),
  ];
  if (maps.some((map) => content[map] !== undefined && !isRecord(content[map])))
    throw new MatrixError(400, 'M_BAD_JSON', 'Invalid power levels');
  // A level written as a string, such as "50", is refused here, and so is a fraction.
  if (levels.some((level) => level !== undefined && !Number.isInteger(level)))
    throw new MatrixError(400, 'M_BAD_JSON', 'Power levels must be whole numbers');
  if (hasSovereignCreators(room.version) && creatorsOf(room).some((creator) => creator in record(content.users)))
    throw new MatrixError(400, 'M_BAD_JSON', 'Creators must not be listed in the power levels');

  const before = stateEvent(room, 'm.room.power_levels')?.content;
  // The first power levels event has nothing to be compared with.
  if (!before) return;
  // Measured by the levels in force, as the draft is not stored yet; nobody can use power that the
  // draft itself would give.
  const mine = powers(room).of(sender);
  // Lists the keys whose level differs. A missing side counts as minus infinity, so adding a key
  // is judged by its new level alone and removing one by its old level alone.
  const changes = (old: Json, now: Json): [key: string, old: number, now: number][] =>
    [...new Set([...Object.keys(old), ...Object.keys(now)])]
      .filter((key) => old[key] !== now[key])
      .map((key) => [key, number(old[key], Number.NEGATIVE_INFINITY), number(now[key], Number.NEGATIVE_INFINITY)]);
  const plain = (levels: Json): Json => Object.fromEntries(Object.keys(LEVELS).map((key) => [key, levels[key]]));

  const users = changes(record(before.users), record(content.users));
  const all = [
    ...users,
    ...changes(plain(before), plain(content)),
    ...changes(record(before.events), record(content.events)),
    ...changes(record(before.notifications), record(content.notifications)),
  ];
  // With 50, giving somebody 50 passes, while giving 60 or lowering a 60 is refused.
  if (all.some(([, old, now]) => old > mine || now > mine))
    throw forbidden("You don't have permission to add or change a power level greater than your own");
  // Equals cannot demote each other: at 50, changing another user's 50 to 0 is refused, but
  // lowering one's own is allowed.
  if (users.some(([user, old]) => user !== sender && old >= mine))
    throw forbidden("You don't have permission to remove a power level equal to your own");
}

/** The keys of an event's content that survive a redaction, by event type. */
const KEPT_CONTENT = new Map([
  ['m.room.member', ['membership', 'join_authorised_via_users_server']],
  ['m.room.join_rules', ['join_rule', 'allow']],
  ['m.room.power_levels', [...Object.keys(LEVELS), 'events', 'users']],
  ['m.room.history_visibility', ['history_visibility']],
  ['m.room.redaction', ['redacts']],
]);

/**
 * The create event keeps all its content. A type without an entry in KEPT_CONTENT loses
 * everything, so a message becomes {}, while a member event keeps its membership but not the
 * display name.
 */
export function pruned(event: StoredEvent): Json {
  if (event.type === 'm.room.create') return event.content;
  const kept = KEPT_CONTENT.get(event.type);
  return Object.fromEntries(Object.entries(event.content).filter(([key]) => kept?.includes(key)));
}
