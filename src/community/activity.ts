import type { CallPerson, VoiceSession } from '../api/calls';
import { DAY, MINUTE } from '../base/calendar';
import { counted } from '../base/strings';
import { answersText } from '../chat/timelineRows';
import { type ChannelEvent, eventEnd, eventWhen } from './events';
import type { ForumTopic } from './forum';

/** How far ahead an event may start, and how old a topic's last activity may be, for the feed to list them. */
export const EVENT_FEED_WINDOW = 7 * DAY;
export const FORUM_FEED_WINDOW = 3 * DAY;

export type VoiceSessionInfo = VoiceSession;

/** Something that goes on in a channel, now or soon. */
export interface ActivityItem {
  kind: 'call' | 'voice' | 'event' | 'forum';
  key: string;
  title: string;
  detail: string;
  live: boolean;
  ts: number;
  /** People in a voice session, or replies to a topic. */
  count?: number;
  /** The name of the voice session, or the id of the event or topic. */
  ref?: string;
  people?: CallPerson[];
  ends?: number;
  fresh?: boolean;
}

export interface ActivityCounts {
  voice: number;
  events: number;
  forum: number;
  live: boolean;
}

interface Sources {
  call?: CallPerson[];
  sessions?: VoiceSessionInfo[];
  events?: ChannelEvent[];
  threads?: ForumTopic[];
  now: number;
  /** Topics with activity after this time count as fresh. */
  forumSince?: number;
}

export const forumSince = (now = Date.now()): number => now - DAY;

function namesText(people: CallPerson[]): string {
  const names = people.slice(0, 2).map(({ name }) => name);
  return people.length > 2 ? `${names.join(', ')} e mais ${people.length - 2}` : names.join(' e ');
}

const talking = (people: CallPerson[]) => ({ detail: namesText(people), live: true, count: people.length, people });

/** The fullest voices first, then running events, coming events and topics. */
export function channelActivity(sources: Sources): ActivityItem[] {
  const { call = [], sessions = [], events = [], threads = [], now, forumSince: since = forumSince(now) } = sources;
  const voices = [
    { kind: 'call' as const, key: 'call', title: 'Chamada do canal', ts: now, ...talking(call) },
    ...sessions.map(({ name, participants, started = now }) => ({
      kind: 'voice' as const,
      key: `voice:${name}`,
      title: name,
      ts: started,
      ref: name,
      ...talking(participants),
    })),
  ];
  const planned = events
    .filter((event) => event.starts - now <= EVENT_FEED_WINDOW && eventEnd(event) > now)
    .map(({ id, title, senderName, starts, ends }) => ({
      kind: 'event' as const,
      key: `event:${id}`,
      title,
      detail: senderName && `por ${senderName}`,
      live: starts <= now,
      ts: starts,
      ...(ends && { ends }),
      ref: id,
    }));
  const topics = threads
    .filter(({ lastActivity }) => now - lastActivity <= FORUM_FEED_WINDOW)
    .map(({ id, title, senderName, replies, lastActivity }) => ({
      kind: 'forum' as const,
      key: `forum:${id}`,
      title,
      detail: replies.length ? `${senderName} · ${answersText(replies.length)}` : senderName,
      live: false,
      ts: lastActivity,
      count: replies.length,
      ref: id,
      fresh: lastActivity > since,
    }));
  return [
    ...voices.filter(({ count }) => count).sort((a, b) => b.count - a.count),
    ...planned.filter(({ live }) => live),
    ...planned.filter(({ live }) => !live).sort((a, b) => a.ts - b.ts),
    ...topics.sort((a, b) => b.ts - a.ts),
  ];
}

export const isVoice = ({ kind }: ActivityItem): boolean => kind === 'call' || kind === 'voice';

const isEventSoon = ({ kind, ts }: ActivityItem, now: number): boolean => kind === 'event' && ts - now < DAY;

export const activityCounts = (items: ActivityItem[], now: number): ActivityCounts => ({
  voice: items.filter(isVoice).reduce((sum, { count = 0 }) => sum + count, 0),
  events: items.filter((item) => isEventSoon(item, now)).length,
  forum: items.filter(({ fresh }) => fresh).length,
  live: items.some(({ live }) => live),
});

/** What stands out at the top of the feed. */
export const activityHighlights = (items: ActivityItem[], now: number): ActivityItem[] =>
  items.filter((item) => item.live || item.fresh || isEventSoon(item, now));

/** The items of the feed, each section after its title. */
export function activitySections(items: ActivityItem[]): (string | ActivityItem)[] {
  const sections = {
    'Ao vivo': items.filter(({ live }) => live),
    'Próximos eventos': items.filter(({ kind, live }) => kind === 'event' && !live),
    'No fórum': items.filter(({ kind }) => kind === 'forum'),
  };
  return Object.entries(sections).flatMap(([title, its]) => (its.length ? [title, ...its] : []));
}

export function activityAgo(ts: number, now: number): string {
  const minutes = Math.floor((now - ts) / MINUTE);
  if (minutes < 1) return 'agora há pouco';
  if (minutes < 60) return `há ${minutes} min`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `há ${hours} h`;
  const days = Math.floor(hours / 24);
  return `há ${counted(days, 'dia')}`;
}

export function activityWhen({ kind, live, ts }: ActivityItem, now: number): string {
  if (live) return 'agora';
  return kind === 'event' ? eventWhen(ts, now) : activityAgo(ts, now);
}
