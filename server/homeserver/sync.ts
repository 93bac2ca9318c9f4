/*
 * Answers the sync request of Matrix clients as a long poll. One growing counter, `hs.position`,
 * orders all changes, and the token a client sends back is the position up to which it was told.
 * `sync` reads the query and calls `answer`, which collects rooms, presence, account data and
 * device news after that position. If nothing in it counts as news, the loop waits for a change
 * and builds the answer anew from the stored data.
 */
import { Hono } from 'hono';
import { type Json, number, record, text, texts } from '../../src/base/json';
import { storedFilter } from './accountData';
import { lastJoin, membershipOf, stateEvent } from './authRules';
import { shareRoom } from './deviceLists';
import { countMembers } from './directory';
import {
  asOf,
  clientEvent,
  fromToken,
  hasBlocked,
  indexAfter,
  membersOf,
  passes,
  readableBy,
  stateAsOf,
  toToken,
} from './history';
import { type Account, type Device, type Homeserver, MatrixError, type Room, type StoredEvent } from './homeserver';
import { deviceSync } from './keys';
import { presenceContent, syncEnds, syncPresence } from './presence';
import { unreadCounts } from './push';
import { ephemeral, readUpTo } from './receipts';
import { type Env, signedIn } from './session';

/**
 * Caps the timeout a client may ask for, and is also the span given to `syncEnds` when a request
 * begins.
 */
const LONGEST_WAIT_MS = 60_000;
const HEROES = 5;

/** The stripped state that comes with an invitation: event types without their `m.room.` prefix. */
const INVITE_STATE = ['create', 'join_rules', 'canonical_alias', 'avatar', 'name', 'topic', 'encryption'];

/** One sync request. */
interface SyncRequest {
  hs: Homeserver;
  account: Account;
  device: Device;
  /** The position in the sync token; 0 for an initial sync. */
  since: number;
  /**
   * Sends complete state, also for joined rooms without changes, and makes the request return at
   * once instead of waiting.
   */
  fullState: boolean;
  filter: Json;
  /**
   * Read from the server's clock anew for each attempt, so it is current even after a long wait.
   */
  now: number;
}

const eventsOf = (events: unknown[]) => ({ events });

/** The newest events after `since` that the filter lets through, and whether older ones were left out. */
function newest(request: SyncRequest, room: Room, since: number, until: number) {
  const filter = record(record(request.filter.room).timeline);
  // 10 stands in for a limit the filter does not give, and 1000 is the most. With a limit of 0 no
  // event is returned, but the first one that fits still makes the result limited.
  const limit = Math.min(number(filter.limit, 10), 1000);
  const fits = passes(filter);
  const readable = readableBy(room, request.account);
  const events: StoredEvent[] = [];
  // Walks back from the last event at or before `until`. As the timeline is in order of position,
  // the first event at or before `since` ends the search.
  for (let index = indexAfter(room.timeline, until) - 1; index >= 0; index--) {
    const event = room.timeline[index]!;
    if (event.position <= since) break;
    if (!fits(event) || !readable(event)) continue;
    // Only one more fitting event proves that something was left out. With a limit of 2, three
    // fitting events give the newest two and `limited`; exactly two let the loop run out, and the
    // result is not limited.
    if (events.length === limit) return { events: events.reverse(), limited: true };
    events.push(event);
  }
  return { events: events.reverse(), limited: false };
}

/** The members from whose names a client makes up the name of a room that has none. */
function heroes(room: Room, userId: string): string[] {
  // With a name or an alias no heroes are needed, and `roomHistory` then adds no member events for
  // them either.
  if (stateEvent(room, 'm.room.name')?.content.name || stateEvent(room, 'm.room.canonical_alias')?.content.alias)
    return [];
  const others = [...room.members].filter(([id]) => id !== userId);
  const present = others.filter(([, { content }]) => content.membership === 'join' || content.membership === 'invite');
  // When all others have left, those who left stand in, so that the client can still name the room
  // after them.
  return (present.length ? present : others).slice(0, HEROES).map(([id]) => id);
}

/** Timeline and state of a room from `since` up to `until`; everything when `since` is 0. */
function roomHistory(request: SyncRequest, room: Room, since: number, until: number) {
  const { hs, account, device, filter, fullState, now } = request;
  const shown = (event: StoredEvent) => clientEvent(hs, event, { userId: account.userId, deviceId: device.id }, now);
  const { events, limited } = newest(request, room, since, until);
  // The position just before the first event shown: if that event is at 41, state is given as of
  // 40 and `prev_batch` points to 40, so scrolling back neither skips nor repeats it. Without
  // events, state is that at `until`.
  const start = events.length ? events[0]!.position - 1 : until;
  const stateFilter = record(record(filter.room).state);
  const lazy = stateFilter.lazy_load_members === true;
  const complete = since === 0 || fullState;
  // A client that gets the room anew also needs its own membership and the heroes' names, even if
  // none of them wrote anything shown.
  const others = complete ? [account.userId, ...heroes(room, account.userId)] : [];
  const members = lazy ? membersOf(room, events, start, others) : [];
  const isMissing = (event: StoredEvent) =>
    // After a gap no member event is lazy: a client has no other way to learn who joined or left meanwhile.
    complete ? !(lazy && event.type === 'm.room.member') : event.position > since;
  // Without a gap, an incremental answer adds no state here. After a gap from 20 to 40 it holds
  // the state events in force at 40 that are newer than 20. An event may be in both `state` and
  // `members`; the `Set` below removes the double.
  const state = complete || limited ? stateAsOf(room, start).filter(isMissing) : [];
  return {
    events,
    parts: {
      timeline: { events: events.map(shown), limited, prev_batch: toToken(start) },
      state: eventsOf([...new Set([...state, ...members])].filter(passes(stateFilter)).map(shown)),
    },
  };
}

/**
 * Entries set after `since`, without their positions. Serves both the account's own data and the
 * data it keeps for one room.
 */
const newData = (data: Account['accountData'] | undefined, since: number) =>
  [...(data ?? [])].filter(([, { position }]) => position > since).map(([type, { content }]) => ({ type, content }));

/**
 * Gives undefined when there is nothing to tell, which keeps the room out of the answer and lets
 * the request go on waiting.
 */
function joinedRoom(request: SyncRequest, room: Room): Json | undefined {
  const { hs, account, fullState, filter } = request;
  const { userId } = account;
  // Looks at the membership as it was at the token. With a token at 50 and a join at 60 the client
  // knows nothing of the room, so `since` becomes 0 here and the room is sent as in a first sync.
  const entered = asOf(room.members.get(userId), request.since)?.content.membership !== 'join';
  const since = entered ? 0 : request.since;
  const data = newData(account.roomAccountData.get(room.id), since);
  // Spares building the history of a room in which nothing has changed.
  if (room.changed <= since && !data.length && !fullState) return;
  const { events, parts } = roomHistory(request, room, since, hs.position);
  const fleeting = ephemeral(room, userId, since);
  const anew = since === 0 || fullState || parts.timeline.limited;
  // What changed may be the private receipt of somebody else, or words of a blocked person.
  if (!anew && ![events, fleeting, data].some(({ length }) => length)) return;
  // Member counts and heroes change only with member events, so otherwise the summary stays empty.
  const moved = anew || events.some(({ type }) => type === 'm.room.member');
  // The client may hold a timeline from an earlier stay. Marking this one as limited tells it that
  // the two do not join up.
  if (entered && request.since > 0) parts.timeline.limited = true;
  const called = moved ? heroes(room, userId) : [];
  return {
    ...parts,
    ephemeral: eventsOf(fleeting.filter(passes(record(record(filter.room).ephemeral)))),
    account_data: eventsOf(data.filter(passes(record(record(filter.room).account_data)))),
    unread_notifications: unreadCounts(account, room, readUpTo(hs, room, userId)),
    summary: moved
      ? {
          ...(called.length > 0 && { 'm.heroes': called }),
          'm.joined_member_count': countMembers(room, 'join'),
          'm.invited_member_count': countMembers(room, 'invite'),
        }
      : {},
  };
}

/**
 * Serves whoever is neither joined nor invited. The history ends at their own member event, so
 * nothing said afterwards is included.
 */
function leftRoom(request: SyncRequest, room: Room, member: StoredEvent): Json | undefined {
  const { since, account, filter } = request;
  const own = member.sender === account.userId && member.content.membership === 'leave';
  // An incremental sync tells of a departure once, when it is newer than the token. A first sync
  // leaves out rooms the user left by their own choice unless the filter asks for them, but still
  // reports a kick or a ban.
  if (since > 0 ? member.position <= since : own && record(filter.room).include_leave !== true) return;
  const { parts } = roomHistory(request, room, since, member.position);
  // Without an earlier join, as after a declined invitation, the room's state is held back.
  return lastJoin(member) ? parts : { ...parts, state: eventsOf([]) };
}

function invitedRoom({ since, account }: SyncRequest, room: Room, member: StoredEvent): Json | undefined {
  // An invitation is sent once, when it is newer than the token, and not at all if it comes from
  // somebody the account has blocked.
  if (member.position <= since || hasBlocked(account, member.sender)) return;
  const state = INVITE_STATE.flatMap((name) => stateEvent(room, `m.room.${name}`) ?? []);
  // The first is the member event of whoever invited, which lets the client show them; the second
  // is the invitation itself.
  const people = [room.members.get(member.sender), room.members.get(account.userId)].flatMap((event) => event ?? []);
  const stripped = [...state, ...people].map(({ type, sender, state_key, content }) => ({
    type,
    sender,
    state_key,
    content,
    // Of the stripped events only the invitation keeps its time stamp, which tells when it was made.
    ...(state_key === account.userId && { origin_server_ts: member.origin_server_ts }),
  }));
  return { invite_state: eventsOf(stripped) };
}

function roomsOf(request: SyncRequest) {
  const { hs, account, filter } = request;
  const { rooms: only, not_rooms: never } = record(filter.room);
  const join: Record<string, Json> = {};
  const invite: Record<string, Json> = {};
  const leave: Record<string, Json> = {};
  const mine = hs.memberships.get(account.userId) ?? [];
  // Forgotten rooms count only in an incremental sync, so that a client which still shows one
  // learns of the departure. A first sync does not bring them up.
  const forgotten = request.since > 0 && hs.forgotten.get(account.userId);
  // `mine` comes last in the merged map, so a current membership wins over a forgotten one of the
  // same room.
  for (const [roomId, member] of forgotten ? new Map([...forgotten, ...mine]) : mine) {
    // Without a `rooms` list every room passes, while an empty list lets none through. `not_rooms`
    // excludes even a room that `rooms` names.
    if ((Array.isArray(only) && !only.includes(roomId)) || texts(never).includes(roomId)) continue;
    const room = hs.rooms.get(roomId)!;
    const membership = membershipOf(room, account.userId);
    const [section, answer] =
      membership === 'join'
        ? [join, joinedRoom(request, room)]
        : membership === 'invite'
          ? [invite, invitedRoom(request, room, member)]
          : [leave, leftRoom(request, room, member)];
    // Rooms without an answer get no key, since `answer` takes the number of keys as the sign of
    // news.
    if (answer) section[roomId] = answer;
  }
  return { join, invite, leave };
}

/** Presence that changed, and that of people with whom the account has just begun to share a room. */
function presenceEvents({ hs, account, since, now }: SyncRequest, rooms: Record<string, Json>) {
  const met = new Set<string>();
  for (const roomId of Object.keys(rooms)) {
    const { members } = hs.rooms.get(roomId)!;
    // If the account's own member event is new, everybody in the room counts as met; otherwise
    // only those whose member event is newer than the token.
    const entered = (members.get(account.userId)?.position ?? 0) > since;
    for (const [userId, { position }] of members) if (entered || position > since) met.add(userId);
  }
  return [...hs.presence]
    .filter(([userId, { presence, position }]) => {
      // In a first sync nothing counts as changed. Everybody who is not offline is sent instead,
      // through `present`.
      const changed = since > 0 && position > since;
      const present = presence !== 'offline' && (since === 0 || met.has(userId));
      return (changed || present) && (userId === account.userId || shareRoom(hs, userId, account.userId));
    })
    .map(([sender, presence]) => ({ type: 'm.presence', sender, content: presenceContent(presence, now) }));
}

/** The sync response; without `news` the request goes on waiting. */
function answer(request: SyncRequest): { response: Json; news: boolean } {
  const { hs, account, device, since, filter } = request;
  const rooms = roomsOf(request);
  const presence = presenceEvents(request, rooms.join).filter(passes(record(filter.presence)));
  const data = newData(account.accountData, since).filter(passes(record(filter.account_data)));
  const devices = deviceSync(hs, account, device, since);
  const lists = record(devices.device_lists);
  // Only these parts end the wait. Anything else that `deviceSync` returns goes into the response
  // but does not count as news.
  const news =
    [rooms.join, rooms.invite, rooms.leave].some((section) => Object.keys(section).length > 0) ||
    [presence, data, record(devices.to_device).events, lists.changed, lists.left].some(
      (part) => Array.isArray(part) && part.length > 0,
    );
  // Nothing is awaited while the answer is built, so `hs.position` cannot move meanwhile, and the
  // next token covers just what was looked at.
  return {
    news,
    response: {
      next_batch: toToken(hs.position),
      rooms,
      presence: eventsOf(presence),
      account_data: eventsOf(data),
      ...devices,
    },
  };
}

function readFilter(hs: Homeserver, account: Account, value?: string): Json {
  if (!value) return {};
  // The parameter holds either the filter itself as JSON, which starts with a brace, or the id of
  // one stored before.
  if (!value.startsWith('{')) return storedFilter(hs, account, value);
  try {
    return record(JSON.parse(value));
  } catch {
    throw new MatrixError(400, 'M_NOT_JSON', 'Invalid filter JSON');
  }
}

export function sync(hs: Homeserver): Hono<Env> {
  return new Hono<Env>().get('/_matrix/client/v3/sync', signedIn(hs), async (c) => {
    const { account, device } = c.var;
    const { since, filter, full_state, set_presence, timeout } = c.req.query();
    const position = since ? fromToken(since) : 0;
    const request = {
      hs,
      account,
      device,
      // A token from the future is of other data, and gets everything anew.
      since: position > hs.position ? 0 : position,
      fullState: full_state === 'true',
      filter: readFilter(hs, account, filter),
    };
    // Comes after the filter was read, so a request refused for a bad filter leaves presence as it
    // was.
    syncPresence(hs, account.userId, text(set_presence) || undefined);
    syncEnds(hs, account.userId, LONGEST_WAIT_MS);
    // The client's timeout runs in real time, not on the clock that tests move.
    const end = performance.now() + Math.min(Number(timeout) || 0, LONGEST_WAIT_MS);
    const gone = c.req.raw.signal;
    try {
      // Nothing is awaited between building an answer and calling `hs.change`, so no change can
      // slip by unnoticed. A change that does not concern this account only leads to another round
      // with the time that is left.
      for (;;) {
        const left = end - performance.now();
        const { response, news } = answer({ ...request, now: hs.clock.now() });
        // A first sync and one with full state return at once, even when empty. The others also
        // return when time is up or the client has gone.
        if (news || !request.since || request.fullState || left <= 0 || gone.aborted) return c.json(response);
        await hs.change(left, gone);
      }
    } finally {
      // Runs on every way out, also after an error, so that a request that has ended is not taken
      // for one still waiting.
      syncEnds(hs, account.userId);
    }
  });
}
