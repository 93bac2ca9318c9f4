/*
 * Serves the routes that create rooms and change who is in them. The handlers check what depends
 * on the target's present membership, and `changeMembership` then makes the change for an acting
 * user and a target user, who are the same person when joining or leaving. Forgetting a room is
 * different: it leaves the room's own member list alone and only moves the user's record of it.
 */
import { type Context, Hono } from 'hono';
import { type Json, text } from '../../src/base/json';
import { badState, forbidden, membershipOf } from './authRules';
import { roomOf } from './events';
import { type Homeserver, MatrixError } from './homeserver';
import { changeMembership, createRoom, findRoom } from './rooms';
import { body, type Env, signedIn } from './session';

const userIn = (request: Json): string => {
  if (typeof request.user_id !== 'string') throw new MatrixError(400, 'M_MISSING_PARAM', 'Missing user_id');
  return request.user_id;
};

/** Creating, joining and leaving rooms; inviting, kicking and banning. */
export function membership(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  const join = async (c: Context<Env>) => {
    const { userId } = c.var.account;
    const room = findRoom(hs, c.req.param('room') ?? '');
    // Somebody must still be joined, or nobody can enter, not even with an invitation; the answer
    // is the one for a room that no known server can provide.
    if (![...room.members.values()].some(({ content }) => content.membership === 'join')) {
      const error = "Can't join remote room because no servers that are in the room have been provided.";
      throw new MatrixError(404, 'M_UNKNOWN', error);
    }
    changeMembership(hs, room, userId, userId, 'join', await body(c));
    return c.json({ room_id: room.id });
  };

  return new Hono<Env>()
    .post('/_matrix/client/v3/createRoom', known, async (c) =>
      c.json({ room_id: createRoom(hs, c.var.account, await body(c)).id }),
    )
    .get('/_matrix/client/v3/joined_rooms', known, (c) => {
      // Pairs of room id and member event; a user without any gives an empty list.
      const mine = [...(hs.memberships.get(c.var.account.userId) ?? [])];
      return c.json({
        joined_rooms: mine.filter(([, event]) => event.content.membership === 'join').map(([id]) => id),
      });
    })
    .post('/_matrix/client/v3/join/:room', known, join)
    .post('/_matrix/client/v3/rooms/:room/join', known, join)
    .post('/_matrix/client/v3/rooms/:room/leave', known, async (c) => {
      const { userId } = c.var.account;
      changeMembership(hs, roomOf(hs, c.req.param('room')), userId, userId, 'leave', await body(c));
      return c.json({});
    })
    .post('/_matrix/client/v3/rooms/:room/forget', known, (c) => {
      const { userId } = c.var.account;
      const room = roomOf(hs, c.req.param('room'));
      // Only a room that the user is out of can be forgotten. A banned user passes this check.
      if (['join', 'invite'].includes(membershipOf(room, userId)))
        throw new MatrixError(400, 'M_UNKNOWN', `User ${userId} is in room ${room.id}`);
      const member = room.members.get(userId);
      // Builds a new map from the old one plus this room, so the previous map is not altered. For
      // the first forgotten room, `new Map(undefined)` is simply empty.
      if (member) hs.forgotten.set(userId, new Map(hs.forgotten.get(userId)).set(room.id, member));
      hs.memberships.get(userId)?.delete(room.id);
      return c.json({});
    })
    .post('/_matrix/client/v3/rooms/:room/:act{invite|kick|ban|unban}', known, async (c) => {
      const { act, room: roomId } = c.req.param();
      const request = await body(c);
      const userId = userIn(request);
      const room = roomOf(hs, roomId);
      // The target's membership before the change, on which the next three checks rest.
      const was = membershipOf(room, userId);
      // Unbanning and kicking both end in "leave", so these checks keep them apart: without the
      // next one, a kick would lift a ban.
      if (act === 'unban' && was !== 'ban') throw badState('Cannot unban user who was not banned');
      if (act === 'kick' && was === 'ban') throw badState('Cannot kick user who was banned');
      if (act === 'kick' && was === 'leave') throw forbidden('The target user is not in the room');
      // "invite" and "ban" are memberships themselves; "kick" and "unban" become "leave". Only the
      // reason is taken over from the body, so a client cannot add other fields to the member
      // event.
      changeMembership(hs, room, c.var.account.userId, userId, act === 'invite' || act === 'ban' ? act : 'leave', {
        reason: text(request.reason),
      });
      return c.json({});
    });
}
