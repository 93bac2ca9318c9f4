import { DAY } from '../base/calendar';
import { own } from '../base/json';
import { dotted, shorten } from '../base/strings';
import type { NotifyLevel } from '../session/records';
import type { InboxItem } from './inboxItems';
import { inDnd, NOTIFY_APP_NAME, type NotifyKind, type NotifyPrefs, shouldNotify } from './prefs';
import { hashed } from './wording';

export interface NotificationText {
  title: string;
  body: string;
}

export interface NotificationInput {
  kind: NotifyKind;
  who?: string;
  roomName?: string;
  /** Replaces the kind's default title. */
  title?: string;
  body?: string;
  encrypted?: boolean;
  decrypted?: boolean;
  preview: NotifyPrefs['preview'];
}

const MAX_TITLE = 120;
const MAX_BODY = 240;

const TITLES: Record<NotifyKind, (who: string, room: string) => string> = {
  mention: (who, room) => `${who} mencionou você${room && ` em ${hashed(room)}`}`,
  dm: (who, room) => (room && room !== who ? `${who} · ${room}` : who),
  message: (who, room) => who + (room && ` em ${hashed(room)}`),
  contact: (who) => `${who} quer falar com você`,
  friend: (who) => `${who} quer ser seu amigo`,
  invite: (who, room) => `${who} convidou você para ${room ? hashed(room) : 'um canal'}`,
  event: (_, room) => (room ? `Evento em ${hashed(room)}` : 'Evento começando'),
  app: () => NOTIFY_APP_NAME,
};

const MESSAGES: NotifyKind[] = ['mention', 'dm', 'message'];

/** A notification's texts, reduced to what the preview setting allows. */
export function notifyText(input: NotificationInput): NotificationText {
  const { kind, who, roomName, encrypted, decrypted, preview } = input;
  if (preview === 'none') return { title: NOTIFY_APP_NAME, body: 'Nova notificação' };
  const title = input.title || own(TITLES, kind)?.(who?.trim() || 'Alguém', roomName?.trim() ?? '') || '';
  const usual = MESSAGES.includes(kind) ? 'Nova mensagem' : '';
  // The title of a message's reminder goes on with the message.
  if (preview === 'name') return { title: title.replace(/^(Lembrete: Mensagem de [^:]*):.*/s, '$1'), body: usual };
  const unread = usual && encrypted && !decrypted ? 'Mensagem cifrada' : '';
  const request = kind === 'contact' ? 'Pedido de contato: aceite ou recuse.' : '';
  return {
    title: shorten(title, MAX_TITLE),
    body: shorten(unread || input.body?.trim() || usual || request, MAX_BODY),
  };
}

/** Inbox items that are announced as what they are. */
const AS_LISTED = ['invite', 'contact', 'friend', 'event', 'app'] as const;

/** `dm`: the item's room is a direct conversation or a group. */
export function inboxNotifyKind({ kind }: Pick<InboxItem, 'kind'>, dm = false): NotifyKind | undefined {
  if (kind === 'mention') return dm ? 'dm' : 'mention';
  return kind === 'update' ? 'app' : AS_LISTED.find((one) => one === kind);
}

/** Items to announce: those not in `shown` that are newer than `since`, or an event in progress. */
export const freshInboxItems = (items: InboxItem[], shown: ReadonlySet<string>, since: number): InboxItem[] =>
  items.filter(({ kind, key, ts, live }) => !shown.has(key) && (ts > since || (kind === 'event' && live)));

/** A notification to show when a channel event starts. */
export interface EventAlarm {
  key: string;
  roomId?: string;
  at: number;
  title: string;
}

/** Alarms for the events of the next 24 hours that may be announced when they start. */
export function eventAlarms(
  items: InboxItem[],
  prefs: NotifyPrefs,
  now: number,
  levelOf?: (roomId: string) => NotifyLevel | undefined,
): EventAlarm[] {
  return items
    .flatMap(({ kind, key, live, starts, roomId, title }) => {
      if (kind !== 'event' || live || starts === undefined || starts <= now || starts > now + DAY) return [];
      const level = roomId ? levelOf?.(roomId) : undefined;
      return shouldNotify({ kind, prefs, now: new Date(starts), level }) ? [{ key, roomId, at: starts, title }] : [];
    })
    .sort((a, b) => a.at - b.at);
}

export interface CallNotification extends NotificationText {
  tag: 'call';
  requireInteraction: true;
  roomId: string;
  video: boolean;
}

/** The notification of a ringing call, none while the user is not to be disturbed. */
export function callNotification(
  { roomId, fromName, group, video }: { roomId: string; fromName: string; group?: string; video: boolean },
  prefs: NotifyPrefs,
  now = new Date(),
): CallNotification | null {
  if (inDnd(prefs, now)) return null;
  const words =
    prefs.preview === 'none'
      ? { title: NOTIFY_APP_NAME, body: 'Chamada recebida' }
      : {
          title: shorten(`${fromName.trim() || 'Alguém'} está chamando`, MAX_TITLE),
          body: dotted(video ? 'Chamada de vídeo' : 'Chamada de voz', group),
        };
  return { tag: 'call', requireInteraction: true, roomId, video, ...words };
}
