/*
 * Runs a signed-in session against a fake source of friendships. Until `refreshFriends` is given a
 * source, `setFriend` writes to the account's data; the session then keeps that source, and later
 * calls go through it. The other cases cover the move of the old list into the source and answers
 * that arrive out of order.
 */
import { expect, it } from 'vitest';
import type { FriendsState } from '../../api/people';
import { FRIENDS_EVENT } from '../eventTypes';
import { signIn, until } from '../testing';

/**
 * The position serves as the time: two users get `at` 0 and 1.
 */
const people = (...users: string[]) => users.map((user, at) => ({ user, at }));

/** Fakes the product API's friendships; `answer` may throw in the place of a request's answer. */
function friendships(state: Partial<FriendsState> = {}, answer: (userId: string) => void = () => {}) {
  const kept: FriendsState = { friends: [], incoming: [], outgoing: [], ...state };
  const asked: string[] = [];
  return {
    asked,
    friends: async () => kept,
    async requestFriend(userId: string) {
      asked.push(userId);
      // Runs after the note in `asked` and before the list changes, so a refused request is
      // counted but leaves no outgoing entry.
      answer(userId);
      kept.outgoing = [...kept.outgoing, ...people(userId)];
    },
    async removeFriend(userId: string) {
      for (const list of ['friends', 'incoming', 'outgoing'] as const)
        kept[list] = kept[list].filter(({ user }) => user !== userId);
    },
  };
}

it('keeps friends in the account until the product knows them', async () => {
  const ana = await signIn();
  await Promise.all([ana.setFriend('@bia:x', true), ana.setFriend('@caio:x', true)]);
  await ana.setFriend('@bia:x', false);
  expect(ana.friends()).toEqual(['@caio:x']);
  expect(ana.friendState('@caio:x')).toBe('friends');

  const source = friendships({ friends: people('@dora:x'), incoming: people('@edu:x') });
  await ana.refreshFriends(source);
  await ana.setFriend('@fabi:x', true);
  expect(['caio', 'dora', 'edu', 'fabi', 'gil'].map((name) => ana.friendState(`@${name}:x`))).toEqual([
    'outgoing',
    'friends',
    'incoming',
    'outgoing',
    'none',
  ]);
  await ana.setFriend('@dora:x', false);
  expect(ana.friends()).toEqual([]);
});

it('moves the old list of friends without losing those who could not be asked', async () => {
  const ana = await signIn();
  const refusal = new Map<string, unknown>([
    ['@limite:x', { status: 429 }],
    ['@falha:x', { status: 502 }],
    ['@rede:x', new Error('sem conexão')],
    ['@sumiu:x', { status: 404 }],
  ]);
  const users = ['@ja:x', ana.userId, ...refusal.keys(), '@bia:x'];
  await ana.changeAccountData(FRIENDS_EVENT, () => ({ users }));
  const source = friendships({ friends: people('@ja:x') }, (userId) => {
    if (refusal.has(userId)) throw refusal.get(userId);
  });

  await ana.refreshFriends(source);
  expect(source.asked).toEqual([...refusal.keys(), '@bia:x']);
  // `refreshFriends` doesn't wait for the write of the old list. The 404 is final, so three of the
  // four refused stay.
  await until(() => ana.legacyFriends().length === 3);
  expect(ana.accountData(FRIENDS_EVENT)).toEqual({ users: ['@limite:x', '@falha:x', '@rede:x'] });

  refusal.clear();
  await ana.refreshFriends(source);
  await until(() => ana.accountData(FRIENDS_EVENT).migrated);
  expect(ana.legacyFriends()).toEqual([]);
  expect(source.asked.slice(5)).toEqual(['@limite:x', '@falha:x', '@rede:x']);
});

it('is told nothing old by an answer that comes after a newer one', async () => {
  const ana = await signIn();
  const answers = [Promise.withResolvers<FriendsState>(), Promise.withResolvers<FriendsState>()] as const;
  const asked = answers.values();
  // Each call takes the next promise, so the test decides which answer comes first.
  const source = { ...friendships(), friends: () => asked.next().value!.promise };
  const refreshes = [ana.refreshFriends(source), ana.refreshFriends(source)];
  answers[1].resolve({ friends: people('@bia:x'), incoming: [], outgoing: [] });
  await refreshes[1];
  // Taken as current, this would turn the friend back into an incoming request.
  answers[0].resolve({ friends: [], incoming: people('@bia:x'), outgoing: [] });
  await refreshes[0];
  expect(ana.friendState('@bia:x')).toBe('friends');
});
