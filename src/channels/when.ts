import { fullDate, hhmm } from '../base/dates';

/** "03/03/2026, 09:05", in local time. */
export const when = (time?: number): string => (time ? `${fullDate(time)}, ${hhmm(time)}` : 'nunca');
