/*
 * Sends an account's notifications to the HTTP gateways that its clients registered. `setPusher`
 * stores a pusher together with the stream position of that moment. The clock gets its work from
 * the callback in `pushers`: a live HTTP pusher that lags behind the stream gets a `tell`, which
 * collects the news since `told`, moves `told` forward and posts each event. Pushers are stored
 * per account and tied to a device object.
 */
import { Hono } from 'hono';
import { ignore } from '../../src/base/ignore';
import { type Json, record, text, texts } from '../../src/base/json';
import { saved } from '../saved';
import { indexAfter } from './history';
import { type Account, type Device, type Homeserver, MatrixError, type StoredEvent } from './homeserver';
import { evaluate } from './pushRules';
import { body, type Env, signedIn } from './session';

const GATEWAY_MS = 10_000;

interface Pusher {
  device: Device;
  shown: Json;
  /** The stream position up to which events were pushed. */
  told: number;
}

/** By app and push key; a pusher lives as long as the sign-in that set it. */
const pushersOf = saved('pushers', (_account: Account) => new Map<string, Pusher>());

/**
 * These are the required keys, apart from `profile_tag`, and also the only ones that are stored
 * and shown again.
 */
const PUSHER_FIELDS = [
  'app_id',
  'pushkey',
  'kind',
  'app_display_name',
  'device_display_name',
  'profile_tag',
  'lang',
  'data',
];

function setPusher(hs: Homeserver, account: Account, device: Device, request: Json): void {
  const place = (pusher: Json) => `${text(pusher.app_id)}\n${text(pusher.pushkey)}`;
  // A null kind removes the pusher, for which the two identifying keys are enough.
  const needed =
    request.kind === null ? ['app_id', 'pushkey'] : PUSHER_FIELDS.filter((field) => field !== 'profile_tag');
  const absent = needed.filter((field) => request[field] === undefined);
  if (absent.length > 0) throw new MatrixError(400, 'M_MISSING_PARAM', `Missing parameters: ${absent.join(',')}`);
  if (request.kind === null) {
    pushersOf(account).delete(place(request));
    return;
  }
  const url = text(record(request.data).url);
  if (request.kind === 'http' && !/^https?:\/\/.+\/_matrix\/push\/v1\/notify$/.test(url))
    throw new MatrixError(400, 'M_MISSING_PARAM', "'url' must have a path of '/_matrix/push/v1/notify'");
  // Unless the client asks to append, the same app and push key are taken away from the other
  // accounts, so that one phone does not get the notifications of two people.
  if (request.append !== true)
    for (const other of hs.accounts.values()) if (other !== account) pushersOf(other).delete(place(request));
  // `told` starts at the current position, so events from before the registration are not pushed.
  pushersOf(account).set(place(request), {
    device,
    told: hs.position,
    shown: Object.fromEntries(
      PUSHER_FIELDS.filter((field) => field in request).map((field) => [field, request[field]]),
    ),
  });
}

/**
 * Compares the device object and not just its id, so another device object under the same id does
 * not keep the pusher alive.
 */
const alive = (account: Account): [place: string, Pusher][] =>
  [...pushersOf(account)].filter(([, { device }]) => account.devices.get(device.id) === device);

/** The events after that position that notify the account: in the rooms that it is in, and its invitations. */
function newsFor(hs: Homeserver, account: Account, after: number): StoredEvent[] {
  return [...(hs.memberships.get(account.userId) ?? [])].flatMap(([roomId, member]) => {
    const room = hs.rooms.get(roomId)!;
    if (room.changed <= after) return [];
    // A join that replaced another join is only a change of profile, so events count from `after`.
    // For a fresh join at 15 with `after` at 10, events up to 15 are left out.
    const since = member.replaced?.content.membership === 'join' ? after : Math.max(after, member.position);
    const events = member.content.membership === 'join' ? room.timeline.slice(indexAfter(room.timeline, since)) : [];
    const invitation = member.content.membership === 'invite' && member.position > after ? [member] : [];
    return [...invitation, ...events].filter((event) => !event.redactedBy && evaluate(account, room, event).notify);
  });
}

/** Pushes one event; false when the gateway rejects the push key. */
async function post({ shown }: Pusher, { event_id, room_id, type, sender, content }: StoredEvent): Promise<boolean> {
  // The gateway gets the rest of `data`, but not its own address.
  const { url, ...data } = record(shown.data);
  const { app_id, pushkey } = shown;
  const more = data.format === 'event_id_only' ? {} : { type, sender, content };
  const answer = await fetch(text(url), {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ notification: { event_id, room_id, ...more, devices: [{ app_id, pushkey, data }] } }),
    redirect: 'error',
    signal: AbortSignal.timeout(GATEWAY_MS),
  });
  return !texts(record(await answer.json()).rejected).includes(text(pushkey));
}

/** Fire and forget: nothing waits for a gateway, and a push that fails is not retried. */
function tell(hs: Homeserver, account: Account, place: string, pusher: Pusher): void {
  const news = newsFor(hs, account, pusher.told);
  // Moved forward before the requests finish, so the next round does not send the same events
  // again.
  pusher.told = hs.position;
  // The pusher may have been replaced while the gateway was answering; the new one under the same
  // key then stays.
  const end = () => pushersOf(account).get(place) === pusher && pushersOf(account).delete(place);
  for (const event of news) ignore(post(pusher, event).then((isTaken) => isTaken || end()));
}

/** Pushers: the HTTP gateways that carry an account's notifications to its phones. */
export function pushers(hs: Homeserver): Hono<Env> {
  hs.clock.timers(() =>
    [...hs.accounts.values()].flatMap((account) =>
      alive(account)
        .filter(([, { shown, told }]) => shown.kind === 'http' && told < hs.position)
        .map(([place, pusher]) => ({ at: 0, run: () => tell(hs, account, place, pusher) })),
    ),
  );
  const known = signedIn(hs);
  return new Hono<Env>()
    .get('/_matrix/client/v3/pushers', known, (c) =>
      c.json({ pushers: alive(c.var.account).map(([, { shown }]) => shown) }),
    )
    .post('/_matrix/client/v3/pushers/set', known, async (c) => {
      setPusher(hs, c.var.account, c.var.device, await body(c));
      return c.json({});
    });
}
