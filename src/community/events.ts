import { DAY, DAY_NAMES, daysAhead, HOUR, MINUTE, momentOf, shortDate, timeLeft, weekday } from '../base/calendar';
import { fullDate, hhmm, sameYear } from '../base/dates';
import { label, oneOf, record, text, unquoted } from '../base/json';
import { latestAnswers } from './answers';
import { safeLink } from './features';
import type { CommunityEvent } from './forum';

export const CHANNEL_EVENT_TYPE = 'net.brevantis.event';
/** The event type of an RSVP: whether somebody goes. */
export const EVENT_RSVP = 'app.quindaro.event.rsvp';

/** How long an event without an end lasts. */
const USUAL_LENGTH = 2 * HOUR;

type EventMode = 'online' | 'presencial';

/** What somebody fills in to schedule an event. */
export interface EventInput {
  title: string;
  description: string;
  starts: number;
  ends?: number;
  mode?: EventMode;
  /** Of the call, when online. */
  link?: string;
  /** When in person. */
  place?: string;
}

export interface ChannelEvent extends EventInput {
  id: string;
  sender: string;
  senderName: string;
}

export interface Attendance {
  /** In the order of their answers. */
  going: { id: string; name: string }[];
  /** The viewer goes. */
  mine: boolean;
}

export interface RsvpAnswer {
  /** The event's id. */
  target: string;
  sender: string;
  senderName: string;
  ts: number;
  going: boolean;
}

type Span = Pick<ChannelEvent, 'starts' | 'ends'>;

export const eventEnd = ({ starts, ends }: Span): number => ends ?? starts + USUAL_LENGTH;

export function parseChannelEvent(event: CommunityEvent): ChannelEvent | undefined {
  const { id, type, sender, senderName, content, redacted } = event;
  const title = label(content.title);
  const starts = momentOf(unquoted(content.starts));
  if (type !== CHANNEL_EVENT_TYPE || redacted || !title || starts === undefined) return;
  const ends = momentOf(unquoted(content.ends));
  const mode = oneOf(['online', 'presencial'], content.mode, undefined);
  const link = mode === 'online' && text(content.link);
  const place = mode === 'presencial' && label(content.place);
  return {
    id,
    title,
    description: text(content.description),
    starts,
    ...(ends !== undefined && ends > starts && { ends }),
    sender,
    senderName,
    ...(mode && { mode }),
    ...(link && safeLink(link) && { link }),
    ...(place && { place }),
  };
}

export function rsvpOf({ type, sender, senderName, ts, content, redacted }: CommunityEvent): RsvpAnswer | undefined {
  const target = text(record(content['m.relates_to']).event_id);
  if (type !== EVENT_RSVP || redacted || !target) return;
  return { target, sender, senderName, ts, going: content.going === true };
}

/** The attendance of each event that has any RSVP, by event id. */
export function aggregateRsvp(answers: RsvpAnswer[], me: string): Map<string, Attendance> {
  const byEvent = new Map<string, RsvpAnswer[]>();
  for (const answer of answers) {
    const others = byEvent.get(answer.target);
    if (others) others.push(answer);
    else byEvent.set(answer.target, [answer]);
  }
  return new Map(
    [...byEvent].map(([target, its]) => {
      const going = latestAnswers(its)
        .filter((answer) => answer.going)
        .map(({ sender, senderName }) => ({ id: sender, name: senderName }));
      return [target, { going, mine: going.some(({ id }) => id === me) }];
    }),
  );
}

/** The next ones first, and the past ones latest first. */
export function splitEvents(events: CommunityEvent[], now: number): { upcoming: ChannelEvent[]; past: ChannelEvent[] } {
  const all = events
    .map(parseChannelEvent)
    .filter((item) => item !== undefined)
    .sort((a, b) => a.starts - b.starts);
  return {
    upcoming: all.filter((event) => eventEnd(event) >= now),
    past: all.filter((event) => eventEnd(event) < now).reverse(),
  };
}

export type AttendedEvent = ChannelEvent & Attendance;

/** Somebody who has left the channel no longer counts as going, unless the event is over: then they were there. */
export function withAttendance(
  event: ChannelEvent,
  { going, mine }: Attendance,
  now: number,
  hasLeft: (userId: string) => boolean,
): AttendedEvent {
  return { ...event, going: eventEnd(event) < now ? going : going.filter(({ id }) => !hasLeft(id)), mine };
}

/** `events` holds the RSVPs too. */
export function splitEventsRsvp(
  events: CommunityEvent[],
  now: number,
  me: string,
  hasLeft: (userId: string) => boolean = () => false,
): { upcoming: AttendedEvent[]; past: AttendedEvent[] } {
  const attendance = aggregateRsvp(
    events.map(rsvpOf).filter((item) => item !== undefined),
    me,
  );
  const attended = (event: ChannelEvent) =>
    withAttendance(event, attendance.get(event.id) ?? { going: [], mine: false }, now, hasLeft);
  const { upcoming, past } = splitEvents(events, now);
  return { upcoming: upcoming.map(attended), past: past.map(attended) };
}

/** Dormant: no screen shows the next event alone. */
export const nextEvent = (events: ChannelEvent[], now: number): ChannelEvent | undefined =>
  events.find((event) => eventEnd(event) >= now);

/** The first validation error, or null. */
export function validateEvent(input: EventInput, now: number): string | null {
  const { mode, link = '', place = '', starts, ends } = input;
  const title = input.title.trim();
  if (!title) return 'dê um nome ao evento';
  if (mode === 'online' && !safeLink(link)) return 'evento online precisa do link da chamada (https://…)';
  if (mode === 'presencial' && !place.trim()) return 'evento presencial precisa do local';
  if (place.length > 200) return 'local: até 200 letras';
  if (title.length > 120) return 'nome do evento: até 120 letras';
  if (!Number.isFinite(starts)) return 'diga quando começa';
  if (starts < now - HOUR) return 'o evento não pode começar no passado';
  if (ends !== undefined && !(ends > starts)) return 'o fim tem que ser depois do começo';
  if (eventEnd(input) <= now) return 'o evento já teria acabado';
  return null;
}

/** "9h", "19h30" */
function hourText(at: number): string {
  const [, minutes] = hhmm(at).split(':');
  return `${new Date(at).getHours()}h${minutes === '00' ? '' : minutes}`;
}

/** "agora", "hoje 19h30", "amanhã 9h", "sex 20h", "20/12 18h" */
export function eventWhen(starts: number, now: number, ends?: number): string {
  if (starts <= now && eventEnd({ starts, ends }) >= now) return 'agora';
  const days = daysAhead(starts, now);
  const near = ['hoje', 'amanhã'][days] ?? (days > 1 && days < 7 ? weekday(starts) : shortDate(starts));
  return `${near} ${hourText(starts)}`;
}

/** "terça, 05/03 · 19h30–21h"; with the year when that is over. */
export function eventWhenLong(starts: number, ends?: number, now = Date.now()): string {
  const day = starts < now && !sameYear(starts, now) ? fullDate(starts) : shortDate(starts);
  return `${DAY_NAMES[new Date(starts).getDay()]}, ${day} · ${hourText(starts)}${ends ? `–${hourText(ends)}` : ''}`;
}

/** "sex, 20/12 às 18h · online". Dormant: no screen shows an event in one line. */
export function eventLine({ starts, mode, place }: ChannelEvent): string {
  const where = mode === 'online' ? 'online' : mode === 'presencial' && place;
  return `${weekday(starts)}, ${shortDate(starts)} às ${hourText(starts)}${where ? ` · ${where}` : ''}`;
}

export function eventCountdown(starts: number, now: number, ends?: number): { text: string; live: boolean } {
  const end = eventEnd({ starts, ends });
  if (now < starts) return { text: `em ${timeLeft(starts - now)}`, live: false };
  return now < end ? { text: `acaba em ${timeLeft(end - now)}`, live: true } : { text: 'acabou', live: false };
}

/** How long before the start the app reminds of an event. */
export const REMINDER_AHEAD = 15 * MINUTE;

/** `REMINDER_AHEAD` of the start, or in a minute when it starts sooner; never once it has started. */
export function eventReminderAt(starts: number, now: number): number | undefined {
  const at = Math.max(starts - REMINDER_AHEAD, now + MINUTE);
  return at < starts ? at : undefined;
}

export const eventReminderChoices = (starts: number, now: number): { id: string; label: string; at: number }[] =>
  [
    { id: '15m', label: '15 minutos antes', at: starts - REMINDER_AHEAD },
    { id: '1h', label: '1 hora antes', at: starts - HOUR },
    { id: '1d', label: '1 dia antes', at: starts - DAY },
  ].filter(({ at }) => at >= now + MINUTE);

/**
 * The text of a reminder that is due `at` that time. The product API stores it in the clear, so an event of an
 * encrypted room is passed without its title.
 */
export const eventReminderText = (title: string, starts: number, at: number): string =>
  `${title ? `Evento “${title}”` : 'Um evento'} começa ${daysAhead(starts, at) === 1 ? 'amanhã ' : ''}às ${hhmm(starts)}`;
