/*
 * Serves the client routes that send events and that read a room's timeline, state, members and
 * relations. Writing handlers pass the request to `sendEvent`; reading ones first find the room as
 * the account may see it, then select events and render them through `shown`. Positions in the
 * server's event order tie the reading together: tokens encode them, `page` walks by them, and
 * `lastSeen` caps state for those who have left.
 */
import { type Context, Hono } from 'hono';
import { type Json, record } from '../../src/base/json';
import { membershipOf } from './authRules';
import { joinedRoom, roomSeenBy, sendEvent } from './events';
import { asOf, clientEvent, fromToken, indexAfter, membersOf, passes, readableBy, stateAsOf, toToken } from './history';
import { type Account, type Homeserver, MatrixError, type Room, type StoredEvent } from './homeserver';
import { body, type Env, signedIn } from './session';

const notFound = () => new MatrixError(404, 'M_NOT_FOUND', 'Event not found.');

/** The position up to which the account may see the room's state: the newest, or that of its leaving. */
const lastSeen = (room: Room, { userId }: Account): number =>
  membershipOf(room, userId) === 'join'
    ? Number.POSITIVE_INFINITY
    : (room.members.get(userId)?.position ?? Number.POSITIVE_INFINITY);

/**
 * A missing or empty parameter gives an empty object, so callers can treat it as a filter without
 * conditions.
 */
function jsonQuery(c: Context, name: string): Json {
  const value = c.req.query(name);
  if (!value) return {};
  try {
    return record(JSON.parse(value));
  } catch {
    throw new MatrixError(400, 'M_NOT_JSON', `Unable to parse ${name}`);
  }
}

/**
 * Too large a limit is lowered without complaint, 5000 becoming 1000 where `most` is 1000, while
 * fractions, negative numbers and words are refused.
 */
const limitOf = (c: Context, normal: number, most: number): number => {
  const limit = Number(c.req.query('limit') ?? normal);
  if (!Number.isInteger(limit) || limit < 0) throw new MatrixError(400, 'M_INVALID_PARAM', 'Invalid limit');
  return Math.min(limit, most);
};

/**
 * One page of pagination: up to `limit` wanted events from `position` back or forth, and the token of the next page if
 * there may be one.
 */
function page(
  events: StoredEvent[],
  position: number,
  back: boolean,
  limit: number,
  wanted: (event: StoredEvent) => boolean,
) {
  const chunk: StoredEvent[] = [];
  const step = back ? -1 : 1;
  // Going back starts one place before where going forth would, so the two directions from one
  // position never share an event.
  let index = indexAfter(events, position) - (back ? 1 : 0);
  // Only wanted events count towards the limit, so a page with a rare filter may walk far through
  // the list.
  for (; index >= 0 && index < events.length && chunk.length < limit; index += step) {
    const event = events[index]!;
    if (wanted(event)) chunk.push(event);
  }
  // The index now rests on the first event not looked at, or outside the list when nothing is
  // left, and then there is no token. With that event at position 8 the token holds 8 going back
  // and 7 going forth, so that the next page begins with it either way.
  const next = events[index];
  const end = next && toToken(back ? next.position : next.position - 1);
  return { chunk, end };
}

/** Sending events, and reading a room's timeline, state and relations. */
export function roomEvents(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  // Viewer and time are read once per call, so all events rendered by one returned function share
  // the same moment.
  const shown = (c: Context<Env>) => {
    const viewer = { userId: c.var.account.userId, deviceId: c.var.device.id };
    const now = hs.clock.now();
    return (event: StoredEvent) => clientEvent(hs, event, viewer, now);
  };
  const roomFor = (c: Context<Env>) => roomSeenBy(hs, c.req.param('room') ?? '', c.var.account);
  // An unknown event, one of another room and one hidden from the account all get the same answer,
  // which does not reveal that a hidden event exists.
  const readableEvent = (c: Context<Env>, room: Room): StoredEvent => {
    const event = hs.events.get(c.req.param('event') ?? '');
    if (event?.room_id !== room.id || !readableBy(room, c.var.account)(event)) throw notFound();
    return event;
  };
  // State is keyed by type and state key, joined by a line break; a route without a key reads the
  // empty one. Someone who left gets the value as of their leaving, not the current one.
  const readState = (c: Context<Env>) => {
    const room = roomFor(c);
    const entry = room.state.get(`${c.req.param('type')}\n${c.req.param('key') ?? ''}`);
    const event = asOf(entry, lastSeen(room, c.var.account));
    if (!event) throw notFound();
    return c.json(c.req.query('format') === 'event' ? shown(c)(event) : event.content);
  };
  const writeState = async (c: Context<Env>) => {
    const { account, device } = c.var;
    const { room: roomId = '', type = '', key = '' } = c.req.param() as Record<string, string>;
    const event = sendEvent(hs, { account, device, roomId, type, content: await body(c), stateKey: key });
    return c.json({ event_id: event.event_id });
  };
  const relations = (c: Context<Env>) => {
    const room = roomFor(c);
    const parent = readableEvent(c, room);
    const { relType, eventType } = c.req.param() as Record<string, string | undefined>;
    // Everything but `f` means newest first here, whereas `/messages` goes forward when the
    // direction is missing.
    const back = c.req.query('dir') !== 'f';
    const from = c.req.query('from');
    const readable = readableBy(room, c.var.account);
    const { chunk, end } = page(
      hs.relations.get(parent.event_id) ?? [],
      from ? fromToken(from) : back ? hs.position : 0,
      back,
      limitOf(c, 5, 1000),
      (event) =>
        readable(event) &&
        (!relType || record(event.content['m.relates_to']).rel_type === relType) &&
        (!eventType || event.type === eventType),
    );
    return c.json({ chunk: chunk.map(shown(c)), ...(end && { next_batch: end }), ...(from && { prev_batch: from }) });
  };

  const at = '/_matrix/client/v3/rooms/:room';
  const related = '/_matrix/client/v1/rooms/:room/relations/:event';
  return new Hono<Env>()
    .put(`${at}/send/:type/:txn`, known, async (c) => {
      const { account, device } = c.var;
      const { room: roomId, type, txn: txnId } = c.req.param();
      const event = sendEvent(hs, { account, device, roomId, type, content: await body(c), txnId });
      return c.json({ event_id: event.event_id });
    })
    .put(`${at}/redact/:event/:txn`, known, async (c) => {
      const { account, device } = c.var;
      const { room: roomId, event: redacts, txn: txnId } = c.req.param();
      // `redacts` comes last so that the event named in the path wins over one in the body.
      const content = { ...(await body(c)), redacts };
      const event = sendEvent(hs, { account, device, roomId, type: 'm.room.redaction', content, txnId });
      return c.json({ event_id: event.event_id });
    })
    .on('PUT', [`${at}/state/:type`, `${at}/state/:type/`, `${at}/state/:type/:key`], known, writeState)
    .on('GET', [`${at}/state/:type`, `${at}/state/:type/`, `${at}/state/:type/:key`], known, readState)
    .get(`${at}/state`, known, (c) => {
      const room = roomFor(c);
      return c.json(stateAsOf(room, lastSeen(room, c.var.account)).map(shown(c)));
    })
    .get(`${at}/event/:event`, known, (c) => c.json(shown(c)(readableEvent(c, roomFor(c)))))
    .get(`${at}/members`, known, (c) => {
      const room = roomFor(c);
      const { at: token, membership, not_membership: not } = c.req.query();
      // The earlier bound wins: a token for position 40 from someone who left at 30 shows the
      // members as of 30.
      const position = Math.min(token ? fromToken(token) : Number.POSITIVE_INFINITY, lastSeen(room, c.var.account));
      // The map holds the latest membership of each person, from which `asOf` goes back to the one
      // valid at the position; people without one by then drop out.
      const members = [...room.members.values()]
        .flatMap((latest) => asOf(latest, position) ?? [])
        .filter(
          ({ content }) => (!membership || content.membership === membership) && (!not || content.membership !== not),
        );
      return c.json({ chunk: members.map(shown(c)) });
    })
    .get(`${at}/joined_members`, known, (c) => {
      // Unlike `/members`, this asks for current membership, so those who have left are refused.
      const room = joinedRoom(hs, c.req.param('room'), c.var.account.userId);
      const joined = [...room.members].filter(([, { content }]) => content.membership === 'join');
      return c.json({
        joined: Object.fromEntries(
          joined.map(([userId, { content }]) => [
            userId,
            { display_name: content.displayname ?? null, avatar_url: content.avatar_url ?? null },
          ]),
        ),
      });
    })
    .get(`${at}/messages`, known, (c) => {
      const room = roomFor(c);
      const { from, to, dir } = c.req.query();
      if (dir && dir !== 'b' && dir !== 'f') throw new MatrixError(400, 'M_INVALID_PARAM', "Invalid 'dir'");
      const back = dir === 'b';
      const start = from ? fromToken(from) : back ? hs.position : 0;
      const border = to ? fromToken(to) : back ? Number.NEGATIVE_INFINITY : Number.POSITIVE_INFINITY;
      const filter = jsonQuery(c, 'filter');
      const readable = readableBy(room, c.var.account);
      const fits = passes(filter);
      // With a border at 20, going back leaves out the event at 20 and going forth includes it.
      const inside = (event: StoredEvent) => (back ? event.position > border : event.position <= border);
      const { chunk, end } = page(
        room.timeline,
        start,
        back,
        limitOf(c, 10, 1000),
        (event) => inside(event) && fits(event) && readable(event),
      );
      // With lazy loading the answer carries the memberships that belong to this chunk, again no
      // newer than the account may see.
      const members = filter.lazy_load_members ? membersOf(room, chunk, lastSeen(room, c.var.account)) : [];
      return c.json({
        chunk: chunk.map(shown(c)),
        start: toToken(start),
        ...(end && { end }),
        ...(members.length > 0 && { state: members.map(shown(c)) }),
      });
    })
    .get(`${at}/context/:event`, known, (c) => {
      const room = roomFor(c);
      const event = readableEvent(c, room);
      const filter = jsonQuery(c, 'filter');
      const limit = limitOf(c, 10, 1000);
      const readable = readableBy(room, c.var.account);
      const fits = passes(filter);
      const wanted = (other: StoredEvent) => fits(other) && readable(other);
      // The limit is shared between both sides, the odd one going to the later events: 5 gives 2
      // before and 3 after. Starting one position lower keeps the event itself out of
      // `events_before`.
      const before = page(room.timeline, event.position - 1, true, Math.floor(limit / 2), wanted);
      const after = page(room.timeline, event.position, false, Math.ceil(limit / 2), wanted);
      // The state below is that after the newest event returned, which is the requested event when
      // nothing follows it.
      const last = after.chunk.at(-1) ?? event;
      const around = [event, ...before.chunk, ...after.chunk];
      // Lazy loading swaps the full member list for the memberships that concern the events shown.
      const state = filter.lazy_load_members
        ? [
            ...stateAsOf(room, last.position).filter(({ type }) => type !== 'm.room.member'),
            ...membersOf(room, around, last.position),
          ]
        : stateAsOf(room, last.position);
      // When nothing earlier is left, `start` becomes the token of position 0, so the field is
      // present in either case.
      return c.json({
        event: shown(c)(event),
        events_before: before.chunk.map(shown(c)),
        events_after: after.chunk.map(shown(c)),
        state: state.map(shown(c)),
        start: before.end ?? toToken(0),
        end: toToken(last.position),
      });
    })
    .on('GET', [related, `${related}/:relType`, `${related}/:relType/:eventType`], known, relations);
}
