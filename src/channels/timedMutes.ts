import { DAY, daysAhead, HOUR, MINUTE, shortDate } from '../base/calendar';
import { type Json, number, record } from '../base/json';
import { hhmm } from '../text/chatTexts';
import { VOICE } from '../text/levels';
import { prefixMode, talkLevel } from '../text/modes';

/**
 * A custom field of the room's `m.room.power_levels` event: when each timed mute ends, by user id. The mute itself is a
 * power level just below the one that may talk.
 */
export const MUTED_UNTIL_KEY = 'net.brevantis.muted_until';

/** 0 lasts until somebody ends it. */
export const PERSON_MUTE_CHOICES = [
  { label: 'Por 10 minutos', ms: 10 * MINUTE },
  { label: 'Por 1 hora', ms: HOUR },
  { label: 'Por 24 horas', ms: DAY },
  { label: 'Por 7 dias', ms: 7 * DAY },
  { label: 'Até eu devolver a voz', ms: 0 },
];

/**
 * Key of the power level that somebody had before the mute. It is kept among the levels of event types, where nobody
 * can forge it: the homeserver refuses a level there that is above the writer's own.
 */
const formerKey = (userId: string): string => `net.brevantis.muted_from:${userId}`;

/** The map with `key` set to `value`, or without `key` when that is undefined; undefined for an empty map. */
const put = (map: unknown, key: string, value: unknown): Json | undefined => {
  const { [key]: _, ...others } = record(map);
  const next = value === undefined ? others : { ...others, [key]: value };
  return Object.keys(next).length ? next : undefined;
};

interface Member {
  level?: number;
  /** What `level` was before the mute. */
  former?: number;
  /** When the mute ends. */
  until?: number;
}

const withMember = (content: Json, userId: string, { level, former, until }: Member): Json => ({
  ...content,
  users: put(content.users, userId, level) ?? {},
  events: put(content.events, formerKey(userId), former),
  [MUTED_UNTIL_KEY]: put(content[MUTED_UNTIL_KEY], userId, until),
});

/** The level of the role that somebody has, or had before the mute. */
export const roleLevel = ({ users, events }: Json, userId: string, talkLevel: number): number | undefined => {
  const level = number(record(users)[userId]);
  const own = level < talkLevel ? number(record(events)[formerKey(userId)]) : level;
  return own < VOICE ? undefined : own;
};

/** The level that gives somebody the voice back: the former one, in a moderated channel at least that of a voice. */
export const unmutedLevel = (content: Json, userId: string, talkLevel: number): number => {
  const level = roleLevel(content, userId, talkLevel) ?? number(content.users_default);
  return level < talkLevel && talkLevel <= VOICE ? VOICE : level;
};

/** The power levels with a member muted, until a time or for good, or free to talk again. */
export const withMuted = (content: Json, userId: string, talkLevel: number, muted: boolean, until?: number): Json => {
  if (muted) {
    const former = roleLevel(content, userId, talkLevel);
    return withMember(content, userId, { level: talkLevel - 1, former, until: until || undefined });
  }
  const base = number(content.users_default);
  // A race: somebody else has lifted the mute already, and the role is back.
  if (number(record(content.users)[userId], base) >= talkLevel) return content;
  const level = unmutedLevel(content, userId, talkLevel);
  return withMember(content, userId, { level: level === base ? undefined : level });
};

/**
 * The power levels once a muted member has lost the role of that letter, which now doesn't come back with the voice.
 */
export const withoutFormer = (content: Json, userId: string, mode: string): Json =>
  prefixMode(number(record(content.events)[formerKey(userId)])) === mode
    ? { ...content, events: put(content.events, formerKey(userId), undefined) }
    : content;

/** The power levels without the expired mutes; null when there are none that a user of level `mine` can lift. */
export const liftExpired = (content: Json, talkLevel: number, now: number, mine = Infinity): Json | null => {
  const ends = record(content[MUTED_UNTIL_KEY]);
  const isOver = (id: string) => number(ends[id]) <= now && number(record(content.events)[formerKey(id)]) <= mine;
  const ended = Object.keys(ends).filter(isOver);
  if (!ended.length) return null;
  return ended.reduce((next, id) => withMember(next, id, { level: roleLevel(next, id, talkLevel) }), content);
};

/**
 * The power levels after a change of roles or of the talk level: all who were muted stay below it, and whoever got
 * another role has no former one left to come back to.
 */
export const keepMuted = (before: Json, after: Json): Json => {
  const [old, now] = [talkLevel(before), talkLevel(after)];
  const [had, has] = [record(before.users), Object.entries(record(after.users))];
  const users = has.map(([id, level]) => [id, old !== now && level === old - 1 ? now - 1 : level]);
  const given = has.filter(([id, level]) => level !== had[id]);
  const events = given.reduce<unknown>((map, [id]) => put(map, formerKey(id), undefined), after.events);
  return { ...after, users: Object.fromEntries(users), events };
};

/** When a member's timed mute ends. */
export const mutedUntilOf = (content: unknown, userId: string): number | undefined => {
  const until = record(record(content)[MUTED_UNTIL_KEY])[userId];
  return typeof until === 'number' && until > 0 ? until : undefined;
};

/** "até 09:07", with the day when that is not today. */
export const untilText = (until: number, now = Date.now()): string =>
  `até ${daysAhead(until, now) === 0 ? '' : `${shortDate(until)} `}${hhmm(until)}`;
