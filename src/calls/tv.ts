// Dormant: a channel's TV. No screen shows or sets it yet; only the timeline tells of changes.

import { DAY, daysAhead, MINUTE, shortDate } from '../base/calendar';
import { twoDigits } from '../base/dates';
import { number, record, shortText, text } from '../base/json';
import { counted } from '../base/strings';
import { DAY_SHORT } from './programme';
import { isYouTubeChannelId, parseYouTube, type TvSource, tvEmbedUrl, tvWatchUrl } from './youtube';

export interface TvNext {
  title: string;
  /** Its start time. */
  at: number;
}

/** Room state: what a channel's TV shows. An empty content switches the TV off. */
export interface TvState extends TvSource {
  provider: 'youtube';
  /** As somebody typed it, so not safe to open: links use `tvWatchUrl`. */
  url: string;
  title?: string;
  channel_name?: string;
  /**
   * The YouTube channel behind the source, when known. It comes from the form's channel link or
   * from a live_channel source, and tvSubscribeUrl needs it for videos and playlists.
   */
  channel_id?: string;
  next?: TvNext;
}

export const TV_EVENT = 'net.brevantis.tv';
export const TV_TITLE_MAX = 120;
export const TV_REMIND_BEFORE_MS = 600_000;

const CHANNEL_NAME_MAX = 60;
const NEXT_SHOWN_MS = 7_200_000;

/**
 * NaN serves as the mark for a missing or wrong time, because 0 would be a valid one. Without both
 * a title and a time there is no next live.
 */
const parseNext = (value: unknown): TvNext | null => {
  const next = record(value);
  const title = shortText(next.title, TV_TITLE_MAX);
  const at = number(next.at, Number.NaN);
  return title && !Number.isNaN(at) ? { title, at } : null;
};

/**
 * Reads room state that anybody with the right to set it may have written in any shape. A wrong
 * provider or source gives null, which callers take as a TV that is off, while a bad optional
 * field is merely left out. The conditional spreads keep absent fields from appearing as undefined
 * or empty keys.
 */
export const parseTvState = (content: unknown): TvState | null => {
  const stored = record(content);
  // The cast claims more than is known yet: the kind may still be any text. The next line settles
  // it, because tvEmbedUrl gives an empty address for an unknown kind or a malformed id.
  const source = { kind: text(stored.kind), id: text(stored.id) } as TvSource;
  if (stored.provider !== 'youtube' || !tvEmbedUrl(source)) return null;
  const title = shortText(stored.title, TV_TITLE_MAX);
  const channelName = shortText(stored.channel_name, CHANNEL_NAME_MAX);
  // The stored id goes first, then the source's own. The second can match just for a live_channel
  // source, since video ids have 11 characters and playlist ids other prefixes.
  const channelId = [text(stored.channel_id), source.id].find(isYouTubeChannelId);
  const next = parseNext(stored.next);
  return {
    provider: 'youtube',
    ...source,
    url: typeof stored.url === 'string' ? stored.url : tvWatchUrl(source),
    ...(title && { title }),
    ...(channelName && { channel_name: channelName }),
    ...(channelId && { channel_id: channelId }),
    ...(next && { next }),
  };
};

export interface TvForm {
  url: string;
  title?: string;
  channelName?: string;
  channelUrl?: string;
  next?: TvNext;
}

/**
 * Gives the first problem of a planned live, or null. A start up to a minute ago still passes, so
 * a form filled in for the current minute is not refused.
 */
const nextError = ({ title, at }: TvNext, now: number): string | null => {
  if (!title.trim()) return 'dê um título para a próxima live';
  if (title.trim().length > TV_TITLE_MAX) return 'título da próxima live: até 120 letras';
  // The finite check has to be there for NaN, which would slip through both comparisons as false.
  if (!Number.isFinite(at) || at < now - MINUTE) return 'o horário da próxima live já passou';
  return at > now + 366 * DAY ? 'a próxima live pode ser marcada até um ano para frente' : null;
};

/**
 * Turns a filled form into room state, or the first error to show. Texts that are too long are
 * refused here, whereas parseTvState shortens them. The time comes in as a parameter and matters
 * to the next live alone.
 */
export const tvSourceFrom = (form: TvForm, now: number): TvState | { error: string } => {
  const source = parseYouTube(form.url);
  if ('error' in source) return source;
  const title = form.title?.trim();
  if (title && title.length > TV_TITLE_MAX) return { error: 'título: até 120 letras' };
  const channelName = form.channelName?.trim();
  if (channelName && channelName.length > CHANNEL_NAME_MAX) return { error: 'nome do canal do YouTube: até 60 letras' };
  // With no channel link typed, the source itself is reused, so that a live_channel source
  // supplies its own channel id. The identity check two lines below relies on this: a different
  // object means that a link was typed, and then it must name a channel. A video without a channel
  // link thus passes with no id.
  const channel = form.channelUrl?.trim() ? parseYouTube(form.channelUrl) : source;
  const channelId = 'kind' in channel && channel.kind === 'live_channel' ? channel.id : '';
  if (!channelId && channel !== source) return { error: 'link do canal do YouTube: use o endereço com /channel/UC…' };
  const error = form.next && nextError(form.next, now);
  if (error) return { error };
  return {
    provider: 'youtube',
    ...source,
    url: form.url.trim(),
    ...(title && { title }),
    ...(channelName && { channel_name: channelName }),
    ...(channelId && { channel_id: channelId }),
    ...(form.next && { next: { title: form.next.title.trim(), at: form.next.at } }),
  };
};

/** The next live, until two hours after its start. */
export const tvNextShown = (state: TvState | null, now: number): TvNext | null =>
  state?.next && state.next.at > now - NEXT_SHOWN_MS ? state.next : null;

/**
 * Ten minutes before the start, but at least 5 seconds from now, so a live that is 3 minutes away
 * still gets a reminder in the future. Null once the start has come.
 */
export const tvReminderAt = (next: TvNext, now: number): number | null =>
  next.at > now ? Math.max(now + 5000, next.at - TV_REMIND_BEFORE_MS) : null;

export const tvReminderText = (next: TvNext, label: string): string => `Live em ${label}: ${next.title}`;

/**
 * A reminder is recognised by its room and exact text. Renaming the live or changing the label
 * makes an existing one unrecognisable, while a new start time does not, as the text holds no
 * time.
 */
export const tvHasReminder = (
  reminders: { room_id: string; text: string }[],
  roomId: string,
  next: TvNext,
  label: string,
): boolean => reminders.some((one) => one.room_id === roomId && one.text === tvReminderText(next, label));

export const tvNextBadge = (at: number, now: number): { day: string; time: string } => {
  const date = new Date(at);
  const days = daysAhead(at, now);
  // Weekdays cover 2 to 6 days ahead; at 7 the name would be today's again. Past days find neither
  // a word in the list below nor a weekday, because index -1 is undefined, and end up with the
  // date.
  const weekday = days > 1 && days < 7 ? DAY_SHORT[date.getDay()] : undefined;
  return {
    day: ['HOJE', 'AMANHÃ'][days] ?? weekday ?? shortDate(at),
    time: `${date.getHours()}h${date.getMinutes() ? twoDigits(date.getMinutes()) : ''}`,
  };
};

/**
 * Counts full days elapsed, not midnights passed: something from 23 hours ago is still 'hoje', and
 * so is a time in the future. Units are rounded down, with 30 days to a month and 365 to a year,
 * so 364 days read as 12 months.
 */
export const tvAgoText = (then: number, now: number): string => {
  const days = Math.floor((now - then) / DAY);
  const ago = (length: number, one: string, many: string) => `há ${counted(Math.floor(days / length), one, many)}`;
  if (days <= 0) return 'hoje';
  if (days === 1) return 'ontem';
  if (days < 7) return ago(1, 'dia', 'dias');
  if (days < 30) return ago(7, 'semana', 'semanas');
  return days < 365 ? ago(30, 'mês', 'meses') : ago(365, 'ano', 'anos');
};

/** What the timeline says of a change of the TV, null when it says nothing. */
export const tvChangeText = (previous: unknown, next: unknown): string | null => {
  // Both sides are parsed first, so an empty content and an invalid one are treated alike, as off.
  const before = parseTvState(previous);
  const after = parseTvState(next);
  if (!after) return before && 'desligou a TV do canal.';
  const title = after.title ? `: ${after.title}` : '';
  if (!before) return `ligou a TV do canal${title}. Abra a aba TV para assistir.`;
  // A change of source or title wins over a change of the next live: when both happen at once, the
  // next live is not mentioned.
  if (before.kind !== after.kind || before.id !== after.id || before.title !== after.title)
    return `trocou o que passa na TV do canal${title}.`;
  // Two missing lives compare as equal here. Removing a next live differs, yet stays silent
  // because there is nothing new to announce.
  const sameNext = before.next?.at === after.next?.at && before.next?.title === after.next?.title;
  return after.next && !sameNext ? `marcou a próxima live: ${after.next.title}.` : null;
};

export const slowBadge = (seconds: number): string => (seconds > 0 ? `modo lento: ${seconds} s entre mensagens` : '');
