/*
 * Checks who is listed in a channel, with which role, and what each may do to the others. Members,
 * roles and rights are all worked out from the room's power levels, but members shows only people
 * who are present, while roles also keeps those who left. The lists are remembered between reads,
 * so several tests compare object identity or count calls to prove that nothing was made or sent
 * twice. The last test runs its own homeserver to try this with thousands of people.
 */
import { expect, it, vi } from 'vitest';
import { Homeserver } from '../../../server/homeserver/homeserver';
import { createAccount, openDevice } from '../../../server/homeserver/identity';
import { changeMembership, createRoom } from '../../../server/homeserver/rooms';
import { startHomeserver } from '../../../server/homeserver/testing';
import type { ChatSession } from '../ChatSession';
import { channel, nick, productWith, signIn, signInAll, until } from '../testing';

it('shows who is in a channel, with roles', async () => {
  const [ana, bia, caio, dora] = await signInAll('ana', 'bia', 'caio', 'dora');
  const roomId = await channel(ana, [dora, caio, bia], [0, 50, 50]);
  const row = (who: ChatSession, power: number, more = {}) => ({
    id: who.userId,
    name: nick(who),
    power,
    ...more,
  });
  // The order is by level and then by name, not the order in which they came in.
  expect(bia.members(roomId)).toMatchObject([
    row(ana, 150),
    row(bia, 50),
    row(caio, 50),
    row(dora, 0, { muted: false }),
  ]);
  expect(bia.roles(roomId)).toEqual([
    row(ana, 150, { here: true, owner: true }),
    row(bia, 50, { here: true, owner: false }),
    row(caio, 50, { here: true, owner: false }),
  ]);
  const none = { kick: false, ban: false, mute: false };
  const all = { kick: true, ban: true, mute: true };
  // Bia at 50 may act only on dora: ana stands above her, caio is her equal, and nobody has rights
  // over themselves.
  expect([ana, bia, caio, dora].map(({ userId }) => bia.rights(roomId, userId))).toEqual([none, none, none, all]);

  await caio.setMyPresence('unavailable');
  await until(() => bia.members(roomId)[2]!.presence === 'unavailable');
  bia.setHidden([dora.userId]);
  expect(bia.members(roomId)).toHaveLength(3);
  await caio.leaveRoom(roomId);
  await until(() => bia.members(roomId).length === 2);
  // The power levels still hold caio's 50 after he leaves, but powerOf counts only people who are
  // here. That is why roles below still lists him, with here false.
  expect([bia.powerOf(roomId, caio.userId), bia.levelIn(roomId, caio.userId)]).toEqual([0, 50]);
  expect(bia.roles(roomId)[2]).toMatchObject({ id: caio.userId, here: false });
});

it('makes the list of people again only for what changes in it', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  const before = ana.members(roomId);
  const presenceOf = vi.spyOn(ana, 'presenceOf');
  // Typing in another room and new lines, even in this one, change nothing in the list, so the
  // very same array must come back.
  ana.emit('typing:!outra', 'timeline:!outra', `timeline:${roomId}`);
  expect(ana.members(roomId)).toBe(before);
  expect(presenceOf).not.toHaveBeenCalled();
  bia.setTyping(roomId, true);
  await until(() => ana.members(roomId)[1]!.typing);
  // Only bia's entry is made anew; ana's stays the same object.
  expect(ana.members(roomId)[0]).toBe(before[0]);
});

it('gives and takes roles', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  const send = vi.spyOn(ana.client, 'sendStateEvent');
  // The last number counts all state events sent so far. Asking for the role somebody already has
  // sends nothing, so the repeated rows keep the count; the empty letter takes away the v held at
  // that point.
  for (const [letter, level, writes] of [
    ['o', 50, 1],
    ['o', 50, 1],
    ['v', 10, 2],
    ['', 0, 3],
    ['', 0, 3],
  ] as const) {
    await ana.setRole(roomId, bia.userId, letter);
    expect([ana.powerOf(roomId, bia.userId), send.mock.calls.length]).toEqual([level, writes]);
  }
});

it('asks for the apps of people once for all who watch', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  const presenceApps = vi.fn(async () => ({ [bia.userId]: ['irc'], [ana.userId]: [] }));
  ana.product = productWith({ presenceApps });
  // Both watchers start before any answer has come, yet only one request for both people may go
  // out.
  const stops = [ana.watchApps(roomId), ana.watchApps(roomId)];
  await until(() => ana.members(roomId)[1]!.apps);
  for (const stop of stops) stop();
  // An empty list of apps shows as undefined, and the known apps stay after the watchers stop.
  expect(ana.members(roomId).map(({ apps }) => apps)).toEqual([undefined, ['irc']]);
  expect(presenceApps.mock.calls).toEqual([[[ana.userId, bia.userId]]]);
  presenceApps.mockRejectedValue(new Error('sem resposta'));
  // Without fake timers this moves only the date, so real timers go on running. The jump is long
  // enough for the apps to be asked for again.
  vi.setSystemTime(Date.now() + 25_000);
  await ana.refreshApps([bia.userId]);
  // The failed request counts as asked, so this second call sends nothing and the total stays at
  // two.
  await ana.refreshApps([bia.userId]);
  vi.useRealTimers();
  expect(presenceApps).toHaveBeenCalledTimes(2);
});

it('shows five thousand people, and makes one entry again for one who comes', async () => {
  const hs = new Homeserver();
  const account = createAccount(hs, 'ana');
  const device = openDevice(hs, account);
  const { id: roomId } = createRoom(hs, account, { preset: 'public_chat', room_alias_name: 'praca' });
  const come = (name: string) => {
    const { userId } = createAccount(hs, name);
    changeMembership(hs, hs.rooms.get(roomId)!, userId, userId, 'join');
  };
  // With ana this makes 5000 people, put straight into the server's memory before it starts, which
  // spares a sign-in for each.
  for (let i = 1; i < 5000; i += 1) come(`pessoa${i}`);
  const { url, stop } = await startHomeserver({ hs });
  const ana = await signIn({ ...account, baseUrl: url, accessToken: device.accessToken, deviceId: device.id });
  expect(ana.room(roomId)?.joined).toBe(5000);
  // The count is known from the start, but the entries are not: the full list comes only after
  // loadMembers.
  expect(ana.members(roomId).length).toBeLessThan(100);
  ana.loadMembers(roomId);
  await until(() => ana.members(roomId).length === 5000);
  const before = ana.members(roomId);
  // Ana comes first by her level. The others are equal and sorted as text, which puts pessoa999
  // after pessoa4999.
  expect([before[0], before[4999]]).toMatchObject([{ id: ana.userId }, { name: 'pessoa999' }]);
  come('zeca');
  await until(() => ana.members(roomId).length === 5001);
  const known = new Set(before);
  // Entries are compared by identity, so one that was needlessly remade would show up here beside
  // zeca.
  expect(ana.members(roomId).filter((entry) => !known.has(entry))).toMatchObject([{ name: 'zeca' }]);
  // The client stops first, so that it doesn't go on syncing with a server that is gone.
  ana.stop();
  await stop();
});
