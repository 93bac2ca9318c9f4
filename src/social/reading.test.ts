/*
 * Checks the helpers behind reading, saving and sharing posts: relative times, live tags, like
 * counts, quoted replies, removal of a post, merged pages and share targets. The cases call plain
 * functions with hand-made posts and a fixed local noon, so no session or server is involved.
 */
import { expect, test } from 'vitest';
import type { RoomEntry } from '../session/records';
import { postReplyText, toggleLike } from './postActions';
import type { SocialPost } from './posts';
import { ago, liveTag, withoutPost } from './postView';
import { mergeSaved, savedCounts } from './saved';
import { postShareText, shareTargets } from './sharing';

const MINUTE = 60_000;
const NOW = new Date(2026, 2, 5, 12).getTime();

const post = (id: string, more?: Partial<SocialPost>) => ({ id, kind: 'status', body: '', ...more }) as SocialPost;

// Units are cut, not rounded: 1439 minutes are 23.98 hours and read 23. A time in the future reads
// as now.
test.each([
  [-5, 'agora'],
  [0.99, 'agora'],
  [59, '59 min'],
  [1439, '23 h'],
  [14_400, '10 d'],
])('%d minutes ago is "%s"', (minutes, text) => expect(ago(NOW - minutes * MINUTE, NOW)).toBe(text));

// `ended` wins over `live`. A live that hasn't begun stays scheduled 5 hours after its planned
// start, but not 7.
test.each([
  [{ live: true, starts: NOW }, 'AO VIVO'],
  [{ live: true, ended: true }, 'ENCERRADA'],
  [{ starts: NOW + 24 * 60 * MINUTE }, 'AGENDADA · amanhã, 12:00'],
  [{ starts: NOW + 48 * 60 * MINUTE }, 'AGENDADA · sáb. 07/03, 12:00'],
  [{ starts: NOW - 5 * 60 * MINUTE }, 'AGENDADA · hoje, 07:00'],
  [{ starts: NOW - 7 * 60 * MINUTE }, 'ENCERRADA'],
])('the live %o reads "%s"', (live, tag) => expect(liveTag(post('a', { kind: 'live', ...live }), NOW)).toBe(tag));

test('a count never goes below nothing, and may be missing', () => {
  expect(toggleLike({ liked: true, likes: 0 })).toEqual({ liked: false, likes: 0 });
  expect(toggleLike({})).toEqual({ liked: true, likes: 1 });
});

// An emoji takes two UTF-16 units, so the limit of sixty must count code points; a blank body
// drops the quotation marks too.
test.each([
  ['  ', '↩ story: oi'],
  ['😀'.repeat(60), `↩ story "${'😀'.repeat(60)}": oi`],
  ['😀'.repeat(61), `↩ story "${'😀'.repeat(60)}…": oi`],
])('a private reply quotes sixty letters at most (%#)', (body, text) =>
  expect(postReplyText('story', body, ' oi ')).toBe(text),
);

test('a deleted post takes its bare reposts along, and leaves the words of a quote', () => {
  const gone = post('a');
  const again = { repost_of: 'a', quoted: gone };
  // `b` has no words of its own and goes with the original; `c` stays but loses its `quoted` copy.
  const left = withoutPost([gone, post('b', again), post('c', { ...again, body: 'veja' })], 'a');
  expect(left).toEqual([post('c', { repost_of: 'a', body: 'veja' })]);
});

test('pages of saved posts merge by time, each post once, and are counted by kind', () => {
  const photo = { attachments: [{ media: 'mxc://a/b', media_type: 'image/png' }] };
  const item = (id: string, saved_at: number, more?: Partial<SocialPost>) => ({ post: post(id, more), saved_at });
  const held = [item('a', 9, photo), item('b', 3)];
  // `b` is in both lists and appears once. `c` has a photo but counts as a story, because the kind
  // is looked at before the media.
  const all = mergeSaved(held, [item('b', 3), item('c', 5, { kind: 'story', ...photo })]);
  expect(all.map((one) => one.post.id)).toEqual(['a', 'c', 'b']);
  expect(savedCounts(all)).toEqual({ all: 3, media: 1, stories: 1, lives: 0, texts: 1 });
});

test('a post is shared as a text that fits a message, into the first conversations of that name', () => {
  const photo = post('a', { body: '', attachments: [{ media: 'mxc://a/b', media_type: 'image/png' }] });
  expect(postShareText('ana', photo, 'canal')).toBe('Publicação de @ana em #canal: 📷 foto');
  // Without the `u` flag a dot is one UTF-16 unit, so this allows 3991 to 4000 units and demands a
  // whole emoji at the end.
  expect(postShareText('ana', post('b', { body: '😀'.repeat(3000) }))).toMatch(/^.{3990,3999}\ude00$/);
  const rooms = ['São José', 'José', 'geral'].map((name) => ({ name }) as RoomEntry);
  // Same name as a room below, but left by a ban, so it must not show up among the targets.
  rooms.unshift({ name: 'São José', left: { banned: true } } as RoomEntry);
  const found = (query: string, max?: number) => shareTargets(rooms, query, max).map(({ name }) => name);
  expect([found(' #Geral'), found('jose'), found('', 1)]).toEqual([['geral'], ['São José', 'José'], ['São José']]);
});
