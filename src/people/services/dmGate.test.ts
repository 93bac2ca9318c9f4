/*
 * Checks who may be written to in private, and what ensureDm does when that is not allowed. The
 * sessions come from the testing helpers, while the friends list and the `ask` dialog are
 * replaced, so each test decides who is a friend and what the user answers.
 */
import { expect, it, vi } from 'vitest';
import { appOf } from '../../chat/services/testing';
import { signInAll, until } from '../../session/testing';
import { ask } from '../../ui/ask';
import { canOpenDmWith, ensureDm } from './dmGate';

vi.mock('../../ui/ask', () => ({ ask: vi.fn() }));

const friendsList = (...friends: string[]) => ({
  friends: friends.map((user) => ({ user, at: 1 })),
  incoming: [],
  outgoing: [],
});

it('lets friends and bots talk in private, and goes on with what was opened once', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  let friends = friendsList(bia.userId);
  const app = appOf(ana, { friends: async () => friends });
  await ana.refreshFriends(app.api);
  ana.setBots(['@robo:x']);
  // In order: a bot, the own server's chanserv, oneself, the chanserv of another server, and a
  // friend.
  const open = () =>
    ['@robo:x', `@chanserv:${ana.serverName()}`, ana.userId, '@chanserv:x', bia.userId].map((id) =>
      canOpenDmWith(app, id),
    );
  expect(open()).toEqual([true, true, false, false, true]);

  const roomId = await ensureDm(app, bia.userId, 'bia');
  // The friendship ends, but the conversation made above remains, so it stays open until bia
  // refuses it.
  friends = friendsList();
  await ana.refreshFriends(app.api);
  expect(open()).toEqual([true, true, false, false, true]);
  expect(await ensureDm(app, bia.userId, 'bia')).toBe(roomId);

  await until(() => bia.client.getRoom(roomId!));
  await bia.refuseContact(roomId!);
  await until(() => !canOpenDmWith(app, bia.userId));
  expect(ask).not.toHaveBeenCalled();
});

it('offers to ask a stranger for the friendship, and oneself nothing', async () => {
  const [ana] = await signInAll('ana');
  const requestFriend = vi.fn(async () => {});
  const app = appOf(ana, { requestFriend, friends: async () => friendsList() });
  expect(await ensureDm(app, ana.userId, 'ana')).toBeNull();
  expect(ask).not.toHaveBeenCalled();

  // Null stands for cancelling and an empty string for confirming. The second is falsy too, so
  // ensureDm has to compare with null.
  vi.mocked(ask).mockResolvedValueOnce(null).mockResolvedValueOnce('');
  expect(await ensureDm(app, '@bia:x', 'bia')).toBeNull();
  expect(requestFriend).not.toHaveBeenCalled();
  expect(await ensureDm(app, '@bia:x', 'bia')).toBeNull();
  expect(requestFriend).toHaveBeenCalledWith('@bia:x');
});
