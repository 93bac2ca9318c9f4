import { expect, it, vi } from 'vitest';
import type { FriendEntry } from '../../api/people';
import { appOf } from '../../chat/services/testing';
import { signInAll, until } from '../../session/testing';
import { ask } from '../../ui/ask';
import { canOpenDmWith, ensureDm, offersDmWith } from './dmGate';

vi.mock('../../ui/ask', () => ({ ask: vi.fn() }));

const friendsList = (...friends: string[]) => ({
  friends: friends.map((user) => ({ user, at: 1 })),
  incoming: [] as FriendEntry[],
  outgoing: [] as FriendEntry[],
});

it('lets friends and services talk in private, and goes on with what was opened once', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  let friends = friendsList(bia.userId);
  const app = appOf(ana, { friends: async () => friends });
  await ana.refreshFriends(app.api);
  ana.setBots(['@robo:x']);
  const open = () =>
    ['@robo:x', `@chanserv:${ana.serverName()}`, ana.userId, '@chanserv:x', bia.userId].map((id) =>
      canOpenDmWith(app, id),
    );
  expect(open()).toEqual([false, true, false, false, true]);
  expect(['@robo:x', '@caio:x'].map((id) => offersDmWith(app, id))).toEqual([false, true]);

  const roomId = await ensureDm(app, bia.userId, 'bia');
  friends = friendsList();
  await ana.refreshFriends(app.api);
  expect(open()).toEqual([false, true, false, false, true]);
  expect(await ensureDm(app, bia.userId, 'bia')).toBe(roomId);

  await until(() => bia.client.getRoom(roomId!));
  await bia.refuseContact(roomId!);
  await until(() => !canOpenDmWith(app, bia.userId));
  expect(ask).not.toHaveBeenCalled();
});

it('offers to ask a stranger for the friendship, and oneself nothing', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const friends = friendsList();
  const requestFriend = vi.fn(async () => void friends.outgoing.push({ user: '@caio:x', at: 1 }));
  const app = appOf(ana, { requestFriend, friends: async () => friends });
  expect(await ensureDm(app, ana.userId, 'ana')).toBeNull();
  expect(ask).not.toHaveBeenCalled();

  const asked = () => vi.mocked(ask).mock.calls.map(([{ confirm }]) => confirm);
  vi.mocked(ask).mockResolvedValueOnce(null).mockResolvedValue('');
  for (const _ of [1, 2, 3]) expect(await ensureDm(app, '@caio:x', 'caio')).toBeNull();
  // Turned down, sent, and then only told that it is on its way.
  expect(asked()).toEqual(['Enviar pedido', 'Enviar pedido', 'OK', 'OK']);
  expect(requestFriend).toHaveBeenCalledOnce();

  friends.incoming.push({ user: bia.userId, at: 1 });
  requestFriend.mockImplementationOnce(async () => void friends.friends.push(...friends.incoming.splice(0)));
  expect(await ensureDm(app, bia.userId, 'bia')).toMatch(/^!/);
  expect(asked().at(-1)).toBe('Aceitar pedido');
});
