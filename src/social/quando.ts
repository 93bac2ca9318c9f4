import { DAY, dateAt, MINUTE } from '../base/calendar';
import { fullDate, hhmm } from '../base/dates';

export const QUANDO_ATALHOS = [
  { label: 'Em 1 hora', offset: 60 * MINUTE },
  { label: 'Amanhã', offset: DAY },
  { label: 'Em 3 dias', offset: 3 * DAY },
  { label: 'Em 1 semana', offset: 7 * DAY },
] as const;

/** "25/12/2027 20:00", in local time. */
export const formatQuando = (time: number): string => `${fullDate(time)} ${hhmm(time)}`;

/** Parses what `formatQuando` writes. Without a year it is the next such day. */
export function parseQuando(text: string, now = Date.now()): number | null {
  const match = /^(\d\d?)\/(\d\d?)(?:\/(\d{4}))?\s+(\d\d?):(\d\d)$/.exec(text.trim());
  if (!match) return null;
  const [day, month, hour, minute] = [Number(match[1]), Number(match[2]), Number(match[4]), Number(match[5])];
  const year = match[3] ? Number(match[3]) : undefined;
  return hour < 24 && minute < 60 ? dateAt([day, month, year], [hour, minute], now) : null;
}

/** The first whole minute that is `offset` ahead. */
export const quandoEm = (offset: number, now = Date.now()): number => Math.ceil((now + offset) / MINUTE) * MINUTE;
