import { expect, it } from 'vitest';
import { DEFAULT_NOTIFY } from './prefs';
import { webPushNotice, webPushPayload } from './webPush';

const context = { me: '@ana:x', dmRooms: ['!dm', '!e'], encryptedRooms: ['!e'], levels: { '!m': 'mute' as const } };
const from = { event_id: '$1', sender: '@bia:x' };
const invite = { ...from, room_id: '!n', type: 'm.room.member', membership: 'invite', content: { is_direct: true } };
const mention = { ...from, room_alias: '#cafe:x', content: { body: 'oi ana' } };

it.each([
  [{ ...from, room_id: '!dm', content: { body: 'oi' } }, ['dm', 'bia', 'oi', 'room:!dm', '!dm']],
  [{ ...from, room_id: '!e', content: { body: 'oi' } }, ['dm', 'bia', 'Mensagem cifrada', 'room:!e', '!e']],
  [{ ...mention, room_id: '!c' }, ['mention', 'bia mencionou você em #cafe', 'oi ana', 'room:!c', '!c']],
  [
    { ...invite, user_is_target: true },
    ['contact', 'bia quer falar com você', expect.any(String), 'room:!n', 'request:!n'],
  ],
  [{ type: 'app.vorla.friend', content: { title: 'Oi' } }, ['friend', 'Oi', '', 'friend:7', 'inbox']],
  [{ ...mention, room_id: '!m' }, null],
  [{ ...invite, user_is_target: 'true' }, null],
  [{ room_id: '!dm' }, null],
  [[from], null],
])('makes of %j the notification %j', (raw, expected) => {
  const notification = webPushNotice(raw, DEFAULT_NOTIFY, context, new Date(7));
  expect(
    notification && [notification.kind, notification.title, notification.body, notification.tag, notification.target],
  ).toEqual(expected);
});

it('keeps only what it knows', () => {
  expect(webPushPayload({ type: 't', sender: 3, unread: 0, content: [], url: 'x' })).toEqual({ type: 't', unread: 0 });
  expect(webPushPayload({ sender: '@bia:x', content: {} })).toBeNull();
});
