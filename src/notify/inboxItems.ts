import { DAY, HOUR, MINUTE } from '../base/calendar';
import { shorten } from '../base/strings';
import type { ChannelEvent } from '../community/events';
import { hashed } from './wording';

export const INBOX_MAX = 200;
/** How long an accepted invite stays listed. */
export const INVITE_WINDOW = 7 * DAY;
/** How far ahead events are listed. */
export const EVENT_WINDOW = DAY;

/** How long an event without an end stays in the inbox. */
const LISTED_MS = HOUR;

export type InboxKind = 'mention' | 'invite' | 'contact' | 'friend' | 'event' | 'app' | 'update';

/** A version of the app that can be installed. */
export interface AppUpdate {
  app: string;
  disponivel: boolean;
  versao: string;
  notas?: string;
  tipo: 'ota' | 'binario';
  url?: string;
  obrigatoria: boolean;
  publicadaEm?: number;
}

export interface InboxItem {
  kind: InboxKind;
  /** The kind and an id. The stored state, notifications and pushes use the same key, which deduplicates them. */
  key: string;
  title: string;
  detail: string;
  ts: number;
  who?: { id: string; name: string };
  roomId?: string;
  eventId?: string;
  userId?: string;
  /** Waits for an answer, or must be installed: can't be deleted, and archiving doesn't hide it. */
  pending?: boolean;
  /** An event in progress. */
  live?: boolean;
  starts?: number;
  noticeId?: string;
  appId?: string;
  postId?: string;
  update?: Pick<AppUpdate, 'app' | 'versao' | 'tipo' | 'url' | 'obrigatoria'>;
}

/** What an app tells the user through the product API. */
export interface InboxNotice {
  id: string;
  app_id: string;
  app_name?: string;
  title: string;
  body?: string;
  at: number;
  room_id?: string;
  event_id?: string;
  post_id?: string;
}

export interface InboxSources {
  now: number;
  mentions?: {
    roomId: string;
    roomName: string;
    eventId: string;
    sender: string;
    senderName: string;
    body: string;
    ts: number;
    /** The room is a direct conversation or a group. */
    dm: boolean;
  }[];
  invites?: { roomId: string; roomName: string; inviter: string; inviterName: string; ts: number }[];
  contacts?: { roomId: string; userId: string; name: string; ts: number }[];
  friends?: { userId: string; name: string; ts: number }[];
  events?: { roomId: string; roomName: string; event: Pick<ChannelEvent, 'id' | 'title' | 'starts' | 'ends'> }[];
  notices?: InboxNotice[];
  update?: AppUpdate | null;
}

type Source<K extends keyof InboxSources> = NonNullable<InboxSources[K]> extends (infer T)[] ? T : never;

/** A direct conversation is named after the sender, who is in the title already. */
function placeOf({ roomName, senderName, dm }: Source<'mentions'>): string {
  if (!dm) return ` em ${hashed(roomName)}`;
  return roomName === senderName ? '' : ` em ${roomName}`;
}

function mentionItem(mention: Source<'mentions'>): InboxItem {
  const { roomId, eventId, sender, senderName, body, ts } = mention;
  return {
    kind: 'mention',
    key: `mention:${eventId}`,
    title: `${senderName} mencionou você${placeOf(mention)}`,
    detail: shorten(body.trim(), 160),
    ts,
    roomId,
    eventId,
    who: { id: sender, name: senderName },
  };
}

const inviteItem = ({ roomId, roomName, inviter, inviterName, ts }: Source<'invites'>): InboxItem => ({
  kind: 'invite',
  key: `invite:${roomId}`,
  title: `${inviterName} convidou você para ${hashed(roomName)}`,
  detail: 'Você já entrou. Abra para conhecer o canal.',
  ts,
  roomId,
  who: { id: inviter, name: inviterName },
});

const contactItem = ({ roomId, userId, name, ts }: Source<'contacts'>): InboxItem => ({
  kind: 'contact',
  key: `contact:${roomId}`,
  title: `${name} quer falar com você`,
  detail: 'Pedido de contato: aceite ou recuse.',
  ts,
  roomId,
  userId,
  who: { id: userId, name },
  pending: true,
});

const friendItem = ({ userId, name, ts }: Source<'friends'>): InboxItem => ({
  kind: 'friend',
  key: `friend:${userId}`,
  title: `${name} quer ser seu amigo`,
  detail: 'Pedido de amizade.',
  ts,
  userId,
  who: { id: userId, name },
  pending: true,
});

function eventItem({ roomId, roomName, event }: Source<'events'>, now: number): InboxItem[] {
  const { id, title, starts } = event;
  const ends = event.ends ?? starts + LISTED_MS;
  if (ends < now || starts > now + EVENT_WINDOW) return [];
  const live = starts <= now && now < ends;
  return [
    {
      kind: 'event',
      key: `event:${id}`,
      title: `${title} · ${hashed(roomName)}`,
      detail: eventSoon(starts, ends, now),
      ts: live ? starts : Math.min(starts - EVENT_WINDOW, now),
      roomId,
      eventId: id,
      live,
      starts,
    },
  ];
}

const noticeItem = (notice: InboxNotice): InboxItem => ({
  kind: 'app',
  key: `app:${notice.id}`,
  title: notice.app_name ? `${notice.app_name}: ${notice.title}` : notice.title,
  detail: shorten(notice.body?.trim() ?? '', 300),
  ts: notice.at,
  roomId: notice.room_id,
  eventId: notice.event_id,
  noticeId: notice.id,
  appId: notice.app_id,
  ...(notice.post_id && { postId: notice.post_id }),
});

function updateItem(update: AppUpdate, now: number): InboxItem[] {
  const { app, disponivel, versao, notas, tipo, url, obrigatoria, publicadaEm } = update;
  if (!disponivel || !versao) return [];
  const notes = notas?.trim();
  return [
    {
      kind: 'update',
      key: `update:${app}:${versao}`,
      title: 'Atualização disponível',
      detail: shorten(`Vorla ${versao}${notes ? `: ${notes}` : ''}`, 300),
      ts: publicadaEm ?? now,
      pending: obrigatoria,
      update: { app, versao, tipo, url, obrigatoria },
    },
  ];
}

/** The newest items, running events first, and all that wait for an answer, however old. */
export function buildInbox(sources: InboxSources): InboxItem[] {
  const { now, mentions = [], invites = [], contacts = [], friends = [], events = [], notices = [], update } = sources;
  const items = new Map<string, InboxItem>();
  for (const item of [
    ...mentions.map(mentionItem),
    ...invites.filter(({ ts }) => now - ts <= INVITE_WINDOW).map(inviteItem),
    ...contacts.map(contactItem),
    ...friends.map(friendItem),
    ...events.flatMap((event) => eventItem(event, now)),
    ...notices.map(noticeItem),
    ...(update ? updateItem(update, now) : []),
  ]) {
    const same = items.get(item.key);
    if (!same || item.ts > same.ts) items.set(item.key, item);
  }
  return [...items.values()].sort(inOrder).filter(({ pending }, index) => pending || index < INBOX_MAX);
}

const inOrder = (a: InboxItem, b: InboxItem) => Number(b.live ?? false) - Number(a.live ?? false) || b.ts - a.ts;

/** Adds the update's item; returns the same list when there is nothing to add. */
export function comAtualizacao(items: InboxItem[], update?: AppUpdate | null, now = Date.now()): InboxItem[] {
  const added = buildInbox({ now, update }).filter(({ key }) => !items.some((item) => item.key === key));
  return added.length ? [...items, ...added].sort(inOrder) : items;
}

/** "acontecendo agora", "começa em 5 min" */
export function eventSoon(starts: number, ends: number | undefined, now: number): string {
  if (starts <= now) return ends !== undefined && ends > now ? 'acontecendo agora' : 'começou agora';
  const minutes = Math.round((starts - now) / MINUTE);
  return minutes < 60 ? `começa em ${Math.max(1, minutes)} min` : `começa em ${Math.round(minutes / 60)} h`;
}
