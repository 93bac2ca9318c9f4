/**
 * Turns millisecond timestamps into short texts, some in Portuguese, through `Date`'s local
 * getters, so that the same timestamp can read differently in another time zone. Nothing here
 * keeps state.
 */
const MONTHS = ['jan', 'fev', 'mar', 'abr', 'mai', 'jun', 'jul', 'ago', 'set', 'out', 'nov', 'dez'];

export const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** "3 mar", in local time. */
export const dayAndMonth = (time: number): string => {
  const date = new Date(time);
  return `${date.getDate()} ${MONTHS[date.getMonth()]}`;
};

/** "03/03/2026", in local time. */
export const fullDate = (time: number): string => {
  const date = new Date(time);
  return `${twoDigits(date.getDate())}/${twoDigits(date.getMonth() + 1)}/${date.getFullYear()}`;
};

export const sameYear = (a: number, b: number): boolean => new Date(a).getFullYear() === new Date(b).getFullYear();

/** "09:05", in local time. */
export const hhmm = (time: number): string => {
  const date = new Date(time);
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
};

/** "09:05" for today, then "ontem", then "03/03", with the year when it is another one. */
export const shortWhen = (time: number, now = Date.now()): string => {
  // `setHours` returns the changed timestamp, so both become numbers: the local midnights that
  // began the two days.
  const [then, today] = [new Date(time), new Date(now)].map((date) => date.setHours(0, 0, 0, 0)) as [number, number];
  // Rounded because a day on which the clocks change has 23 or 25 hours: 23 / 24 is 0.96, and must
  // count as 1.
  const days = Math.round((today - then) / 86_400_000);
  // Times in the future give a negative count and end here too.
  if (days <= 0) return hhmm(time);
  if (days === 1) return 'ontem';
  return sameYear(time, now) ? fullDate(time).slice(0, 5) : fullDate(time);
};

/** Whole seconds as "0:07" or "1:02:05". */
export function clockLength(seconds: number): string {
  // 3725 seconds are 1 hour and 62 % 60 = 2 minutes, with 5 seconds left.
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60];
  return `${hours ? `${hours}:${twoDigits(minutes)}` : minutes}:${twoDigits(seconds % 60)}`;
}
