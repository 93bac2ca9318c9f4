/*
 * Tests the caches of verified people and of notes against repeated loads, failures and answers
 * that a later change has overtaken. Mocked requests record which ids were asked for, and a
 * hand-set clock makes notes go stale.
 */
import { expect, test, vi } from 'vitest';
import type { SocialPost } from '../posts';
import { inBatches, NotesStore, noteAlive, VerifiedStore } from './socialStores';

test('everybody is asked about once, again only after a failure, and a late answer changes nothing', async () => {
  const ask = vi.fn().mockRejectedValueOnce(new Error()).mockResolvedValue(['a']);
  const store = new VerifiedStore(ask);
  await Promise.all([store.load(['a', 'a']), store.load(['a'])]);
  await store.load(['a', 'b']);
  await store.load(['b', 'a']);
  // The two parallel loads share one request. It fails, which forgets `a`, so the next load asks
  // for `a` again along with `b`; the third asks for nobody.
  expect(ask.mock.calls).toEqual([[['a']], [['a', 'b']]]);
  expect([store.is('a'), store.is('b')]).toEqual([true, false]);
  ask.mockResolvedValueOnce(['c']);
  const late = store.load(['c']);
  store.set('c', false);
  await late;
  expect(store.is('c')).toBe(false);
  expect(await inBatches(['a', 'b', 'c'], 2, async (some) => some.join())).toEqual(['a,b', 'c']);
});

test('a note stays through a failure, until it expires, and no late answer brings a deleted one back', async () => {
  let now = 0;
  const note = { id: 'n', expires: 500 } as SocialPost;
  const ask = vi.fn().mockResolvedValue({ a: note });
  const store = new NotesStore(ask, 100, () => now);
  await store.load(['a', 'b']);
  await store.load(['a', 'b']);
  ask.mockRejectedValueOnce(new Error());
  await store.load(['a', 'b'], true);
  await store.load(['a', 'b']);
  // The second load finds both entries fresh. After the forced one fails, `a` keeps its note and
  // counts as fresh, while `b`, without a note, is asked about again.
  expect(ask.mock.calls).toEqual([[['a', 'b']], [['a', 'b']], [['b']]]);
  expect(store.get('a')).toBe(note);

  now = 101;
  const late = store.load(['a']);
  // Takes the number of the request in flight, which is enough for `load` to skip that answer.
  store.set('a', null);
  await late;
  expect(store.get('a')).toBeUndefined();
  const answer = Promise.withResolvers<object>();
  ask.mockReturnValueOnce(answer.promise).mockResolvedValueOnce({});
  const later = store.load(['a'], true);
  await store.load(['a'], true);
  // The later request has already answered with no note, so this older answer is ignored.
  answer.resolve({ a: note });
  await later;
  expect(store.get('a')).toBeUndefined();
  expect([noteAlive(note, 499), noteAlive(note, 500)]).toEqual([true, false]);
});
