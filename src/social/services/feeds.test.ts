/*
 * Tests the feed cache and the marks of a post when answers come late, out of order or as
 * failures. A fake account keeps a pending promise for each API call, and a test settles them by
 * index to choose the order of arrival. Feeds pass their posts on to the marks of the same API
 * object, so one test can play a feed's answer against the user's taps.
 */
import { expect, test, vi } from 'vitest';
import type { ProductApi } from '../../api/ProductApi';
import type { ChatSession } from '../../session/ChatSession';
import type { SocialPost } from '../posts';
import { feedOf, forgetPost } from './feeds';
import { marksOf } from './postMarks';

const post = (id: string, likes = 0) =>
  ({ id, body: id, liked: false, likes, reposted: false, reposts: 0, saved: false }) as SocialPost;

/** A fake account whose requests stay pending until the test settles them. */
function account() {
  // One list for all the methods, in the order of the calls: index 0 is the account's first
  // request.
  const open: PromiseWithResolvers<unknown>[] = [];
  const request = () => {
    open.push(Promise.withResolvers());
    return open.at(-1)!.promise;
  };
  const api = { feed: request, like: request, post: request, createPost: request } as unknown as ProductApi;
  // A queued request goes out only after the one before it has settled, so this polls until
  // request `n` exists.
  const nth = (n: number) => vi.waitUntil(() => open[n], { interval: 1 });
  return { api, session: { serverNow: Date.now } as ChatSession, open, nth };
}

test('a late answer fills its own list only, undoes no newer one, and brings no deleted post back', async () => {
  const me = account();
  const [all, tagged] = [feedOf(me, 'for_you'), feedOf(me, 'for_you', 'cafe')];
  const loads = [all.reload(), all.reload(), tagged.reload(), all.reload()];
  const answer = (n: number, ...ids: string[]) => {
    me.open[n]!.resolve(ids.map((id) => post(id)));
    return loads[n];
  };
  // Request 3 is still open, yet answer 1 is taken. Answer 0, older than what shows, is then
  // dropped.
  await answer(1, 'b', 'a');
  await answer(0, 'a');
  await answer(2, 'c');
  expect(all.state.get().posts).toEqual([post('b'), post('a')]);
  // Voids request 3, so its answer, which still holds `b`, is dropped.
  forgetPost(me.session, 'b');
  await answer(3, 'b', 'a');
  expect(all.state.get().posts).toEqual([post('a')]);
  expect(feedOf(account(), 'for_you').state.get()).toMatchObject({ posts: [], loaded: false });
});

test("a block takes the person's posts out of a list, and out of its quotes", async () => {
  const me = account();
  const [feed, his] = [feedOf(me), { ...post('a'), author: '@rui' }];
  const loading = feed.reload();
  me.open[0]!.resolve([{ ...post('b'), repost_of: 'a', quoted: his }, his]);
  await loading;
  feed.dropAuthors(['@rui']);
  expect(feed.state.get().posts).toEqual([{ ...post('b'), repost_of: 'a' }]);
});

test('taps on like go out in their order, and a list that was asked for before them takes none back', async () => {
  const me = account();
  const loading = feedOf(me).reload();
  const marks = marksOf(me.api, post('a'));
  const taps = Promise.allSettled([marks.like(), marks.like(), marks.like()]);
  expect(marks.shown.get()).toMatchObject({ liked: true, likes: 1 });
  (await me.nth(1)).resolve({ liked: true, likes: 8 });
  // Only the feed and the first like are out; the other taps wait in the queue.
  expect(me.open).toHaveLength(2);
  (await me.nth(2)).resolve({ liked: false, likes: 7 });
  (await me.nth(3)).reject(new Error());
  await taps;
  // Asked for before the taps, so its 3 likes lose to the confirmed 7, to which the failed third
  // tap has rolled back.
  me.open[0]!.resolve([post('a', 3)]);
  await loading;
  expect(marks.shown.get()).toMatchObject({ liked: false, likes: 7 });
});

test.each([
  ['undoing a repost that was refused reposts nothing', false],
  ['reposting again after a lost answer undoes nothing', true],
])('%s', async (_, reposted) => {
  const me = account();
  const marks = marksOf(me.api, post('a'));
  const first = marks.repost().catch(() => {});
  const second = reposted ? first.then(() => marks.repost()) : marks.repost();
  (await me.nth(0)).reject(new Error());
  (await me.nth(1)).resolve({ post: { ...post('a'), reposted } });
  await second;
  // Both requests look up the thread. A third would be the toggle, sent only when the server's
  // state differs from the wanted one.
  expect(me.open).toHaveLength(2);
  expect(marks.shown.get()).toMatchObject({ reposted, reposts: Number(reposted) });
});

test('undoing a repost that was deleted meanwhile reposts nothing', async () => {
  const me = account();
  const repost = vi.spyOn(me.api, 'createPost');
  const marks = marksOf(me.api, { ...post('a'), reposted: true, reposts: 1 });
  const undoing = marks.repost();
  (await me.nth(0)).resolve({ post: post('a') });
  await undoing;
  expect(repost).not.toHaveBeenCalled();
  expect(marks.shown.get()).toMatchObject({ reposted: false, reposts: 0 });
});
