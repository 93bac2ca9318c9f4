import { DAY, dateAt, dayAt, daysAhead, HOUR, MINUTE, shortDate } from '../base/calendar';
import { fullDate, hhmm, sameYear } from '../base/dates';
import { squeeze } from '../base/strings';
import { sheetLine } from '../text/commandWords';
import { stripFormat } from '../text/format';

/** How far ahead each kind may be set. */
export const AGENDA_LIMITE = { lembrete: 366 * DAY, mensagem: 30 * DAY };
/** How far ahead a scheduled message must be. */
export const AGENDA_MIN_MENSAGEM = MINUTE;
export const REMINDER_TEXT_MAX = 1000;

/** As the product API lists it. */
export interface Reminder {
  id: string;
  at: number;
  text: string;
  room_id: string;
  event_id?: string;
  repeat?: string;
  /** First due date of a monthly reminder. Keeps its day of the month: a shorter month moves `at` to its last day. */
  first?: number;
  app_id?: string;
}

/** A message that the homeserver sends later, as a delayed event (MSC4140). */
export interface ScheduledMessage {
  id: string;
  at: number;
  text: string;
  roomId: string;
  replyTo?: string;
}

export interface AgendaItem {
  kind: 'lembrete' | 'mensagem';
  id: string;
  at: number;
  text: string;
  roomId: string;
  repeat?: string;
  first?: number;
}

export function agendaPresets(now: number): { id: string; label: string; at: number }[] {
  const evening = dayAt(now, 0, 18);
  const toMonday = (8 - new Date(now).getDay()) % 7 || 7;
  return [
    { id: '1h', label: 'Em 1 hora', at: now + HOUR },
    ...(evening - now > 30 * MINUTE ? [{ id: 'hoje18', label: 'Hoje 18h', at: evening }] : []),
    { id: 'amanha9', label: 'Amanhã 9h', at: dayAt(now, 1, 9) },
    ...(toMonday > 1 ? [{ id: 'segunda9', label: 'Segunda 9h', at: dayAt(now, toMonday, 9) }] : []),
  ];
}

type TimeOfDay = [hour: number, minute: number];

/** "9", "9h", "9h30", "9:30" */
function timeOfDay(words: string): TimeOfDay | null {
  const [, hour, minute = 0] = /^(\d\d?)(?: ?[h:](?: ?(\d\d))?)?$/.exec(words) ?? [];
  return hour && Number(hour) < 24 && Number(minute) < 60 ? [Number(hour), Number(minute)] : null;
}

/** Understands "18h30", "hoje 18h", "amanhã 9h", "20/12" (at 9h), "20/12 14:30" and "20/12/2027 8h". */
export function parseAgendaWhen(phrase: string, now: number): number | null {
  const words = squeeze(phrase).toLowerCase();
  const [, day, ofDay] = /^(hoje|amanh[ãa]) (.+)$/.exec(words) ?? [];
  const [, dayOfMonth, month, year, ofDate = '9h'] = /^(\d\d?)\/(\d\d?)(?:\/(\d{4}))?(?: (.+))?$/.exec(words) ?? [];
  const time = timeOfDay(ofDay ?? (dayOfMonth ? ofDate : words));
  if (!time) return null;
  if (day) return dayAt(now, day === 'hoje' ? 0 : 1, ...time);
  if (!dayOfMonth) {
    const today = dayAt(now, 0, ...time);
    return today > now ? today : dayAt(now, 1, ...time);
  }
  const inYear = (of: number) => dateAt([Number(dayOfMonth), Number(month), of], time, now);
  const thisYear = new Date(now).getFullYear();
  const at = inYear(year ? Number(year) : thisYear);
  return !year && at !== null && at < now ? inYear(thisYear + 1) : at;
}

/** Why something can't be set for that time, or null. */
export function agendaError(at: number | null, now: number, kind: AgendaItem['kind']): string | null {
  if (at === null || !Number.isFinite(at)) return 'Não entendi o horário. Use 18h30, amanhã 9h ou 15/12 14:30.';
  const ahead = at - now;
  if (kind === 'mensagem') {
    if (ahead < AGENDA_MIN_MENSAGEM) return 'Agende para daqui a pelo menos 1 minuto.';
    return ahead > AGENDA_LIMITE.mensagem ? 'No máximo 30 dias para a frente.' : null;
  }
  if (ahead < -MINUTE) return 'Esse horário já passou.';
  return ahead > AGENDA_LIMITE.lembrete ? 'No máximo um ano para a frente.' : null;
}

/** "hoje 18:30", "amanhã 09:00", "20/12 14:30", "05/01/2027 08:00" */
export function agendaWhenLabel(at: number, now: number): string {
  const date = sameYear(at, now) ? shortDate(at) : fullDate(at);
  return `${['hoje', 'amanhã'][daysAhead(at, now)] ?? date} ${hhmm(at)}`;
}

export const repeatLabel = (at: number): string => `Todo mês, dia ${new Date(at).getDate()}`;

export function agendaItemDetail({ kind, at, repeat, first = at }: AgendaItem, now: number): string {
  const what = kind === 'lembrete' ? 'Lembrete' : 'Mensagem';
  return [what, agendaWhenLabel(at, now), ...(repeat ? [repeatLabel(first).toLowerCase()] : [])].join(' · ');
}

/** What is still to come, the next first. */
export const mergeAgenda = (reminders: Reminder[], scheduled: ScheduledMessage[], now: number): AgendaItem[] =>
  [
    ...reminders.map(({ id, at, text, room_id, repeat, first }) => ({
      kind: 'lembrete' as const,
      id,
      at,
      text,
      roomId: room_id,
      ...(repeat && { repeat, first }),
    })),
    ...scheduled.map(({ id, at, text, roomId }) => ({ kind: 'mensagem' as const, id, at, text, roomId })),
  ]
    .filter(({ at }) => at >= now - MINUTE)
    .sort((a, b) => a.at - b.at);

/** The text after "/agendar", null when something else was typed. */
export function agendarCommand(typed: string): { text: string } | null {
  const line = sheetLine(typed);
  return line?.word === 'agendar' ? { text: line.rest } : null;
}

/** The text of a reminder of a message; without the `body` it only names the sender. */
export function reminderTextFor(senderName: string, body?: string): string {
  const said = body === undefined ? '' : `: ${squeeze(stripFormat(body)) || 'mensagem sem texto'}`;
  const letters = [...`Mensagem de ${senderName}${said}`];
  return letters.length > REMINDER_TEXT_MAX ? `${letters.slice(0, REMINDER_TEXT_MAX - 1).join('')}…` : letters.join('');
}

export interface ReminderBody {
  at: number;
  text: string;
  room_id: string;
  event_id?: string;
  app_id?: string;
}

/** A monthly reminder carries the time zone, so that the product API repeats it at the same local time, DST or not. */
export const reminderBody = (
  body: ReminderBody,
  monthly: boolean,
  tz = deviceTimeZone(),
): ReminderBody & { repeat?: 'monthly'; tz?: string } => (monthly ? { ...body, repeat: 'monthly', tz } : body);

export function deviceTimeZone(): string {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC';
  } catch {
    return 'UTC';
  }
}
