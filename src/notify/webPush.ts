// Dormant: makes a notification of a browser's push message. The app in a browser registers for no pushes.

import { isRecord, type Json, own, text } from '../base/json';
import type { NotifyLevel } from '../session/records';
import { localpart } from '../text/nick';
import { type NotificationText, notifyText } from './notifications';
import { type NotifyKind, type NotifyPrefs, shouldNotify } from './prefs';
import { classifyPush, mentionsMe, type Reader } from './push';

const TEXTS = [
  'room_id',
  'room_name',
  'room_alias',
  'membership',
  'event_id',
  'sender',
  'sender_display_name',
  'type',
] as const;

export type WebPushPayload = { [K in (typeof TEXTS)[number]]?: string } & {
  user_is_target?: true;
  unread?: number;
  content?: Json;
};

export interface WebPushContext extends Reader {
  /** Direct conversations and groups. */
  dmRooms?: string[];
  levels?: Record<string, NotifyLevel>;
  encryptedRooms?: string[];
}

export interface WebNotification extends NotificationText {
  kind: NotifyKind;
  /** A notification replaces the one of the same tag. */
  tag: string;
  target: string;
}

/** The members of a push that are known; null when it names neither an event nor a room. */
export function webPushPayload(raw: unknown): WebPushPayload | null {
  if (!isRecord(raw)) return null;
  const payload: WebPushPayload = {
    ...Object.fromEntries(TEXTS.filter((name) => text(raw[name])).map((name) => [name, raw[name]])),
    ...(raw.user_is_target === true && { user_is_target: true }),
    ...(typeof raw.unread === 'number' && { unread: raw.unread }),
    ...(isRecord(raw.content) && { content: raw.content }),
  };
  return payload.type || payload.event_id || payload.room_id ? payload : null;
}

/** What a tap on a notification opens. */
export function notifyTarget(kind: NotifyKind, roomId?: string): string {
  if (kind === 'friend' || !roomId) return 'inbox';
  if (kind === 'contact') return `request:${roomId}`;
  return kind === 'event' ? `events:${roomId}` : roomId;
}

export function webPushNotice(
  raw: unknown,
  prefs: NotifyPrefs,
  context: WebPushContext,
  now: Date,
): WebNotification | null {
  const payload = webPushPayload(raw);
  if (!payload) return null;
  const { me, myNames, dmRooms = [], levels = {}, encryptedRooms = [] } = context;
  const { room_id: roomId = '', event_id: eventId, sender, membership } = payload;
  const type = payload.type ?? (eventId ? 'm.room.message' : '');
  const dm = dmRooms.includes(roomId);
  const content: Json = { ...(type === 'm.room.member' && { membership }), ...payload.content };
  const kind = classifyPush({ type, sender, state_key: payload.user_is_target && me, content }, { me, myNames, dm });
  const mention = mentionsMe(content, { me, myNames });
  if (!kind || !shouldNotify({ kind, mention, prefs, now, level: own(levels, roomId), roomId })) return null;

  const who = payload.sender_display_name ?? localpart(sender ?? '');
  const words = notifyText({
    kind,
    who,
    roomName: payload.room_name ?? (dm ? who : payload.room_alias?.replace(/^#|:.*/gs, '')),
    title: kind === 'friend' || kind === 'app' ? text(content.title) : undefined,
    body: text(content.body),
    encrypted: type === 'm.room.encrypted' || encryptedRooms.includes(roomId),
    preview: prefs.preview,
  });
  const tag = roomId ? `room:${roomId}` : eventId ? `ev:${eventId}` : `${kind}:${now.getTime()}`;
  return { kind, ...words, tag, target: notifyTarget(kind, roomId) };
}
