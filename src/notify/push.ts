import { isRecord, type Json, number, record, text, texts } from '../base/json';
import { stripFormat } from '../text/format';
import { mayMention } from '../text/names';
import { localpart } from '../text/nick';
import { NUDGE_EVENT } from './nudge';
import type { NotifyKind } from './prefs';

/** App ids of the homeserver's pushers, by platform. */
export const PUSH_APP_IDS = { android: 'app.quindaro.android', ios: 'app.quindaro.ios', web: 'app.quindaro.web' };

/** Types of the pushes that the product's own server sends. */
export const PUSH_PRODUCT_TYPES = { friend: 'app.vorla.friend', app: 'app.vorla.app' };

/** A parsed push. The homeserver's pushes carry only the ids of the event and its room. */
export interface PushData {
  eventId?: string;
  roomId?: string;
  type?: string;
  sender?: string;
  senderName?: string;
  content?: Json;
  unread?: number;
}

const CONTENT_PREFIX = 'content_';

function parsedRecord(value: unknown): Json | undefined {
  if (typeof value !== 'string') return isRecord(value) ? value : undefined;
  try {
    const parsed: unknown = JSON.parse(value);
    return isRecord(parsed) ? parsed : undefined;
  } catch {
    return undefined;
  }
}

/** Some push services carry only flat texts, so the content may come as JSON, or each of its fields as "content_…". */
function contentOf(push: Json): Json | undefined {
  const flat = Object.entries(push)
    .filter(([name, value]) => name.startsWith(CONTENT_PREFIX) && typeof value === 'string')
    .map(([name, value]) => [name.slice(CONTENT_PREFIX.length), value]);
  const content = parsedRecord(push.content);
  return flat.length ? { ...content, ...Object.fromEntries(flat) } : content;
}

function countOf(value: unknown): number | undefined {
  const count = /^\d+$/.test(text(value)) ? Number(value) : number(value, Number.NaN);
  return Number.isFinite(count) ? count : undefined;
}

export function parsePushData(raw: unknown): PushData | null {
  if (!isRecord(raw)) return null;
  const push: Json = { ...(typeof raw.dataString === 'string' && parsedRecord(raw.dataString)), ...raw };
  const type = text(push.type);
  if (!text(push.event_id) && !Object.values(PUSH_PRODUCT_TYPES).includes(type)) return null;
  const fields: PushData = {
    eventId: text(push.event_id) || undefined,
    roomId: text(push.room_id) || undefined,
    type: type || undefined,
    sender: text(push.sender) || undefined,
    senderName: text(push.sender_display_name) || undefined,
    content: contentOf(push),
    unread: countOf(push.unread) ?? countOf(record(push.counts).unread),
  };
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
}

/** The user whom an event may mention. */
export interface Reader {
  me: string;
  myNames?: string[];
}

/** The event names the user, by MSC3952 mentions or by a name in its text. */
export function mentionsMe(content: unknown, { me, myNames = [] }: Reader): boolean {
  const event = record(content);
  const intended = record(event['m.mentions']);
  if (texts(intended.user_ids).includes(me) || intended.room === true) return true;
  const names = [localpart(me), ...myNames].filter((name) => name.length >= 2);
  return mayMention(stripFormat(text(event.body)), ...names);
}

export interface PushedEvent {
  type: string;
  sender?: string;
  state_key?: string;
  content?: unknown;
}

/** The kind of notification that an event causes, if any. `dm`: the room is a direct conversation or a group. */
export function classifyPush(event: PushedEvent, reader: Reader & { dm: boolean }): NotifyKind | null {
  const { type, sender, state_key } = event;
  const { me, dm } = reader;
  const content = record(event.content);
  if (type === PUSH_PRODUCT_TYPES.friend) return 'friend';
  if (type === PUSH_PRODUCT_TYPES.app) return 'app';
  if (sender && sender === me) return null;
  if (type === 'm.room.member') {
    if (state_key !== me || content.membership !== 'invite') return null;
    return content.is_direct === true ? 'contact' : 'invite';
  }
  if (type === 'm.room.encrypted') return dm ? 'dm' : 'message';
  const isEdit = record(content['m.relates_to']).rel_type === 'm.replace';
  if ((type !== 'm.room.message' && type !== NUDGE_EVENT) || isEdit) return null;
  if (dm) return 'dm';
  return mentionsMe(content, reader) ? 'mention' : 'message';
}

/** The key of the inbox item for the same thing, to deduplicate notifications. */
export function pushInboxKey(
  kind: NotifyKind,
  { eventId = '', roomId = '', sender = '', content }: Pick<PushData, 'eventId' | 'roomId' | 'sender' | 'content'>,
): string {
  const field = (name: string) => text(content?.[name]);
  switch (kind) {
    case 'invite':
    case 'contact':
      return `${kind}:${roomId}`;
    case 'friend':
      return `friend:${field('user_id') || sender}`;
    case 'app':
      return `app:${field('notice_id') || field('id') || eventId}`;
    case 'event':
      return `event:${field('event_id') || eventId}`;
    default:
      return `mention:${eventId}`;
  }
}
