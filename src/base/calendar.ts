import { fullDate, sameYear } from './dates';
import { number } from './json';
import { capital, counted } from './strings';

export const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;
const QUARTER = 15 * MINUTE;
export const DAY = 24 * HOUR;
export const DAY_MINUTES = 24 * 60;

const LAST_MOMENT = 8.64e15;

/** A timestamp that another client wrote; undefined when it is none, or out of `Date`'s range. */
export function momentOf(value: unknown): number | undefined {
  const at = number(value, Number.NaN);
  return Math.abs(at) <= LAST_MOMENT ? at : undefined;
}

/**
 * A local time of day, `days` calendar days after the day of `now`. Adding 24 hours for each would go wrong where
 * daylight saving time (DST) begins or ends.
 */
export function dayAt(now: number, days: number, hour = 0, minute = 0): number {
  const day = new Date(now);
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + days, hour, minute).getTime();
}

/** Local calendar days from `now` to `at`. */
export const daysAhead = (at: number, now: number): number => Math.round((dayAt(at, 0) - dayAt(now, 0)) / DAY);

/**
 * The timestamp of a local date and time; null for a date that doesn't exist, such as 31/4. Without a year it is the
 * next such date: today counts, even when that time is over.
 */
export function dateAt(
  [day, month, year]: [day: number, month: number, year?: number],
  [hour, minute]: [hour: number, minute: number],
  now: number,
): number | null {
  const within = (of: number) => {
    const date = new Date(of, month - 1, day, hour, minute);
    return date.getFullYear() === of && date.getMonth() === month - 1 && date.getDate() === day ? date.getTime() : null;
  };
  if (year !== undefined) return within(year);
  const thisYear = new Date(now).getFullYear();
  return [thisYear, thisYear + 1].map(within).find((at) => at !== null && daysAhead(at, now) >= 0) ?? null;
}

/** "20/12" */
export const shortDate = (at: number): string => fullDate(at).slice(0, 5);

/** "2 min", "1 h 30 min", "2 dias 5 h", "1 mês", "2 anos". Rounded down, so that nobody comes late. */
export function timeLeft(ms: number): string {
  const minutes = Math.max(1, Math.floor(ms / MINUTE));
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  const both = (whole: string, rest: number, unit: string) => (rest ? `${whole} ${rest} ${unit}` : whole);
  if (!hours) return `${minutes} min`;
  if (!days) return both(`${hours} h`, minutes % 60, 'min');
  if (days < 31) return both(counted(days, 'dia'), hours % 24, 'h');
  return days < 365 ? counted(Math.floor(days / 30.5), 'mês', 'meses') : counted(Math.floor(days / 365), 'ano');
}

/** "Quarta-feira, 3 de março", with the year when it is another one. */
export function dayName(time: number, now = Date.now()): string {
  const year = sameYear(time, now) ? undefined : 'numeric';
  return capital(new Date(time).toLocaleDateString('pt-BR', { weekday: 'long', day: 'numeric', month: 'long', year }));
}

/** Whether two times are on the same local day. */
export const sameDay = (a: number, b: number): boolean =>
  // Days begin at a full quarter of an hour in every time zone.
  Math.floor(a / QUARTER) === Math.floor(b / QUARTER) ||
  (Math.abs(a - b) < 2 * DAY && new Date(a).getDate() === new Date(b).getDate());

export const DAY_NAMES = ['domingo', 'segunda', 'terça', 'quarta', 'quinta', 'sexta', 'sábado'];

const WEEKDAYS = ['dom', 'seg', 'ter', 'qua', 'qui', 'sex', 'sáb'];

/** "sáb", in local time. */
export const weekday = (at: number): string => WEEKDAYS[new Date(at).getDay()] ?? '';
