// Local notifications, which the app itself shows on a phone, and the taps on them.
import { MINUTE } from '../../base/calendar';
import { ignore } from '../../base/ignore';
import { type Json, text } from '../../base/json';
import { inForeground } from '../../platform/foreground';
import * as phone from '../../platform/notifications';
import type { ChatSession } from '../../session/ChatSession';
import type { InboxItem } from '../inboxItems';
import {
  type CallNotification,
  eventAlarms,
  freshInboxItems,
  inboxNotifyKind,
  type NotificationText,
  notifyText,
} from '../notifications';
import { NOTIFY_KINDS, type NotifyKind, type NotifyPrefs, notifyPrefs, shouldNotify } from '../prefs';
import { changeMirror, hasSignedOut, markShown, readMirror } from './mirrorFile';

const CHANNELS = {
  sounding: {
    id: 'mensagens',
    name: 'Mensagens',
    importance: 'HIGH',
    sound: true,
    vibration: [0, 200, 120, 200],
    isPrivate: true,
  },
  silent: { id: 'mensagens-sem-som', name: 'Mensagens sem som', importance: 'DEFAULT', sound: false, isPrivate: true },
  call: { id: 'vorla-chamada', name: 'Chamadas', importance: 'MAX', sound: true, vibration: [0, 600, 400, 600] },
} satisfies Record<string, phone.Channel>;

const CALL = 'call';

/** When this run began: older items are no news. */
const loadedAt = Date.now();
let activeRoomId: string | undefined;

export function setActiveRoom(roomId?: string | null): void {
  activeRoomId = roomId ?? undefined;
}

/** The arguments of `shouldNotify` that depend on the moment. */
export const situation = () => ({ now: new Date(), focused: inForeground(), activeRoomId });

export async function ensureChannels(): Promise<void> {
  await phone.setChannel(CHANNELS.sounding);
  await phone.setChannel(CHANNELS.silent);
}

export async function present(
  key: string,
  words: NotificationText,
  about: { kind: NotifyKind; roomId?: string; eventId?: string },
  { sound }: NotifyPrefs,
  at?: number,
): Promise<void> {
  const channel = sound ? CHANNELS.sounding : CHANNELS.silent;
  await phone.show({ id: key, ...words, data: { ...about, key }, channel, at }).catch(() => {});
}

export interface NotificationTap {
  roomId?: string;
  /** The message that the notification is about; none when the room is to open at its end. */
  eventId?: string;
  kind?: NotifyKind;
}

const subjectOf = ({ kind, roomId, room_id, eventId }: Json): NotificationTap => ({
  roomId: text(roomId) || text(room_id) || undefined,
  eventId: text(eventId) || undefined,
  kind: NOTIFY_KINDS.find(({ k }) => k === kind)?.k,
});

/** Whether a notification that arrives while the app runs shows and sounds. In front, the app makes its own sounds. */
export function onArrival(data: Json): { show: boolean; sound: boolean } {
  const prefs = notifyPrefs(readMirror().prefs);
  const { kind, roomId } = subjectOf(data);
  const isOnScreen = inForeground() && !!roomId && roomId === activeRoomId;
  const show = kind ? shouldNotify({ ...situation(), kind, prefs, roomId }) : !isOnScreen;
  return { show, sound: show && prefs.sound && !inForeground() };
}

/** Calls back for the tap that opened the app and for every later one, each only once. */
export function onPushOpen(callback: (tap: NotificationTap) => void): () => void {
  const follow = (data: Json) => {
    phone.forgetTap();
    callback(subjectOf(data));
  };
  const opening = phone.lastTap();
  if (opening) follow(opening);
  return phone.onTap(follow);
}

/** Marks the events whose alarm has gone off as announced. */
function markRung(): void {
  markShown(...Object.entries(readMirror().alarms).flatMap(([key, at]) => (at <= Date.now() ? key : [])));
}

export async function notifyInbox(session: ChatSession, items: InboxItem[]): Promise<void> {
  if (hasSignedOut(session.creds)) return;
  markRung();
  const fresh = freshInboxItems(items, new Set(readMirror().shown), session.serverNow(loadedAt)).filter(
    ({ kind, live }) => kind !== 'event' || live,
  );
  // Before the rules are asked, so that what they refuse isn't offered again.
  markShown(...fresh.map(({ key }) => key));
  for (const item of fresh) {
    const { key, roomId, eventId, who, title, detail } = item;
    if (hasSignedOut(session.creds)) return;
    const room = roomId ? session.room(roomId) : undefined;
    const kind = inboxNotifyKind(item, !!room && room.kind !== 'channel');
    const prefs = session.notifyPrefs();
    const level = roomId ? session.notifyLevel(roomId) : undefined;
    const mention = item.kind === 'mention';
    if (!kind || !shouldNotify({ ...situation(), kind, mention, prefs, level, roomId })) continue;
    const words = notifyText({
      kind,
      who: who?.name,
      roomName: room?.name,
      title: mention ? undefined : title,
      body: detail,
      encrypted: !!roomId && session.isEncrypted(roomId),
      decrypted: !!detail,
      preview: prefs.preview,
    });
    await present(key, words, { kind, roomId, eventId }, prefs);
  }
}

/** Schedules a local notification for each event of the next day that may be announced, and cancels all others. */
export async function scheduleEvents(session: ChatSession, items: InboxItem[]): Promise<void> {
  const waiting = (await phone.scheduled()).filter(({ id }) => id.startsWith('event:'));
  if (hasSignedOut(session.creds)) return;
  const [prefs, now] = [session.notifyPrefs(), Date.now()];
  // Events are dated by the server's clock, but alarms go off by the device's.
  const serverNow = session.serverNow(now);
  const alarms = eventAlarms(items, prefs, serverNow, (roomId) => session.notifyLevel(roomId)).map((alarm) => ({
    ...alarm,
    at: alarm.at - serverNow + now,
    words: notifyText({ kind: 'event', title: alarm.title, body: 'Começando agora', preview: prefs.preview }),
  }));
  markRung();
  changeMirror({ alarms: Object.fromEntries(alarms.map(({ key, at }) => [key, at])) });

  const missing = new Map(alarms.map((alarm) => [alarm.key, alarm]));
  for (const { id, title, at } of waiting) {
    const alarm = missing.get(id);
    // An overdue alarm counts as announced already, and the system may still deliver it.
    const isLate = !alarm && at !== undefined && at <= now;
    const stands = alarm?.words.title === title && Math.abs((at ?? alarm.at) - alarm.at) < MINUTE;
    if (stands || isLate) missing.delete(id);
    else await phone.cancel(id).catch(() => {});
  }
  for (const { key, words, roomId, at } of missing.values()) {
    if (!hasSignedOut(session.creds)) await present(key, words, { kind: 'event', roomId }, prefs, at);
  }
}

/** The ring whose notification is wanted. Race: the ring may end while its notification is being posted. */
let ringing: object | undefined;

export async function showCallNotice(notification: Pick<CallNotification, 'title' | 'body' | 'roomId'>): Promise<void> {
  if (inForeground()) return;
  const { title, body, roomId } = notification;
  const data = { kind: 'dm', roomId, key: CALL };
  ringing = notification;
  await phone.setChannel(CHANNELS.call).catch(() => {});
  await phone.show({ id: CALL, title, body, data, channel: CHANNELS.call, sticky: true }).catch(() => {});
  if (!ringing) closeCallNotice();
}

export function closeCallNotice(): void {
  ringing = undefined;
  ignore(phone.dismiss(CALL));
  ignore(phone.cancel(CALL));
}
