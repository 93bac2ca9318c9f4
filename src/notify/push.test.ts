/*
 * Tests the way from a raw push to a notification: parsing its fields, classifying the event,
 * recognising mentions and building the inbox key. Fixed tables cover the rules, and a property
 * test then feeds damaged input to the parser and the classifier.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { damaged, misfit } from '../community/damaged.testing';
import { classifyPush, mentionsMe, type PushedEvent, parsePushData, pushInboxKey } from './push';

const ME = '@cafe:vorla';

// Names match only as whole words, and accented letters count as part of a word, hence 'cafeína'
// fails. '[a+b]' must be taken literally: as a pattern, a+b would match 'aab'. The name 'x' is
// ignored because names need at least two characters.
it.each([
  ['@Cafe!', true],
  ['oi cafe', true],
  ['oi...cafe vem', true],
  ['cafe- vem', true],
  ['\x034cafe', true],
  ['cafezinho', false],
  ['cafeína', false],
  ['o nick [a+b] serve', true],
  ['aab', false],
  ['x', false],
])('"%s" names me: %s', (body, expected) => {
  expect(mentionsMe({ body }, { me: ME, myNames: ['[a+b]', 'x'] })).toBe(expected);
});

// The last row shows that a mention list naming someone else doesn't rule out a match in the text.
it.each([
  { 'm.mentions': { user_ids: [ME] } },
  { 'm.mentions': { room: true } },
  { 'm.mentions': { user_ids: ['@ana:vorla'] }, body: '@cafe vem cá' },
])('%o mentions me', (content) => {
  expect(mentionsMe(content, { me: ME })).toBe(true);
});

const text = (content = {}): PushedEvent => ({ type: 'm.room.message', sender: '@ana:vorla', content });
const invite = (more = {}) => ({ type: 'm.room.member', state_key: ME, content: { membership: 'invite', ...more } });

// In a direct conversation a message is 'dm' even when it names the user. An encrypted event in a
// channel stays 'message', since its text can't be searched for names. Invites and friend requests
// give the same kind in both columns.
it.each<[PushedEvent, string | null, string | null]>([
  [text(), 'message', 'dm'],
  [text({ body: 'cafe?' }), 'mention', 'dm'],
  [text({ 'm.relates_to': { rel_type: 'm.replace' } }), null, null],
  [{ ...text(), sender: ME }, null, null],
  [{ type: 'm.room.encrypted' }, 'message', 'dm'],
  [{ type: 'app.quindaro.nudge' }, 'message', 'dm'],
  [{ type: 'org.matrix.msc3381.poll.start' }, null, null],
  [invite(), 'invite', 'invite'],
  [invite({ is_direct: true }), 'contact', 'contact'],
  [{ ...invite(), state_key: '@ana:vorla' }, null, null],
  [{ type: 'app.vorla.friend' }, 'friend', 'friend'],
])('%o tells of: %s in a channel, %s elsewhere', (event, inChannel, elsewhere) => {
  const kinds = [false, true].map((dm) => classifyPush(event, { me: ME, dm }));
  expect(kinds).toEqual([inChannel, elsewhere]);
});

// Fields of dataString are spread first and the push's own fields over them, so '$new' wins while
// the room id still comes from the packed text. Likewise content_body replaces only the body of
// the packed content. '12a' is no count, so the unread number falls back to counts.unread.
it('reads flat fields before packed ones', () => {
  const push = {
    dataString: JSON.stringify({ event_id: '$old', room_id: '!a', counts: { unread: 12 } }),
    event_id: '$new',
    content: '{"body":"packed","msgtype":"m.text"}',
    content_body: 'flat',
    unread: '12a',
  };
  expect(parsePushData(push)).toEqual({
    eventId: '$new',
    roomId: '!a',
    content: { body: 'flat', msgtype: 'm.text' },
    unread: 12,
  });
});

// Without an event id only the product's own types are accepted. Broken JSON in dataString is
// ignored and doesn't reject the push.
it.each([
  [{ room_id: '!a' }, null],
  [{ type: 'app.vorla.app' }, { type: 'app.vorla.app' }],
  [{ event_id: '$a', dataString: '{' }, { eventId: '$a' }],
])('reads the push %o', (push, expected) => {
  expect(parsePushData(push)).toEqual(expected);
});

it('gives a push the key of its inbox item', () => {
  const data = { eventId: '$e', roomId: '!r', sender: '@ana:vorla' };
  // A direct message shares the 'mention:' prefix, which is the default for kinds without a key of
  // their own.
  expect(pushInboxKey('dm', data)).toBe('mention:$e');
  expect(pushInboxKey('contact', data)).toBe('contact:!r');
  expect(pushInboxKey('friend', data)).toBe('friend:@ana:vorla');
  // notice_id is a number here, not a text, so the key falls through to `id`.
  expect(pushInboxKey('app', { ...data, content: { notice_id: 5, id: 'n1' } })).toBe('app:n1');
});

it('reads pushes and events that a broken sender wrote', async () => {
  const content = {
    body: 'cafe',
    membership: 'invite',
    'm.mentions': { user_ids: [ME] },
    'm.relates_to': { rel_type: 'x' },
  };
  const sample = {
    dataString: '{"type":"m.room.message"}',
    event_id: '$a',
    room_id: '!a',
    sender: '@ana:vorla',
    sender_display_name: 'ana',
    content,
    content_body: 'cafe',
    counts: { unread: 1 },
  };
  const whole = parsePushData(sample);
  // The classifier's result isn't compared with anything: the property fails if it throws. The two
  // types send the damaged content through both the message and the membership branch.
  await fc.assert(
    fc.property(damaged(sample), damaged(content), (push, other) => {
      const data = parsePushData(push);
      // Null is a valid answer, because damage may remove the event id that the push needs.
      if (data) expect(misfit(data, { ...whole, content: {} })).toBe('');
      for (const type of ['m.room.message', 'm.room.member']) {
        classifyPush({ type, state_key: ME, content: other }, { me: ME, dm: false });
      }
    }),
    { numRuns: 500 },
  );
});
