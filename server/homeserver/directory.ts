/*
 * Resolves, adds and removes room aliases and serves the searchable list of public rooms. Aliases
 * live in one map from name to room id, while being public is the `listed` flag on the room, so a
 * room can have either without the other. Reading an alias or a room's visibility needs no
 * sign-in; the changes do, and they also depend on the user's membership. A directory page is
 * built afresh from current room state for each request.
 */
import { type Context, Hono } from 'hono';
import { type Json, number, record, text } from '../../src/base/json';
import { forbidden, membershipOf, powers, stateEvent } from './authRules';
import { countPeople } from './channelModule';
import { joinedRoom, roomOf } from './events';
import { type Homeserver, MatrixError, type Room } from './homeserver';
import { checkAlias } from './rooms';
import { body, type Env, signedIn } from './session';

/**
 * Counts everyone with the given membership, the network's own accounts included, unlike
 * countPeople.
 */
export const countMembers = (room: Room, membership: string): number => {
  let count = 0;
  for (const { content } of room.members.values()) if (content.membership === membership) count += 1;
  return count;
};

function listing(room: Room, me: string): Json {
  // An empty or missing value becomes undefined, so the field disappears from the JSON answer.
  const of = (type: string, key: string) => text(stateEvent(room, type)?.content[key]) || undefined;
  return {
    room_id: room.id,
    name: of('m.room.name', 'name'),
    topic: of('m.room.topic', 'topic'),
    canonical_alias: of('m.room.canonical_alias', 'alias'),
    avatar_url: of('m.room.avatar', 'url'),
    join_rule: of('m.room.join_rules', 'join_rule'),
    room_type: of('m.room.create', 'type'),
    num_joined_members: countPeople(room, me),
    world_readable: of('m.room.history_visibility', 'history_visibility') === 'world_readable',
    guest_can_join: of('m.room.guest_access', 'guest_access') === 'can_join',
  };
}

/** One page of the public directory, the largest rooms first; `since`, its pagination token, is an offset. */
function publicRooms(hs: Homeserver, me: string, { limit, since, filter }: Json): Json {
  // An empty term is contained in every text and thus lets all listed rooms through.
  const term = text(record(filter).generic_search_term).toLowerCase();
  const rooms = [...hs.rooms.values()]
    .filter(({ listed }) => listed)
    .map((room) => listing(room, me))
    .filter(({ name, topic, canonical_alias }) =>
      [name, topic, canonical_alias].some((value) => text(value).toLowerCase().includes(term)),
    )
    .sort((a, b) => number(b.num_joined_members) - number(a.num_joined_members));
  // A missing or unreadable token starts at 0, and a limit that is missing or not positive becomes
  // 100. With 250 rooms and since "200", the page holds rooms 200 to 249, has no next_batch and
  // gives prev_batch "100"; from "50" the previous page would start below zero, so it is set to
  // "0".
  const start = Number(since) || 0;
  const end = start + (number(limit) > 0 ? number(limit) : 100);
  return {
    chunk: rooms.slice(start, end),
    total_room_count_estimate: rooms.length,
    ...(end < rooms.length && { next_batch: String(end) }),
    ...(start > 0 && { prev_batch: String(Math.max(0, start - (end - start))) }),
  };
}

/** Room aliases and the public room directory. */
export function directory(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  const alias = '/_matrix/client/v3/directory/room/:alias';
  const visibility = '/_matrix/client/v3/directory/list/room/:room';
  // The route's alias resolved to its room, or a 404 when nobody has taken it.
  const named = (c: Context<Env>): Room => {
    const roomId = hs.aliases.get(c.req.param('alias') ?? '');
    if (!roomId) throw new MatrixError(404, 'M_NOT_FOUND', `Room alias ${c.req.param('alias')} not found`);
    return roomOf(hs, roomId);
  };
  // Deleting an alias and publishing a room both ask for the level that setting the canonical
  // alias needs, although neither sends that event. Someone who has left the room is refused
  // whatever their level.
  const mayName = (room: Room, userId: string): boolean => {
    const power = powers(room);
    return membershipOf(room, userId) === 'join' && power.of(userId) >= power.toSend('m.room.canonical_alias', true);
  };

  return new Hono<Env>()
    .get(alias, (c) => c.json({ room_id: named(c).id, servers: [hs.name] }))
    .put(alias, known, async (c) => {
      // Any joined member may add an alias; the power level matters only for removing one.
      const room = joinedRoom(hs, text((await body(c)).room_id), c.var.account.userId);
      checkAlias(hs, c.req.param('alias'));
      // An alias in use is refused even when it already points to this room, so repeating the
      // request gives a 409.
      if (hs.aliases.has(c.req.param('alias')))
        throw new MatrixError(409, 'M_UNKNOWN', `Room alias ${c.req.param('alias')} already exists`);
      hs.aliases.set(c.req.param('alias'), room.id);
      return c.json({});
    })
    .delete(alias, known, (c) => {
      // The alias is resolved first, so an unknown one gives a 404 and not a refusal.
      if (!mayName(named(c), c.var.account.userId)) throw forbidden("You don't have permission to delete the alias.");
      hs.aliases.delete(c.req.param('alias'));
      return c.json({});
    })
    .get('/_matrix/client/v3/rooms/:room/aliases', known, (c) => {
      const room = joinedRoom(hs, c.req.param('room'), c.var.account.userId);
      // The map leads only from alias to room, so finding a room's names means going through all
      // of it.
      return c.json({ aliases: [...hs.aliases].filter(([, roomId]) => roomId === room.id).map(([name]) => name) });
    })
    .get(visibility, (c) => c.json({ visibility: roomOf(hs, c.req.param('room')).listed ? 'public' : 'private' }))
    .put(visibility, known, async (c) => {
      const room = roomOf(hs, c.req.param('room'));
      // The default applies only when the field is absent; null is refused as invalid.
      const { visibility: wanted = 'public' } = await body(c);
      if (wanted !== 'public' && wanted !== 'private')
        throw new MatrixError(400, 'M_INVALID_PARAM', 'Invalid visibility');
      if (!mayName(room, c.var.account.userId)) throw forbidden('You are not allowed to publish this room');
      room.listed = wanted === 'public';
      return c.json({});
    })
    .get('/_matrix/client/v3/publicRooms', known, (c) => {
      const { limit, since } = c.req.query();
      // Query values are text, so the limit is converted here; `since` is converted in
      // publicRooms. This form has no search filter.
      return c.json(publicRooms(hs, c.var.account.userId, { limit: Number(limit), since }));
    })
    .post('/_matrix/client/v3/publicRooms', known, async (c) =>
      c.json(publicRooms(hs, c.var.account.userId, await body(c))),
    );
}
