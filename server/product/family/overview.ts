/*
 * Answers what guardians and the dependent read about the dependent's use: a summary, the activity
 * of a range of days, and the audit log. Each route gets the family through `familyFor` with
 * 'read' and builds its answer from that record without changing it. The summary also looks up
 * current facts about whom or what each waiting request concerns, channel members included, which
 * makes it asynchronous. Days and minutes are worked out by the usage module, so they follow its
 * São Paulo calendar.
 */
import { Hono } from 'hono';
import type { DependentSummary, FamilyActivity, FamilyRequest, RequestInfo } from '../../../src/api/family';
import { DAY } from '../../../src/base/calendar';
import { kept } from '../../../src/base/promises';
import { reportIsClosed } from '../../../src/safety/reports';
import { ageOf } from '../account/age';
import { peopleIn } from '../channels/channelRooms';
import type { Product } from '../product';
import { type Env, Refusal } from '../request';
import { reportsOf } from '../safety/reports';
import { sanctionsOf } from '../safety/sanctions';
import { type Family, familyFor, KEPT_MS, supervised, waiting } from './family';
import { dayOf, lockOf, minutesOf, timesOn } from './usage';

/**
 * Limits the names alone; the counts sent beside them cover everybody.
 */
const NAMED = 3;
const HISTORY = 30;
/**
 * Cuts the timeline and the audit log to their last entries. The number of blocks in a range is
 * counted before the cut.
 */
const LISTED = 300;
/** A device whose last heartbeat is more recent than this is in use. */
const ONLINE_MS = 90_000;

/** The days of each range, as how many days ago. */
const RANGES = new Map([
  ['today', [0]],
  ['yesterday', [1]],
  ['week', [6, 5, 4, 3, 2, 1, 0]],
]);

/**
 * Days come oldest first: on 10 March, 'week' gives 4 to 10 March. An unknown range gives
 * undefined, which the activity route refuses.
 */
const daysOf = (range: string, now: number) => RANGES.get(range)?.map((ago) => dayOf(now - ago * DAY));

const isBlocked = ({ kind }: { kind: string }): boolean => ['blocked', 'age', 'lock'].includes(kind);

/** What is known now of the person or channel that a request is about. `people` caches who is in each channel. */
async function factsOf(
  product: Product,
  { user }: Family,
  { kind, target }: FamilyRequest,
  people: Map<string, Promise<string[]>>,
): Promise<RequestInfo> {
  // Nothing is looked up for a bot, so the guardian sees just the info stored with the request.
  if (kind === 'bot') return {};
  // The dependent's own reports stay confidential: they aren't even counted.
  const reports_open = reportsOf(product)
    .filter((report) => !reportIsClosed(report) && report.reporter !== user)
    .filter((report) => (report.kind === 'channel' ? report.room_id : report.target) === target).length;
  if (kind === 'channel') return { reports_open };

  // The account may be missing from the product. Then the band is 'unknown', and mutual friends
  // and sanctions come out as 0.
  const other = product.accounts.get(target);
  const mutual = [...product.account(user).friends.keys()].filter((friend) => other?.friends.has(friend));
  const shared = await Promise.all(
    Array.from(product.channels.values(), async ({ roomId, name }) => {
      // The cache holds promises, not results, so requests handled at the same time share a
      // lookup: three people and ten channels take ten lookups, not thirty.
      const inside = await kept(people, roomId, () => peopleIn(product, roomId));
      return inside.includes(user) && inside.includes(target) ? [name] : [];
    }),
  );
  return {
    band: other ? ageOf(other, product.clock.now()).band : 'unknown',
    since: other?.since,
    mutual_friends: mutual.length,
    mutual_names: mutual.slice(0, NAMED),
    common_channels: shared.flat().length,
    common_names: shared.flat().slice(0, NAMED),
    sanctions: other ? sanctionsOf(other).filter(({ lifted }) => !lifted).length : 0,
    reports_open,
  };
}

async function summaryOf(product: Product, family: Family): Promise<DependentSummary> {
  const people = new Map<string, Promise<string[]>>();
  // The facts are spread after the stored info, so what is known now replaces what was noted with
  // the request.
  const requests = await Promise.all(
    waiting(family).map(async (request) => ({
      ...request,
      info: { ...request.info, ...(await factsOf(product, family, request, people)) },
    })),
  );
  const { user, guardians, rules, version, approved, use } = family;
  const now = product.clock.now();
  // The record can exist while supervision isn't active. Then the limit reads 0 and the lock is
  // empty, though `rules` still shows what was set.
  const active = !!supervised(product, user);
  const today = timesOn(family, dayOf(now));
  // `applied` tells whether the rules version stored at the device's last heartbeat is the current
  // one. The history is sorted in place, which is harmless because `filter` has already made a
  // copy.
  return {
    user,
    age: `${ageOf(product.account(user), now).age} anos`,
    guardians,
    active,
    today: {
      used_min: minutesOf(today),
      limit_min: active ? rules.daily_limit_min : 0,
      lock: active ? lockOf(family, now) : { reason: '' },
    },
    rules,
    devices: [...use.devices]
      .filter(([, { at }]) => at > now - KEPT_MS)
      .map(([device, { label, at, version: known }]) => ({
        device,
        label,
        online: at > now - ONLINE_MS,
        applied: known === version,
        last_seen: at,
        today_min: minutesOf(today.filter((time) => time.device === device)),
      })),
    requests,
    approved: approved.toReversed(),
    history: family.requests
      .filter(({ status }) => status)
      .sort((a, b) => b.decided_at! - a.decided_at!)
      .slice(0, HISTORY),
    week: daysOf('week', now)!.map((day) => ({ day, min: minutesOf(timesOn(family, day)) })),
    blocked_24h: use.activity.filter((entry) => isBlocked(entry) && entry.at > now - DAY).length,
  };
}

/**
 * Milliseconds are summed before rounding down, so the rooms can add up to less than `used_min`:
 * two rooms of 90 seconds show 1 minute each, but 3 in total. Rooms below a full minute are left
 * out.
 */
function activityOf(product: Product, family: Family, days: string[]): FamilyActivity {
  const times = timesOn(family, ...days);
  const timeline = family.use.activity.filter(({ at }) => days.includes(dayOf(at))).reverse();
  return {
    used_min: minutesOf(times),
    blocked: timeline.filter(isBlocked).length,
    timeline: timeline.slice(0, LISTED),
    rooms: [...Map.groupBy(times, ({ room }) => room)]
      .map(([room, spent]) => ({ room, name: product.channels.get(room)?.name, min: minutesOf(spent) }))
      .filter(({ min }) => min > 0)
      .sort((a, b) => b.min - a.min),
  };
}

/** What the guardians and the dependent both read. */
export const overview = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .get('/v1/family/dependents/:user', async (c) =>
      c.json(await summaryOf(product, familyFor(product, c.var.me.userId, c.req.param('user'), 'read'))),
    )
    .get('/v1/family/dependents/:user/activity', (c) => {
      const family = familyFor(product, c.var.me.userId, c.req.param('user'), 'read');
      const days = daysOf(c.req.query('range') ?? 'today', product.clock.now());
      if (!days) throw new Refusal(400, 'período desconhecido');
      return c.json(activityOf(product, family, days));
    })
    .get('/v1/family/dependents/:user/audit', (c) => {
      const { audit } = familyFor(product, c.var.me.userId, c.req.param('user'), 'read');
      // `slice` copies, so reversing leaves the stored log in its order.
      return c.json({ audit: audit.slice(-LISTED).reverse() });
    });
