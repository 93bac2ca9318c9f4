/*
 * Decides whether and how an event notifies an account, by testing it against the account's push
 * rules. `defaultPushRules` gives the starting set. `compiled` flattens a rule set into one list
 * in order of priority, with the conditions turned into predicates, and `evaluate` takes the first
 * entry whose predicates all hold. Compiled lists are cached by the identity of the rule set, so a
 * set must be replaced and not changed in place.
 */
import { type Json, list, record, text } from '../../src/base/json';
import { keptWith } from '../../src/base/keptWith';
import { escaped } from '../../src/base/strings';
import { powers, stateEvent } from './authRules';
import { hasBlocked } from './history';
import type { Account, Room, StoredEvent } from './homeserver';

/** By descending priority: the first rule that matches an event decides. */
export const KINDS = ['override', 'content', 'room', 'sender', 'underride'] as const;
export type Kind = (typeof KINDS)[number];

export interface PushRule {
  rule_id: string;
  default: boolean;
  enabled: boolean;
  conditions?: Json[];
  pattern?: string;
  actions: unknown[];
}

export type RuleSet = Record<Kind, PushRule[]>;

const SOUND = { set_tweak: 'sound', value: 'default' };
const HIGHLIGHT = { set_tweak: 'highlight' };
const NO_HIGHLIGHT = { set_tweak: 'highlight', value: false };

const matches = (key: string, pattern: string) => ({ kind: 'event_match', key, pattern });
const is = (key: string, value: unknown) => ({ kind: 'event_property_is', key, value });
const rule = (name: string, conditions: Json[], ...actions: unknown[]): PushRule => ({
  rule_id: `.m.rule.${name}`,
  default: true,
  enabled: true,
  conditions,
  actions,
});

/** The rules that every account begins with, as the Matrix standard lists them. */
export function defaultPushRules(userId: string): { global: RuleSet } {
  const pair = { kind: 'room_member_count', is: '2' };
  const mayNotifyRoom = { kind: 'sender_notification_permission', key: 'room' };
  // Content rules take their condition from `pattern`, so the empty `conditions` list is dropped
  // here.
  const { conditions: _, ...userName } = rule('contains_user_name', [], 'notify', SOUND, HIGHLIGHT);
  // The order inside each list matters, as the first match decides. `master` has no conditions and
  // so matches every event; it starts disabled, and once enabled it silences everything behind it.
  // `invite_for_me` stands before `member_event`, which would otherwise silence the invitation,
  // and `suppress_edits` comes last, so that an edit which mentions the person still notifies.
  return {
    global: {
      override: [
        { ...rule('master', []), enabled: false },
        rule('suppress_notices', [matches('content.msgtype', 'm.notice')]),
        rule(
          'invite_for_me',
          [matches('type', 'm.room.member'), matches('content.membership', 'invite'), matches('state_key', userId)],
          'notify',
          SOUND,
          NO_HIGHLIGHT,
        ),
        rule('member_event', [matches('type', 'm.room.member')]),
        rule(
          'is_user_mention',
          [{ kind: 'event_property_contains', key: 'content.m\\.mentions.user_ids', value: userId }],
          'notify',
          HIGHLIGHT,
          SOUND,
        ),
        rule('contains_display_name', [{ kind: 'contains_display_name' }], 'notify', SOUND, HIGHLIGHT),
        rule('is_room_mention', [is('content.m\\.mentions.room', true), mayNotifyRoom], 'notify', HIGHLIGHT),
        rule('roomnotif', [mayNotifyRoom, matches('content.body', '@room')], 'notify', HIGHLIGHT),
        rule('tombstone', [matches('type', 'm.room.tombstone'), matches('state_key', '')], 'notify', HIGHLIGHT),
        rule('reaction', [matches('type', 'm.reaction')]),
        rule('room.server_acl', [matches('type', 'm.room.server_acl'), matches('state_key', '')]),
        rule('suppress_edits', [is('content.m\\.relates_to.rel_type', 'm.replace')]),
      ],
      content: [{ ...userName, pattern: userId.slice(1, userId.indexOf(':')) }],
      room: [],
      sender: [],
      underride: [
        rule('call', [matches('type', 'm.call.invite')], 'notify', { ...SOUND, value: 'ring' }, NO_HIGHLIGHT),
        rule('encrypted_room_one_to_one', [pair, matches('type', 'm.room.encrypted')], 'notify', SOUND, NO_HIGHLIGHT),
        rule('room_one_to_one', [pair, matches('type', 'm.room.message')], 'notify', SOUND, NO_HIGHLIGHT),
        rule('message', [matches('type', 'm.room.message')], 'notify', NO_HIGHLIGHT),
        rule('encrypted', [matches('type', 'm.room.encrypted')], 'notify', NO_HIGHLIGHT),
      ],
    },
  };
}

type Test = (event: StoredEvent, room: Room, userId: string) => boolean;

/** Reads the value at a path such as `content.m\.mentions.room`. */
function reader(key: string): (event: StoredEvent) => unknown {
  // A dot separates keys unless a backslash stands before it: `content.m\.mentions.room` gives the
  // keys content, m.mentions and room.
  const path = (key.match(/(?:\\.|[^.\\])+/g) ?? []).map((part) => part.replace(/\\([\\.])/g, '$1'));
  // Own properties alone count, so a key such as `toString` finds nothing on an event that lacks
  // it.
  return (event) =>
    path.reduce<unknown>(
      (value, part) => (Object.hasOwn(record(value), part) ? record(value)[part] : undefined),
      event,
    );
}

/** Matches whole words only; `\b` would take an accented letter for a word boundary. */
const asWords = (source: string) => new RegExp(`(?<![\\p{L}\\p{N}_])${source}(?![\\p{L}\\p{N}_])`, 'isu');

/** Compiles a glob pattern, which is searched for in a message's text, or has to match a whole value. */
function glob(pattern: string, inText: boolean): RegExp {
  // The wildcards are escaped with everything else and then turned into their expressions: `ab*c?`
  // becomes `ab.*c.`, and a run of asterisks becomes a single `.*`.
  const source = escaped(pattern)
    .replace(/(\\\*)+/g, '.*')
    .replaceAll('\\?', '.');
  return inText ? asWords(source) : new RegExp(`^${source}$`, 'isu');
}

const displayName = keptWith((member: StoredEvent) => {
  // An empty name gives no expression; an empty pattern would match wherever no letter is near,
  // such as at the end of "bom dia."
  const name = text(member.content.displayname);
  return name ? asWords(escaped(name)) : undefined;
});

/** Compares the number of joined members with a bound, and stops counting beyond it. */
function memberCount(is: string): Test {
  // Both `2` and `==2` ask for equality. A malformed bound leaves `digits` undefined and `bound`
  // NaN, and then no comparison holds.
  const [, comparison = '', digits] = /^(==|<=|>=|<|>)?(\d+)$/.exec(is) ?? [];
  const bound = Number(digits);
  return (_event, room) => {
    let count = 0;
    // Counting stops at one more than the bound, which is enough to know the sign. For a bound of
    // 2 in a room of 500 joined members it stops at 3.
    for (const { content } of room.members.values()) if (content.membership === 'join' && ++count > bound) break;
    const order = Math.sign(count - bound);
    return ({ '<': [-1], '<=': [-1, 0], '>': [1], '>=': [0, 1] }[comparison] ?? [0]).includes(order);
  };
}

/** Compiles a condition to a predicate. An unknown kind never matches, as the standard asks. */
function test(condition: Json): Test {
  const key = text(condition.key);
  const read = reader(key);
  switch (condition.kind) {
    case 'event_match': {
      // Only the message text is searched by words; any other value must match the pattern from
      // start to end, so `m.room` does not match `m.room.message`.
      const pattern = glob(text(condition.pattern), key === 'content.body');
      return (event) => {
        const value = read(event);
        return typeof value === 'string' && pattern.test(value);
      };
    }
    case 'event_property_is':
      return (event) => read(event) === condition.value;
    case 'event_property_contains':
      return (event) => list(read(event)).includes(condition.value);
    case 'contains_display_name':
      return (event, room, userId) => {
        const member = room.members.get(userId);
        return Boolean(member && displayName(member)?.test(text(event.content.body)));
      };
    case 'room_member_count':
      return memberCount(text(condition.is));
    case 'sender_notification_permission':
      return (event, room) => {
        // Here the key is a name under `notifications` in the power levels, such as `room`, and
        // not a path. Where no number is set for it, level 50 is needed.
        const levels = record(stateEvent(room, 'm.room.power_levels')?.content.notifications);
        return powers(room).of(event.sender) >= (typeof levels[key] === 'number' ? levels[key] : 50);
      };
    default:
      return () => false;
  }
}

/** The conditions that a rule's kind implies, with those it names itself. */
const conditionsOf = (kind: Kind, { rule_id, pattern, conditions }: PushRule): Json[] =>
  kind === 'content'
    ? [matches('content.body', pattern ?? '')]
    : kind === 'room'
      ? [is('room_id', rule_id)]
      : kind === 'sender'
        ? [is('sender', rule_id)]
        : (conditions ?? []);

/** Legacy rules, which look for mentions in the text. They are skipped for a message that has `m.mentions`. */
const OLD_MENTIONS = ['.m.rule.contains_display_name', '.m.rule.contains_user_name', '.m.rule.roomnotif'];

/**
 * The order comes first from `KINDS` and then from the list within each kind. Disabled rules are
 * dropped here, so that `evaluate` passes on to the next one.
 */
const compiled = keptWith((rules: RuleSet) =>
  KINDS.flatMap((kind) =>
    rules[kind]
      .filter(({ enabled }) => enabled)
      .map((rule) => ({
        tests: conditionsOf(kind, rule).map(test),
        outdated: OLD_MENTIONS.includes(rule.rule_id),
        notify: rule.actions.includes('notify'),
        highlight: rule.actions.some(
          (action) => record(action).set_tweak === 'highlight' && record(action).value !== false,
        ),
        actions: rule.actions,
      })),
  ),
);

/**
 * Expects that the account already has `m.push_rules` in its data; without that entry this throws.
 */
export const rulesOf = (account: Account): RuleSet =>
  account.accountData.get('m.push_rules')!.content.global as RuleSet;

const SILENT = { notify: false, highlight: false, actions: [] as unknown[] };

/** Applies the account's push rules to an event: `notify` counts it as unread, `highlight` as a mention. */
export function evaluate(
  account: Account,
  room: Room,
  event: StoredEvent,
): { notify: boolean; highlight: boolean; actions: unknown[] } {
  const { userId } = account;
  if (event.sender === userId || hasBlocked(account, event.sender)) return SILENT;
  // The presence of the field is what counts: an empty object also switches the old text rules
  // off, since the client has then said that it mentions nobody.
  const mentions = event.content['m.mentions'] !== undefined;
  return (
    compiled(rulesOf(account)).find(
      ({ tests, outdated }) => !(outdated && mentions) && tests.every((fits) => fits(event, room, userId)),
    ) ?? SILENT
  );
}
