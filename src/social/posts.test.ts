/*
 * Checks the pure rules that decide which posts are alive, how stories and lives are grouped for
 * playing, what is new in a channel, and which label or action a relation gets. Times are built
 * backwards from one fixed `NOW`, which is also passed to the time-dependent functions, so the
 * results don't depend on when the tests run. Many cases sit on a boundary, where swapping a
 * strict comparison for a loose one would show.
 */
import { expect, it } from 'vitest';
import {
  channelStatuses,
  followButton,
  followPolicyOf,
  friendAction,
  friendRetryText,
  postAlive,
  type SocialPost,
  storyGroups,
} from './posts';

const HOUR = 3_600_000;
const NOW = 1000 * HOUR;

/**
 * Holds only the fields that these rules read; the cast stands in for the rest. `fields` is spread
 * last, so a case can replace the kind or author.
 */
const post = (id: string, hoursAgo: number, fields: Partial<SocialPost> = {}) =>
  ({ id, kind: 'story', author: '@ana:vorla', created: NOW - hoursAgo * HOUR, ...fields }) as SocialPost;

// A story without its own end lasts until `created + DAY`, and that end must lie after `NOW`: at
// 24 hours the two are equal and it is over.
it.each<[string, SocialPost, boolean]>([
  ['a story of yesterday', post('a', 24), false],
  ['a story a moment younger', post('a', 23.99), true],
  ['a story with its own end', post('a', 1, { expires: NOW }), false],
  ['an old live that goes on', post('a', 99, { kind: 'live' }), true],
  ['a live that ended', post('a', 1, { kind: 'live', ended: true }), false],
  ['an old publication', post('a', 99, { kind: 'status' }), true],
])('tells whether %s still shows', (_, one, alive) => {
  expect(postAlive(one, NOW)).toBe(alive);
});

it('groups stories and lives by author and channel, in playing order', () => {
  const me = '@eu:vorla';
  const posts = [
    post('newest', 0),
    post('older', 2, { author: me }),
    post('channel', 1, { author: me, room_id: '!a' }),
    post('late', 3, { author: '@bia:vorla' }),
    post('early', 4, { author: '@bia:vorla' }),
    post('live', 1, { author: '@bia:vorla', kind: 'live', live: true }),
    post('text', 0, { kind: 'status' }),
    post('over', 25),
  ];
  // The group on the air comes first, then the user's own, then the latest. The channel post is by
  // `me` but isn't `mine`, and Bia's live plays before her older stories.
  const groups = storyGroups(posts, me, NOW);
  expect(groups.map((group) => group.posts.map(({ id }) => id))).toEqual([
    ['live', 'early', 'late'],
    ['older'],
    ['newest'],
    ['channel'],
  ]);
  expect(groups.map(({ mine, live, roomId }) => [mine, live, roomId])).toEqual([
    [false, true, undefined],
    [true, false, undefined],
    [false, false, undefined],
    [false, false, '!a'],
  ]);
});

it('sums up what is new in the given channels', () => {
  const inRoom = (room_id: string, hoursAgo: number, fields: Partial<SocialPost> = {}) =>
    post('x', hoursAgo, { room_id, kind: 'status', ...fields });
  const posts = [
    inRoom('!seen', 1),
    inRoom('!new', 3),
    inRoom('!new', 2),
    inRoom('!new', 30),
    inRoom('!live', 50, { kind: 'live', live: true }),
    inRoom('!old', 30),
    inRoom('!other', 1),
  ];
  // Zero means never looked at, so only `!new` can be unseen.
  const seen = (roomId: string) => (roomId === '!new' ? 0 : NOW);
  // The live counts despite its 50 hours, whereas the 30-hour publications don't: `!new` keeps two
  // of three and `!old` vanishes.
  expect(channelStatuses(posts, ['!seen', '!new', '!live', '!old'], NOW, seen)).toEqual([
    { roomId: '!live', latest: NOW - 50 * HOUR, live: true, count: 1, unseen: false },
    { roomId: '!new', latest: NOW - 2 * HOUR, live: false, count: 2, unseen: true },
    { roomId: '!seen', latest: NOW - HOUR, live: false, count: 1, unseen: false },
  ]);
});

it('offers the friendship action of a state, and explains a wait', () => {
  // A plain object would find an inherited `constructor`; the `Map` falls back to the request.
  expect(['incoming', 'constructor'].map((state) => friendAction(state).action)).toEqual(['accept', 'request']);
  // 3601 seconds round up to 2 hours, while 3600 make exactly 1 and get the vague wording.
  expect(friendRetryText({ status: 429, retry_after: 3601 })).toMatch(/cerca de 2 horas\.$/);
  expect(friendRetryText({ status: 429, retry_after: 3600 })).toMatch(/mais tarde\.$/);
  expect(friendRetryText(new Error('x'))).toBe('');
});

it('lets a follower leave also somebody whom nobody may follow any more', () => {
  const button = (following: boolean, can_follow: boolean) => followButton({ following, can_follow });
  expect(
    [button(true, false), button(false, true), button(false, false)].map(({ label, disabled }) => [label, disabled]),
  ).toEqual([
    ['Seguindo', undefined],
    ['Seguir', undefined],
    ['Seguir', true],
  ]);
  expect(['nobody', 'friends', 'x'].map(followPolicyOf)).toEqual(['nobody', 'friends', 'anyone']);
});
