/*
 * Checks the words of notifications and the choice of what is announced. Inputs are completed from
 * a base case, so a row or call states just what differs from it. Inbox items are mapped to a
 * notification kind, checked for freshness or planned as alarms, while calls have their own path.
 * Preferences can hide names and text or stop an announcement altogether.
 */
import { expect, it } from 'vitest';
import { reminderTextFor } from './agenda';
import type { InboxItem } from './inboxItems';
import {
  callNotification,
  eventAlarms,
  freshInboxItems,
  inboxNotifyKind,
  type NotificationInput,
  notifyText,
} from './notifications';
import { DEFAULT_NOTIFY, type NotifyPrefs } from './prefs';

/**
 * Reads `Lembrete: Mensagem de bia: a senha: 1234`. With the `name` preview the quoted message
 * must go, though it arrives inside the title and has a colon of its own.
 */
const REMINDER = `Lembrete: ${reminderTextFor('bia', 'a senha: 1234')}`;

// `constructor` is a name that plain objects inherit, so a bare lookup by kind would find
// something; that row expects empty words. The full preview cuts a title of 130 letters to 119 and
// an ellipsis.
it.each<[Partial<NotificationInput>, string, string]>([
  [{}, 'ana', 'Nova mensagem'],
  [{ who: ' ', body: ' Oi ' }, 'Alguém', 'Oi'],
  [{ roomName: 'ana' }, 'ana', 'Nova mensagem'],
  [{ roomName: 'Família', body: 'Oi' }, 'ana · Família', 'Oi'],
  [{ encrypted: true, body: 'x' }, 'ana', 'Mensagem cifrada'],
  [{ encrypted: true, decrypted: true, body: 'Oi' }, 'ana', 'Oi'],
  [{ kind: 'mention', roomName: '#sala' }, 'ana mencionou você em #sala', 'Nova mensagem'],
  [{ kind: 'mention' }, 'ana mencionou você', 'Nova mensagem'],
  [{ kind: 'message', roomName: 'sala' }, 'ana em #sala', 'Nova mensagem'],
  [{ kind: 'invite' }, 'ana convidou você para um canal', ''],
  [{ kind: 'contact' }, 'ana quer falar com você', 'Pedido de contato: aceite ou recuse.'],
  [{ kind: 'friend', preview: 'name', body: 'Oi' }, 'ana quer ser seu amigo', ''],
  [{ preview: 'name', body: 'Oi' }, 'ana', 'Nova mensagem'],
  [{ preview: 'none', body: 'Oi', title: 'Segredo' }, 'Vorla', 'Nova notificação'],
  [{ preview: 'name', kind: 'app', title: REMINDER }, 'Lembrete: Mensagem de bia', ''],
  [{ kind: 'app', title: REMINDER }, REMINDER, ''],
  [{ kind: 'constructor' as never }, '', ''],
  [{ title: 'a'.repeat(130) }, `${'a'.repeat(119)}…`, 'Nova mensagem'],
  [{ title: 'a'.repeat(130), preview: 'name' }, 'a'.repeat(130), 'Nova mensagem'],
])('words of %o', (input, title, body) => {
  expect(notifyText({ kind: 'dm', who: 'ana', preview: 'full', ...input })).toEqual({ title, body });
});

/**
 * Noon in local time, whatever the zone of the machine, so that `DAY / 2` later is local midnight.
 */
const NOW = new Date(2026, 2, 3, 12).getTime();
const DAY = 86_400_000;

const event = (key: string, more: Partial<InboxItem>): InboxItem => {
  return { kind: 'event', key, title: key, detail: '', ts: 0, roomId: '!a', live: false, ...more };
};

it('sets alarms for the events of the next day that may be announced then', () => {
  const items = [
    event('in a day', { starts: NOW + DAY }),
    event('later', { starts: NOW + DAY + 1 }),
    event('now', { starts: NOW }),
    event('soon', { starts: NOW + 1 }),
    event('muted', { starts: NOW + 1, roomId: '!mute' }),
    event('at night', { starts: NOW + DAY / 2 }),
  ];
  const prefs: NotifyPrefs = { ...DEFAULT_NOTIFY, quiet: { on: true, from: 0, to: 60 } };
  const alarms = eventAlarms(items, prefs, NOW, (roomId) => (roomId === '!mute' ? 'mute' : 'all'));
  // A start exactly a day ahead counts, one at NOW doesn't. The midnight event falls into the
  // quiet range, and the result follows the start times, not the input order.
  expect(alarms.map(({ key }) => key)).toEqual(['soon', 'in a day']);
});

it.each([
  ['mention', false, 'mention'],
  ['mention', true, 'dm'],
  ['friend', true, 'friend'],
  ['update', false, 'app'],
  ['novidade', false, undefined],
])('announces an item of the kind %s (in a conversation: %s) as %s', (kind, dm, expected) => {
  expect(inboxNotifyKind({ kind: kind as InboxItem['kind'] }, dm)).toBe(expected);
});

it('announces what is new, and events that run', () => {
  const items = [event('old', {}), event('runs', { live: true }), event('new', { ts: 2 }), event('shown', { ts: 2 })];
  // `runs` passes with ts 0 because it is live; `shown` is late enough, but its key is in the set.
  expect(freshInboxItems(items, new Set(['shown']), 1).map(({ key }) => key)).toEqual(['runs', 'new']);
});

it('a call rings with a name unless it must not disturb', () => {
  const ring = { roomId: '!a', fromName: ' ', video: true };
  const notification = (prefs: Partial<NotifyPrefs>) =>
    callNotification(ring, { ...DEFAULT_NOTIFY, ...prefs }, new Date(NOW));
  expect(notification({})).toMatchObject({ title: 'Alguém está chamando', body: 'Chamada de vídeo' });
  expect(notification({ preview: 'none' })).toMatchObject({ title: 'Vorla', body: 'Chamada recebida' });
  // Do not disturb ends 1 ms after the given time, which is still enough to get no notification.
  expect(notification({ dndUntil: NOW + 1 })).toBeNull();
});
