import { DAY, daysAhead, HOUR, MINUTE, shortDate } from '../base/calendar';
import { hhmm } from '../base/dates';
import { type Json, number, record } from '../base/json';
import { talkLevel } from '../text/modesState';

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

const without = (map: Json, gone: readonly string[]): Json => {
  const keys = new Set(gone);
  return Object.fromEntries(Object.entries(map).filter(([key]) => !keys.has(key)));
};

const withLevels = (content: Json, users: Json, ends: Json): Json => ({
  ...without(content, [MUTED_UNTIL_KEY]),
  users,
  ...(Object.keys(ends).length > 0 && { [MUTED_UNTIL_KEY]: ends }),
});

/** The power levels with a member muted, until a time or for good, or free to talk again. */
export const withMuted = (content: Json, userId: string, talkLevel: number, muted: boolean, until?: number): Json => {
  const users = without(record(content.users), [userId]);
  const ends = without(record(content[MUTED_UNTIL_KEY]), [userId]);
  if (!muted) return withLevels(content, users, ends);
  return withLevels(content, { ...users, [userId]: talkLevel - 1 }, until ? { ...ends, [userId]: until } : ends);
};

/** Whether a member is muted, and doesn't only lack the voice that a moderated channel asks for. */
export const isMuted = (content: Json, userId: string): boolean =>
  record(content.users)[userId] === talkLevel(content) - 1;

/** The power levels without the expired mutes; null when there are none. */
export const liftExpired = (content: Json, talkLevel: number, now: number): Json | null => {
  const ends = record(content[MUTED_UNTIL_KEY]);
  const ended = Object.keys(ends).filter((id) => number(ends[id]) <= now);
  if (!ended.length) return null;
  const users = record(content.users);
  const stillMuted = ended.filter((id) => number(users[id]) < talkLevel);
  return withLevels(content, without(users, stillMuted), without(ends, ended));
};

/** The power levels after a change of the talk level, below which all who were muted stay. */
export const keepMuted = (before: Json, after: Json): Json => {
  const [old, now] = [talkLevel(before), talkLevel(after)];
  if (old === now) return after;
  const users = Object.entries(record(after.users)).map(([id, level]) => [id, level === old - 1 ? now - 1 : level]);
  return { ...after, users: Object.fromEntries(users) };
};

/** When a member's timed mute ends. */
export const mutedUntilOf = (content: unknown, userId: string): number | undefined => {
  const until = record(record(content)[MUTED_UNTIL_KEY])[userId];
  return typeof until === 'number' && until > 0 ? until : undefined;
};

/** "até 09:07", with the day when that is not today. */
export const untilText = (until: number, now = Date.now()): string =>
  `até ${daysAhead(until, now) === 0 ? '' : `${shortDate(until)} `}${hhmm(until)}`;
