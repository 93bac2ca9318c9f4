/*
 * Each test signs in its own sessions and makes its own channel, then lets ana moderate while the
 * others react. Kicks, mutes and bans reach the other sessions through sync, so `until` waits for
 * an effect before the next step builds on it. Where something must not happen, the test first
 * lets enough other steps pass, or passes a chosen time to `liftExpiredMutes`, so that a wrong
 * reaction would show.
 */
import { expect, it, vi } from 'vitest';
import type { ChatSession } from '../ChatSession';
import { bodies, channel, intercept, nick, signInAll, until } from '../testing';

const isIn = (session: ChatSession, roomId: string) => session.client.getRoom(roomId)?.getMyMembership() === 'join';

it('brings people back who were taken out, but not the banned or those who left', async () => {
  const [ana, bia, caio, dora, eva] = await signInAll('ana', 'bia', 'caio', 'dora', 'eva');
  const roomId = await channel(ana, [bia, caio, dora, eva]);
  // `maybeRejoin` leaves out the reason given by somebody whom the user has blocked, which is why
  // eva's expected text below has none.
  for (const person of [dora, eva]) await person.setBlocked(ana.userId, true);
  await dora.setAutoRejoin(false);
  await ana.kick(roomId, dora.userId, 'te acho');
  // Somebody who has rejoined by hand is not rejoined again for that kick.
  await ana.kick(roomId, caio.userId);
  await until(() => !isIn(caio, roomId));
  await caio.joinRoomId(roomId);
  // Leaves caio outside, so that a rejoin still pending from the kick would be visible. That one
  // compares the id of his member event before and after the delay, and stops because it changed.
  await ana.ban(roomId, caio.userId);
  await ana.unban(roomId, caio.userId);
  for (const [person, reason] of [
    [bia, ' (chega)'],
    [eva, ''],
  ] as const) {
    await ana.kick(roomId, person.userId, 'chega');
    // Right after the kick, eva or bia may still look joined, so the way out has to be seen before
    // the way back in.
    await until(() => !isIn(person, roomId));
    await until(() => isIn(person, roomId));
    const told = `Você foi tirado do canal por ${nick(ana)}${reason} e voltou automaticamente.`;
    await until(() => bodies(person, roomId).includes(told));
  }
  // The loop has waited through the rejoin delay for bia and eva, so a wrong rejoin of caio or
  // dora would have had its time.
  expect([isIn(caio, roomId), isIn(dora, roomId)]).toEqual([false, false]);
  expect(dora.room(roomId)!.left).toMatchObject({ by: nick(ana), reason: undefined });
  await caio.joinRoomId(roomId);
});

it('silences people until the time is over, whatever the talk level does', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  const speak = () => bia.client.sendTextMessage(roomId, 'oi');
  const until9 = Date.now() + 60_000;
  await ana.setModes(roomId, [{ sign: '+', mode: 'm' }]);
  // The silence is set while `+m` is on and has to outlast the `-m` that follows, when the talk
  // level changes under it.
  await ana.setMuted(roomId, bia.userId, true, until9);
  await ana.setModes(roomId, [{ sign: '-', mode: 'm' }]);
  await expect(speak()).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
  expect(ana.mutedUntil(roomId, bia.userId)).toBe(until9);
  await until(() => bia.mutedUntil(roomId, bia.userId));
  expect((await bia.submit(roomId, 'oi')).error).toMatch(/^você está silenciado neste canal até /);
  // One millisecond before the end, nothing may be lifted yet.
  await ana.liftExpiredMutes(until9 - 1);
  // The device's clock may be days ahead.
  ana.clockAhead = -120_000;
  // The device's clock is now 1 ms past the end, but `serverNow` corrects it by two minutes, to
  // well before the end, so bia has to stay muted.
  vi.setSystemTime(until9 + 1);
  await ana.liftExpiredMutes();
  vi.useRealTimers();
  // Members are sorted by power, highest first, so ana is at 0 and bia at 1.
  expect(ana.members(roomId)[1]!.muted).toBe(true);
  // A user below the level for changing powers skips the room without an error; it is ana's call
  // that lifts the mute.
  await bia.liftExpiredMutes(until9);
  await ana.liftExpiredMutes(until9);
  expect(ana.members(roomId)[1]!.muted).toBe(false);
  await speak();
});

it('leaves an operator without the role that another client took away during the silence', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia], [50]);
  await ana.setModes(roomId, [{ sign: '+', mode: 'm' }]);
  // The silence ends at the moment it begins, so the later lift needs no change of the clock.
  await ana.setMuted(roomId, bia.userId, true, Date.now());
  // Writes the level through the client, past the session's own mute handling, as another client
  // would.
  await ana.client.setPowerLevel(roomId, bia.userId, 0);
  await until(() => ana.powerOf(roomId, bia.userId) === 0);
  await ana.liftExpiredMutes();
  // The lift must clear the end time without giving back the power that bia had before the
  // silence.
  expect([ana.mutedUntil(roomId, bia.userId), ana.powerOf(roomId, bia.userId)]).toEqual([undefined, 0]);
});

it('finds whom a typed name means', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  await caio.setMyName('Lontra');
  const roomId = await channel(ana, [bia, caio]);
  // Ana now goes by bia's name. The first row below must still give bia, because an account's name
  // goes before a nick.
  await ana.setMyName(nick(bia));
  await until(() => ana.members(roomId).filter(({ name }) => name === nick(bia)).length === 2);
  const server = ana.serverName();
  for (const [typed, userId] of [
    [`@${nick(bia).toUpperCase()}`, bia.userId],
    [bia.userId, bia.userId],
    ['+lontra', caio.userId],
    ['Ninguém', `@ninguém:${server}`],
    ['@alguem:outro.servidor', '@alguem:outro.servidor'],
  ] as const) {
    expect(ana.resolveUser(roomId, typed)).toBe(userId);
  }
  await caio.leaveRoom(roomId);
  await until(() => ana.members(roomId).length === 2);
  // Nobody who is joined matches, so the search falls back to everybody the room has known and
  // finds caio with membership "leave".
  expect(await ana.findPerson(roomId, '@Lontra')).toEqual({ id: caio.userId, membership: 'leave', name: 'Lontra' });
  expect(await ana.findPerson(roomId, ' ~zed')).toMatchObject({ membership: '', name: 'zed' });

  await ana.ban(roomId, bia.userId);
  await until(() => ana.bannedUsers(roomId).length);
  // The name must lead to bia, who is banned, although ana goes by it too and is still in the
  // room.
  expect(await ana.submit(roomId, `/unban ${nick(bia)}`)).toEqual({});
});

it('takes a whole id at its word, since a homeserver may hide profiles', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const roomId = await channel(ana, []);
  intercept(ana, async (address, send) =>
    address.includes('/profile/') ? new Response('{}', { status: 404 }) : send(),
  );
  // An id with a colon skips the account check in `ensureKnown`, so the hidden profile doesn't
  // stop the invitation.
  await ana.invite(roomId, bia.userId);
  await ana.submit(roomId, `/ban ${caio.userId}`);
  await ana.setModes(roomId, [
    { sign: '+', mode: 'b', arg: '@zed:outro.net' },
    { sign: '+', mode: 'I', arg: '@zed:outro.net' },
  ]);
  const membership = ({ userId }: { userId: string }) => ana.client.getRoom(roomId)?.getMember(userId)?.membership;
  await until(() => membership({ userId: '@zed:outro.net' }) === 'ban');
  expect([bia, caio].map(membership)).toEqual(['invite', 'ban']);
  // The `b` mode became a real ban in the member list, so only the invite exception is kept in the
  // modes.
  expect(ana.modesState(roomId)).toEqual({ invex: ['@zed:outro.net'] });
});
