/*
 * Keeps track of which events notified an account, and serves the routes for push rules and for
 * the list of notifications. `notifications` evaluates a room's timeline step by step, when
 * somebody asks, and caches the result per account; the unread counts and the notification list
 * both filter that cached list. The rule routes never edit a rule set in place: each write builds
 * a new list for one kind and hands it to `change`. `push` joins these routes with those of the
 * pushers.
 */
import { Hono } from 'hono';
import { type Json, list, number, record, text } from '../../src/base/json';
import { keptWith } from '../../src/base/keptWith';
import { clientEvent, fromToken, indexAfter, toToken } from './history';
import { type Account, type Homeserver, MatrixError, type Room, type StoredEvent } from './homeserver';
import { pushers } from './pushers';
import { evaluate, KINDS, type Kind, type PushRule, type RuleSet, rulesOf } from './pushRules';
import { readUpTo } from './receipts';
import { body, type Env, signedIn } from './session';

interface Notification {
  event: StoredEvent;
  highlight: boolean;
  actions: unknown[];
}

/**
 * Cache of each account: room id to the events that notified it, oldest first, and the position up to which the room's
 * timeline has been evaluated.
 */
const notificationsOf = keptWith((_account: Account) => new Map<string, { seen: number; found: Notification[] }>());

/** Evaluates each event once, by that moment's push rules; drops redacted events and those from before a new join. */
function notifications(account: Account, room: Room): Notification[] {
  const rooms = notificationsOf(account);
  const known = rooms.get(room.id) ?? { seen: 0, found: [] };
  rooms.set(room.id, known);
  // Starts after the last evaluated position, so a repeated call costs only the new events. With
  // `seen` at 40 and events at 38, 40 and 43, just the one at 43 is evaluated.
  for (let i = indexAfter(room.timeline, known.seen); i < room.timeline.length; i++) {
    const event = room.timeline[i]!;
    const joins =
      event.type === 'm.room.member' && event.state_key === account.userId && event.content.membership === 'join';
    // A change of name or avatar is also a join event, but it replaces another join, so the list
    // survives it. After an invitation, a leave or no membership at all, the list starts empty.
    if (joins && event.replaced?.content.membership !== 'join') known.found = [];
    if (event.redacts) known.found = known.found.filter((one) => one.event.event_id !== event.redacts);
    const { notify, highlight, actions } = evaluate(account, room, event);
    if (notify) known.found.push({ event, highlight, actions });
    known.seen = event.position;
  }
  // This is the cached array itself; callers have to copy or filter it before they sort or change
  // it.
  return known.found;
}

/** Counts what is unread in a room; `place` is the position of the account's read receipt. */
export function unreadCounts(account: Account, room: Room, place: number) {
  // An event exactly at the receipt's position is read. With the receipt at 12, events at 12 and
  // 15 give a count of one.
  const unread = notifications(account, room).filter(({ event }) => event.position > place);
  return {
    notification_count: unread.length,
    highlight_count: unread.filter(({ highlight }) => highlight).length,
  };
}

const missing = () => new MatrixError(404, 'M_NOT_FOUND', 'Push rule not found.');
const invalid = (error: string) => new MatrixError(400, 'M_UNKNOWN', error);
const isAction = (action: unknown): boolean =>
  ['notify', 'dont_notify', 'coalesce'].includes(action as string) || typeof record(action).set_tweak === 'string';

/** Stores a new rule set in place of the old one, since `compiled` caches by identity. The next sync delivers it. */
function change(hs: Homeserver, account: Account, kind: Kind, rules: PushRule[]): void {
  // The other kinds keep their arrays; the new outer object is what makes `compiled` build its
  // tests again.
  const global: RuleSet = { ...rulesOf(account), [kind]: rules };
  account.accountData.set('m.push_rules', { content: { global }, position: hs.advance() });
}

function kindOf(value: string): Kind {
  const kind = KINDS.find((one) => one === value);
  if (!kind) throw invalid(`Unknown template: ${value}`);
  return kind;
}

/**
 * Builds a rule from what the client sent, copying only the parts that its kind uses. Ids that
 * start with a dot are kept for the default rules, so a user's rule cannot be stored over one of
 * them here.
 */
function newRule(kind: Kind, id: string, request: Json): PushRule {
  if (id.startsWith('.')) throw invalid("cannot add new rule_ids that start with '.'");
  if (/[/\\]/.test(id)) throw invalid('rule_id may not contain slashes');
  if (!Array.isArray(request.actions)) throw invalid('No actions found');
  if (!request.actions.every(isAction)) throw invalid('Unrecognised action');
  if (kind === 'content' && !text(request.pattern)) throw invalid("Content rule missing 'pattern'");
  return {
    rule_id: id,
    default: false,
    enabled: true,
    actions: request.actions,
    ...(kind === 'content' && { pattern: text(request.pattern) }),
    ...((kind === 'override' || kind === 'underride') && { conditions: list(request.conditions).map(record) }),
  };
}

/** The index for a rule: beside the named one, else where it stands already, else before all others of the user. */
function placeOf(rules: PushRule[], id: string, { before, after }: { before?: string; after?: string }): number {
  const beside = before ?? after;
  const index = rules.findIndex(({ rule_id }) => rule_id === (beside ?? id));
  if (beside !== undefined && (index < 0 || rules[index]!.default))
    throw invalid(`before/after rule not found: ${beside}`);
  // For `after` the place is one past the named rule. Without either option, a rule that exists
  // already keeps its index.
  if (index >= 0) return index + (after === undefined ? 0 : 1);
  // The master rule stays first, because once enabled it has to win over the user's own rules too.
  return rules[0]?.rule_id === '.m.rule.master' ? 1 : 0;
}

function ruleRoutes(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  const one = '/_matrix/client/v3/pushrules/global/:kind/:id';
  const find = (account: Account, kind: Kind, id: string): PushRule => {
    const rule = rulesOf(account)[kind].find(({ rule_id }) => rule_id === id);
    if (!rule) throw missing();
    return rule;
  };
  return new Hono<Env>()
    .get('/_matrix/client/v3/pushrules/', known, (c) => c.json({ global: rulesOf(c.var.account) }))
    .get('/_matrix/client/v3/pushrules/global/', known, (c) => c.json(rulesOf(c.var.account)))
    .get(one, known, (c) => c.json(find(c.var.account, kindOf(c.req.param('kind')), c.req.param('id'))))
    .put(one, known, async (c) => {
      const { account } = c.var;
      const kind = kindOf(c.req.param('kind'));
      const rule = newRule(kind, c.req.param('id'), await body(c));
      const rules = rulesOf(account)[kind];
      const stored = rules.find(({ rule_id }) => rule_id === rule.rule_id);
      const place = placeOf(rules, rule.rule_id, c.req.query());
      // Takes the old copy out of both halves. The place was computed with that copy still in the
      // list, so the list has to be split before it is filtered. Putting a after b in master, a, b
      // gives place 3; the first half then loses its a, and the result is master, b, a.
      const others = (part: PushRule[]) => part.filter((other) => other !== stored);
      // Replacing a rule does not switch it on again if the user had disabled it.
      const enabled = stored?.enabled ?? true;
      change(hs, account, kind, [
        ...others(rules.slice(0, place)),
        { ...rule, enabled },
        ...others(rules.slice(place)),
      ]);
      return c.json({});
    })
    .delete(one, known, (c) => {
      const { account } = c.var;
      const kind = kindOf(c.req.param('kind'));
      const rule = find(account, kind, c.req.param('id'));
      if (rule.default) throw missing();
      change(
        hs,
        account,
        kind,
        rulesOf(account)[kind].filter((other) => other !== rule),
      );
      return c.json({});
    })
    .get(`${one}/:field{enabled|actions}`, known, (c) => {
      const { kind, id, field } = c.req.param();
      return c.json({ [field]: find(c.var.account, kindOf(kind), id)[field as 'enabled' | 'actions'] });
    })
    .put(`${one}/:field{enabled|actions}`, known, async (c) => {
      const { account } = c.var;
      const kind = kindOf(c.req.param('kind'));
      const field = c.req.param('field') as 'enabled' | 'actions';
      const value = (await body(c))[field];
      if (field === 'enabled' ? typeof value !== 'boolean' : !Array.isArray(value)) throw invalid(`Invalid ${field}`);
      const rule = find(account, kind, c.req.param('id'));
      // The matching rule is replaced by a copy; editing it in place would leave the compiled
      // rules stale.
      change(
        hs,
        account,
        kind,
        rulesOf(account)[kind].map((other) => (other === rule ? { ...rule, [field]: value } : other)),
      );
      return c.json({});
    });
}

export function push(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  return new Hono<Env>()
    .route('/', ruleRoutes(hs))
    .route('/', pushers(hs))
    .get('/_matrix/client/v3/notifications', known, (c) => {
      const { account, device } = c.var;
      const { from, only, limit } = c.req.query();
      // Paging goes back in time and leaves out the token's own position. With events at 9, 7 and
      // 4 and a limit of 2, the page holds 9 and 7, the token stands for 7, and the next page
      // begins with 4.
      const before = from ? fromToken(from) : Number.POSITIVE_INFINITY;
      const most = Math.min(number(Number(limit ?? 50), 50), 500);
      const found = [...(hs.memberships.get(account.userId) ?? [])].flatMap(([roomId, { content }]) => {
        const room = hs.rooms.get(roomId)!;
        if (content.membership !== 'join') return [];
        const read = readUpTo(hs, room, account.userId);
        return notifications(account, room)
          .filter(({ event, highlight }) => event.position < before && (only !== 'highlight' || highlight))
          .map((notification) => ({ ...notification, read: notification.event.position <= read }));
      });
      const page = found.sort((a, b) => b.event.position - a.event.position).slice(0, most);
      return c.json({
        notifications: page.map(({ event, actions, read }) => ({
          room_id: event.room_id,
          ts: event.origin_server_ts,
          profile_tag: null,
          actions,
          read,
          event: clientEvent(hs, event, { userId: account.userId, deviceId: device.id }),
        })),
        ...(found.length > most && { next_token: toToken(page.at(-1)!.event.position) }),
      });
    });
}
