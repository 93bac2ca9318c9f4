/*
 * Holds back events that a client sends with a delay, then sends them when the time is up or when
 * asked to. A request with a delay is stored in a map per homeserver and answered with an id; one
 * without falls through to the routes mounted later. The clock's timers and the `send` action both
 * end in the same delivery step, which records the outcome on the entry. `end` separates the two
 * states: an entry without it is scheduled, one with it is finalised and can't be changed any
 * more.
 */
import { type Context, Hono } from 'hono';
import { DAY } from '../../src/base/calendar';
import { type Json, text } from '../../src/base/json';
import { saved } from '../saved';
import { askProduct } from './askProduct';
import { membershipOf } from './authRules';
import { randomId, roomOf, sendEvent } from './events';
import { type Account, type Homeserver, MatrixError } from './homeserver';
import { body, type Env, signedIn } from './session';

const PARAMETER = 'org.matrix.msc4140.delay';
const LONGEST_DELAY = 30 * DAY;
const PAGE = 100;

/**
 * `stateKey` is undefined for messages and a string, possibly empty, for state events.
 */
interface Delayed {
  id: string;
  account: Account;
  roomId: string;
  type: string;
  stateKey?: string;
  content: Json;
  delay: number;
  /** When the delay began, or was last restarted. */
  since: number;
  /** How it ended, in the format of the list's response. */
  end?: {
    outcome: 'send' | 'cancel';
    reason: 'error' | 'action' | 'delay';
    origin_server_ts: number;
    event_id?: string;
    error?: Json;
  };
}

/**
 * Ended entries stay in the map because the list reports them as finalised. The map keeps the
 * order of scheduling, which the offsets of the list's pages rely on.
 */
const delayedOf = saved('delayedEvents', (_hs: Homeserver) => new Map<string, Delayed>());

/** Sends the event as its owner. When the room refuses it, it ends as cancelled, with that error. */
function deliver(hs: Homeserver, event: Delayed, reason: 'action' | 'delay'): void {
  const { account, roomId, type, stateKey, content } = event;
  try {
    const sent = sendEvent(hs, { account, roomId, type, stateKey, content });
    event.end = { outcome: 'send', reason, origin_server_ts: sent.origin_server_ts, event_id: sent.event_id };
  } catch (error) {
    // Only a MatrixError is taken as a refusal and recorded; other errors are passed on and leave
    // `end` unset.
    if (!(error instanceof MatrixError)) throw error;
    event.end = { outcome: 'cancel', reason: 'error', origin_server_ts: hs.clock.now(), error: error.body };
  }
}

const ACTIONS = new Map<string, (hs: Homeserver, event: Delayed) => void>([
  ['send', (hs, event) => deliver(hs, event, 'action')],
  [
    'cancel',
    (hs, event) => {
      event.end = { outcome: 'cancel', reason: 'action', origin_server_ts: hs.clock.now() };
    },
  ],
  [
    'restart',
    (hs, event) => {
      // The wait begins anew in full: a delay of 800 ms, restarted 500 ms after scheduling, is due
      // 1300 ms after scheduling.
      event.since = hs.clock.now();
    },
  ],
]);

/**
 * The state key is tested against undefined because an empty string is a valid key and has to be
 * shown.
 */
const shown = ({ id, roomId, type, stateKey, content, delay, since }: Delayed): Json => ({
  delay_id: id,
  room_id: roomId,
  type,
  ...(stateKey !== undefined && { state_key: stateKey }),
  delay,
  running_since: since,
  content,
});

/** Delayed events (MSC4140). Mounted before `roomEvents`, whose routes have the same paths and send at once. */
export function delayed(hs: Homeserver): Hono<Env> {
  // Due times are worked out from the stored entries, so cancelling or restarting only has to
  // change the entry and no timer handle is kept.
  hs.clock.timers(() =>
    [...delayedOf(hs).values()]
      .filter(({ end }) => !end)
      .map((event) => ({ at: event.since + event.delay, run: () => deliver(hs, event, 'delay') })),
  );

  const known = signedIn(hs);
  const schedule = async (c: Context<Env>, next: () => Promise<void>) => {
    // A missing parameter counts as 0 and hands the request on to be sent at once. Text such as
    // "abc" becomes NaN, which is no integer and is refused below.
    const delay = Number(c.req.query(PARAMETER) ?? 0);
    if (delay === 0) return next();
    if (!Number.isInteger(delay) || delay < 0)
      throw new MatrixError(400, 'M_INVALID_PARAM', `Query parameter ${PARAMETER} must be a positive integer.`);
    if (delay > LONGEST_DELAY)
      throw new MatrixError(403, 'M_FORBIDDEN', `The requested delay exceeds the allowed maximum (${LONGEST_DELAY}ms)`);
    // Only the send route has a transaction id, so its absence marks a state event. The state
    // route without a key means the empty key.
    const { roomId = '', type = '', txnId, stateKey = '' } = c.req.param() as Record<string, string | undefined>;
    const event: Delayed = {
      id: randomId(12),
      account: c.var.account,
      roomId: roomOf(hs, roomId).id,
      type,
      ...(txnId === undefined && { stateKey }),
      content: await body(c),
      delay,
      since: hs.clock.now(),
    };
    // Somebody who is silenced is refused now: nobody would see the error when the delay has passed.
    const [room, sender] = [roomOf(hs, roomId), event.account.userId];
    // State events and senders who haven't joined skip this check; they are left to sendEvent at
    // delivery.
    if (txnId !== undefined && membershipOf(room, sender) === 'join')
      askProduct(hs, room, { type, sender, content: event.content });
    // Stored last, so that a request refused above leaves no entry behind.
    delayedOf(hs).set(event.id, event);
    return c.json({ delay_id: event.id });
  };
  const update = (id: string, name: string) => {
    const event = delayedOf(hs).get(id);
    const action = ACTIONS.get(name);
    if (!action) throw new MatrixError(400, 'M_INVALID_PARAM', `Unknown action ${name}`);
    // An ended entry is answered like an unknown one, so a cancelled event can't be sent
    // afterwards and a sent one can't go out twice.
    if (!event || event.end) throw new MatrixError(404, 'M_NOT_FOUND', 'No scheduled delayed event with this id');
    action(hs, event);
  };

  const room = '/_matrix/client/v3/rooms/:roomId';
  const events = '/_matrix/client/unstable/org.matrix.msc4140/delayed_events';
  return new Hono<Env>()
    .put(`${room}/send/:type/:txnId`, known, schedule)
    .on('PUT', [`${room}/state/:type`, `${room}/state/:type/:stateKey`], known, schedule)
    .get(events, known, (c) => {
      // Without any `delay_id` this is undefined, and the list isn't narrowed by id.
      const ids = c.req.queries('delay_id');
      const status = c.req.query('status');
      const from = Number(c.req.query('from') ?? 0);
      const own = [...delayedOf(hs).values()].filter(
        ({ id, account, end }) =>
          account === c.var.account &&
          (!ids || ids.includes(id)) &&
          (!status || status === (end ? 'finalised' : 'scheduled')),
      );
      // The page is cut before it is split into the two groups, so both together hold at most 100
      // entries. With 250 entries, from=100 gives entries 100 to 199 and next_batch "200", and
      // from=200 gives the last 50 without a next_batch.
      const page = own.slice(from, from + PAGE);
      return c.json({
        scheduled: page.filter(({ end }) => !end).map(shown),
        finalised: page.flatMap((event) => (event.end ? { delayed_event: shown(event), ...event.end } : [])),
        ...(own.length > from + PAGE && { next_batch: String(from + PAGE) }),
      });
    })
    .post(`${events}/:id/:action{cancel|restart|send}`, (c) => {
      // The action may stand in the path, as here, or in the body, as in the route below; both go
      // through the same checks.
      update(c.req.param('id'), c.req.param('action'));
      return c.json({});
    })
    .post(`${events}/:id`, async (c) => {
      update(c.req.param('id'), text((await body(c)).action));
      return c.json({});
    });
}
