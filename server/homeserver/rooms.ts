/*
 * Creates rooms, changes memberships and resolves room ids and aliases. `createRoom` checks the
 * request first, then registers an empty room and fills it by sending ordinary events in the
 * creator's name, so each of them can still be refused. Such a refusal takes the room out of the
 * server's maps again before it reaches the caller.
 */
import { type Json, list, record, text, texts } from '../../src/base/json';
import { hasSovereignCreators } from './authRules';
import { addEvent, randomId, roomOf } from './events';
import { type Account, type Homeserver, MatrixError, profileOf, type Room } from './homeserver';

export const ROOM_VERSIONS = ['11', '12'];
export const DEFAULT_ROOM_VERSION = '11';

/**
 * `invite` is the power level needed to invite: everybody may in private rooms, moderators in
 * public ones. Undefined `guests` means that no guest access event is sent.
 */
const PRESETS = new Map([
  ['private_chat', { joinRule: 'invite', guests: 'can_join', invite: 0 }],
  ['trusted_private_chat', { joinRule: 'invite', guests: 'can_join', invite: 0 }],
  ['public_chat', { joinRule: 'public', guests: undefined, invite: 50 }],
]);

/** Changes somebody's membership; the room decides whether `sender` may. */
export function changeMembership(
  hs: Homeserver,
  room: Room,
  sender: string,
  userId: string,
  membership: 'join' | 'invite' | 'leave' | 'ban',
  extra: Json = {},
) {
  const reason = text(extra.reason);
  // Name and avatar are copied into the event for joins and invitations only. The membership is
  // written after the profile, so no profile field can replace it.
  const shown = membership === 'join' || membership === 'invite';
  return addEvent(hs, room, {
    type: 'm.room.member',
    sender,
    state_key: userId,
    content: {
      ...(shown && profileOf(hs.accounts.get(userId))),
      membership,
      ...(extra.is_direct === true && { is_direct: true }),
      ...(reason && { reason }),
    },
  });
}

/** The power levels that a new room begins with. */
const firstLevels = (equals: string[], invite: number, sovereign: boolean): Json => ({
  users: Object.fromEntries(equals.map((userId) => [userId, 100])),
  users_default: 0,
  events: {
    'm.room.name': 50,
    'm.room.power_levels': 100,
    'm.room.history_visibility': 100,
    'm.room.canonical_alias': 50,
    'm.room.avatar': 50,
    'm.room.tombstone': sovereign ? 150 : 100,
    'm.room.server_acl': 100,
    'm.room.encryption': 100,
  },
  events_default: 0,
  state_default: 50,
  ban: 50,
  kick: 50,
  redact: 50,
  invite,
  historical: 100,
});

/** Creates a room as the standard's `createRoom` request describes it. */
export function createRoom(hs: Homeserver, account: Account, request: Json): Room {
  const creator = account.userId;
  const version = text(request.room_version) || DEFAULT_ROOM_VERSION;
  if (!ROOM_VERSIONS.includes(version))
    throw new MatrixError(400, 'M_UNSUPPORTED_ROOM_VERSION', 'Your homeserver does not support this room version');
  const listed = request.visibility === 'public';
  // Without a preset the visibility decides, so a listed room is open to join and any other one
  // needs an invitation.
  const presetName = text(request.preset) || (listed ? 'public_chat' : 'private_chat');
  const preset = PRESETS.get(presetName);
  if (!preset) throw new MatrixError(400, 'M_BAD_JSON', `'${presetName}' is not a valid preset`);
  // A name `sala` on the server `localhost` becomes `#sala:localhost`; an empty string stands for
  // no alias.
  const alias = request.room_alias_name === undefined ? '' : `#${text(request.room_alias_name)}:${hs.name}`;
  if (alias) checkAlias(hs, alias);
  if (hs.aliases.has(alias)) throw new MatrixError(400, 'M_ROOM_IN_USE', 'Room alias already taken');
  const invited = texts(request.invite);
  // All invitations are checked before anything is registered, so a malformed one leaves nothing
  // to undo.
  for (const userId of invited)
    if (!/^@[^:]+:.+$/.test(userId)) throw new MatrixError(400, 'M_INVALID_PARAM', `Invalid user_id: ${userId}`);

  // In such versions the creators rank above all levels: they are left out of `users`, and the
  // room id has no server name.
  const sovereign = hasSovereignCreators(version);
  const room: Room = {
    id: sovereign ? `!${randomId()}` : `!${randomId(14)}:${hs.name}`,
    version,
    timeline: [],
    state: new Map(),
    members: new Map(),
    changed: 0,
    listed,
    receipts: new Map(),
    typing: new Map(),
    typingChanged: 0,
  };
  hs.rooms.set(room.id, room);
  if (alias) hs.aliases.set(alias, room.id);
  try {
    open();
  } catch (refusal) {
    // Memberships are indexed by account outside the room too, so everybody who got as far as
    // being a member or invited has to be cleared there as well.
    hs.rooms.delete(room.id);
    hs.aliases.delete(alias);
    for (const userId of room.members.keys()) hs.memberships.get(userId)?.delete(room.id);
    throw refusal;
  }
  return room;

  function set(type: string, content: Json, stateKey = ''): void {
    addEvent(hs, room, { type, sender: creator, state_key: stateKey, content });
  }

  // The order matters: the creation event founds the room, the creator has to join before sending
  // more, and the power levels come before the state they govern.
  function open(): void {
    const { joinRule, guests, invite } = preset!;
    const creation = record(request.creation_content);
    const trusted = presetName === 'trusted_private_chat' ? invited : [];
    // The set removes people named both as additional creators and as trusted invitees.
    const partners = [...new Set([...texts(creation.additional_creators), ...trusted])];
    set('m.room.create', {
      ...creation,
      room_version: version,
      ...(sovereign && partners.length > 0 && { additional_creators: partners }),
    });
    changeMembership(hs, room, creator, creator, 'join');
    // The override replaces whole top-level entries. A given `events` map with one type in it
    // discards the other defaults of that map instead of being merged with them.
    set('m.room.power_levels', {
      ...firstLevels(sovereign ? [] : [creator, ...trusted], invite, sovereign),
      ...record(request.power_level_content_override),
    });
    if (alias) set('m.room.canonical_alias', { alias });
    const initial = list(request.initial_state).map(record);
    const usual = { join_rules: { join_rule: joinRule }, history_visibility: { history_visibility: 'shared' } };
    // A default is skipped if the request brings its own event of that type with an empty state
    // key, which avoids sending a value only to replace it.
    for (const [name, content] of Object.entries({
      ...usual,
      ...(guests && { guest_access: { guest_access: guests } }),
    }))
      if (!initial.some(({ type, state_key }) => type === `m.room.${name}` && !state_key))
        set(`m.room.${name}`, content);
    for (const event of initial) set(text(event.type), record(event.content), text(event.state_key));
    // Name and topic follow the initial state, so these fields win over events of the same type in
    // it.
    if (request.name) set('m.room.name', { name: text(request.name) });
    if (request.topic) set('m.room.topic', { topic: text(request.topic) });
    // Invitations go out last, when the room already has its name, rules and history setting.
    for (const userId of invited)
      changeMembership(hs, room, creator, userId, 'invite', { is_direct: request.is_direct });
  }
}

export function checkAlias(hs: Homeserver, alias: string): void {
  // The alias needs at least one character before the colon and must end in this server's name, so
  // those of other servers are refused.
  if (!/^#[^:\s]+:/.test(alias) || !alias.endsWith(`:${hs.name}`))
    throw new MatrixError(400, 'M_INVALID_PARAM', 'Invalid room alias');
}

/** The room that an id or an alias names. */
export function findRoom(hs: Homeserver, idOrAlias: string): Room {
  // Only aliases are looked up here; an id goes straight on to `roomOf`.
  const id = idOrAlias.startsWith('#') ? hs.aliases.get(idOrAlias) : idOrAlias;
  if (!id) throw new MatrixError(404, 'M_NOT_FOUND', `Room alias ${idOrAlias} not found`);
  return roomOf(hs, id);
}
