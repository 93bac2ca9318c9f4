import { Hono } from 'hono';
import { type Json, list, number, record, text } from '../../src/base/json';
import { keptWith } from '../../src/base/keptWith';
import { saved } from '../saved';
import { clientEvent, fromToken, indexAfter, toToken } from './history';
import { type Account, type Device, type Homeserver, MatrixError, type Room, type StoredEvent } from './homeserver';
import { evaluate, KINDS, type Kind, type PushRule, type RuleSet, rulesOf } from './pushRules';
import { readUpTo } from './receipts';
import { body, type Env, signedIn } from './session';

interface Notice {
  event: StoredEvent;
  highlight: boolean;
  actions: unknown[];
}

/** Room id to what notified the account there, oldest first, and how far the room has been looked through. */
const noticesOf = keptWith((_account: Account) => new Map<string, { seen: number; notices: Notice[] }>());

/** Each event is judged once, by the rules of that moment; deleted ones and those from before a new join are dropped. */
function notices(account: Account, room: Room): Notice[] {
  const rooms = noticesOf(account);
  const known = rooms.get(room.id) ?? { seen: 0, notices: [] };
  rooms.set(room.id, known);
  for (let i = indexAfter(room.timeline, known.seen); i < room.timeline.length; i++) {
    const event = room.timeline[i]!;
    const joins =
      event.type === 'm.room.member' && event.state_key === account.userId && event.content.membership === 'join';
    if (joins && event.replaced?.content.membership !== 'join') known.notices = [];
    if (event.redacts) known.notices = known.notices.filter((notice) => notice.event.event_id !== event.redacts);
    const { notify, highlight, actions } = evaluate(account, room, event);
    if (notify) known.notices.push({ event, highlight, actions });
    known.seen = event.position;
  }
  return known.notices;
}

/** What is unread in a room after the place up to which the account has read it. */
export function unreadCounts(account: Account, room: Room, place: number) {
  const unread = notices(account, room).filter(({ event }) => event.position > place);
  return {
    notification_count: unread.length,
    highlight_count: unread.filter(({ highlight }) => highlight).length,
  };
}

const missing = () => new MatrixError(404, 'M_NOT_FOUND', 'Push rule not found.');
const invalid = (error: string) => new MatrixError(400, 'M_UNKNOWN', error);
const isAction = (action: unknown): boolean =>
  ['notify', 'dont_notify', 'coalesce'].includes(action as string) || typeof record(action).set_tweak === 'string';

/** Each change makes a new rule set: the account's next sync shows it, and notices compile it anew. */
function change(hs: Homeserver, account: Account, kind: Kind, rules: PushRule[]): void {
  const global: RuleSet = { ...rulesOf(account), [kind]: rules };
  account.accountData.set('m.push_rules', { content: { global }, position: hs.advance() });
}

function kindOf(value: string): Kind {
  const kind = KINDS.find((one) => one === value);
  if (!kind) throw invalid(`Unknown template: ${value}`);
  return kind;
}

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

/** Where a rule goes: beside the one that is named, where it stands already, or before all others that the user made. */
function placeOf(rules: PushRule[], id: string, { before, after }: { before?: string; after?: string }): number {
  const beside = before ?? after;
  const index = rules.findIndex(({ rule_id }) => rule_id === (beside ?? id));
  if (beside !== undefined && (index < 0 || rules[index]!.default))
    throw invalid(`before/after rule not found: ${beside}`);
  if (index >= 0) return index + (after === undefined ? 0 : 1);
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
      const others = (part: PushRule[]) => part.filter((other) => other !== stored);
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
      change(
        hs,
        account,
        kind,
        rulesOf(account)[kind].map((other) => (other === rule ? { ...rule, [field]: value } : other)),
      );
      return c.json({});
    });
}

interface Pusher {
  device: Device;
  shown: Json;
}

/** By app and push key; a pusher lives as long as the sign-in that set it. */
const pushersOf = saved('pushers', (_account: Account) => new Map<string, Pusher>());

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
  if (request.append !== true)
    for (const other of hs.accounts.values()) if (other !== account) pushersOf(other).delete(place(request));
  pushersOf(account).set(place(request), {
    device,
    shown: Object.fromEntries(
      PUSHER_FIELDS.filter((field) => field in request).map((field) => [field, request[field]]),
    ),
  });
}

export function push(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  return new Hono<Env>()
    .route('/', ruleRoutes(hs))
    .get('/_matrix/client/v3/pushers', known, (c) => {
      const { account } = c.var;
      const alive = [...pushersOf(account).values()].filter(({ device }) => account.devices.get(device.id) === device);
      return c.json({ pushers: alive.map(({ shown }) => shown) });
    })
    .post('/_matrix/client/v3/pushers/set', known, async (c) => {
      setPusher(hs, c.var.account, c.var.device, await body(c));
      return c.json({});
    })
    .get('/_matrix/client/v3/notifications', known, (c) => {
      const { account, device } = c.var;
      const { from, only, limit } = c.req.query();
      const before = from ? fromToken(from) : Number.POSITIVE_INFINITY;
      const most = Math.min(number(Number(limit ?? 50), 50), 500);
      const found = [...(hs.memberships.get(account.userId) ?? [])].flatMap(([roomId, { content }]) => {
        const room = hs.rooms.get(roomId)!;
        if (content.membership !== 'join') return [];
        const read = readUpTo(hs, room, account.userId);
        return notices(account, room)
          .filter(({ event, highlight }) => event.position < before && (only !== 'highlight' || highlight))
          .map((notice) => ({ ...notice, read: notice.event.position <= read }));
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
