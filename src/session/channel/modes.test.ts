import { describe, expect, it, vi } from 'vitest';
import { channelKeyProof } from '../../text/digest';
import { parseModes } from '../../text/modes';
import type { ModeChange } from '../../text/modeTable';
import type { ChatSession } from '../ChatSession';
import { CHANNEL_EVENT } from '../eventTypes';
import { joinRuleOf, stateContent } from '../rooms/roomState';
import { channel, nick, productWith, signIn, signInAll, until } from '../testing';
import { POWER_LEVELS } from './powers';

/** The changes of a typed line. */
const typed = (spec: string): ModeChange[] => {
  const parsed = parseModes(spec);
  // A misspelt mode line fails the test with the parser's own message; this also lets TypeScript
  // see that changes exists below.
  if (!parsed.ok) throw new Error(parsed.error);
  return parsed.changes;
};

it('sets modes where they live', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const roomId = await channel(ana, [bia, caio]);
  const setChannelAccess = vi.fn(async () => {});
  ana.product = productWith({ setChannelAccess });
  // Arguments go to the letters that take one, in order: v gets bia, k abre-te, l 20, W 10, +b
  // *spam* and -b ninguém*. The last removes a mask that was not in the list, so only *spam* is
  // left.
  await ana.setModes(roomId, typed(`+mvklWb-sb ${bia.userId} abre-te 20 10 *spam* ninguém*`));
  // The k shows without its password, so 20 and 10 belong to l and W. No s appears because -s has
  // put the room in the directory.
  expect(await ana.modes(roomId)).toBe('+klmntW 20 10');
  expect(ana.modesState(roomId)).toEqual({
    key: channelKeyProof(roomId, 'abre-te'),
    limit: 20,
    slow: 10,
    bans: ['*spam*'],
  });
  // setModes doesn't await this call, but it starts it before it returns, so the spy has already
  // seen it.
  expect(setChannelAccess).toHaveBeenCalledWith(roomId, true);
  // Under +m talking takes level 10: bia has it through her voice, while caio at 0 counts as muted
  // without anybody muting him.
  expect(ana.members(roomId).map(({ power, muted }) => [power, muted])).toEqual([
    [150, false],
    [10, false],
    [0, true],
  ]);
  await ana.setModes(roomId, typed('+s-mtklWV'));
  expect(await ana.modes(roomId)).toBe('+ns-V');
  expect(await ana.isListed(roomId)).toBe(false);
  // The V flag means that video is off: -V stores no_video, so the text shows -V while the flag is
  // true.
  expect(ana.modeFlags(roomId)).toMatchObject({ V: true, k: false, t: false, limit: 0 });

  // A user id is no mask, so this ban goes to the membership and not into the bans of the state
  // event.
  await ana.setModes(roomId, typed(`+b ${caio.userId}`));
  await until(() => ana.bannedUsers(roomId)[0]?.id === caio.userId);
  await ana.setModes(roomId, typed(`-b ${caio.userId}`));
  await until(() => !ana.bannedUsers(roomId).length);
});

it('leaves it to the modes who may come into a channel by invitation', async () => {
  const ana = await signIn('ana');
  const closed = { preset: 'private_chat' as never, room_alias_name: `fechado-${nick(ana)}` };
  const { room_id: roomId } = await ana.client.createRoom(closed);
  const room = await until(() => ana.client.getRoom(roomId));
  // Until her own client sees her as joined, powerOf gives 0 and setModes would refuse her.
  await until(() => room.getMyMembership() === 'join');
  await ana.setModes(roomId, typed('+i'));
  // The preset made the join rule invite. Setting +i rewrites it to public and keeps invite_only
  // in the modes, and joinRuleOf still answers invite from that.
  expect(stateContent(room, 'm.room.join_rules').join_rule).toBe('public');
  expect(ana.modeFlags(roomId).i).toBe(true);
  expect(joinRuleOf(room)).toBe('invite');
});

it('finds whom an exception means, and keeps one for nobody as typed', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  await bia.setMyName('Lontra');
  const roomId = await channel(ana, [bia]);
  // The display name in another case and the nick both lead to bia, so her user id is stored for e
  // and for the first I; the mask stays as typed.
  await ana.setModes(roomId, typed(`+eII lontra ${nick(bia)} *gato*`));
  expect(ana.modesState(roomId)).toEqual({ excepts: [bia.userId], invex: [bia.userId, '*gato*'] });
  await ana.setModes(roomId, typed('-eI Lontra *gato*'));
  expect(ana.modesState(roomId)).toEqual({ invex: [bia.userId] });
  await ana.setModes(roomId, typed('+e Zed-de-Ninguém'));
  expect(ana.modesState(roomId)).toEqual({ excepts: ['Zed-de-Ninguém'], invex: [bia.userId] });
  // Nobody has this name, so it was stored as typed, and removing it works in another case too.
  await ana.setModes(roomId, typed('-e zed-de-ninguém'));
  expect(ana.modesState(roomId)).toEqual({ invex: [bia.userId] });
  // Unlike an exception, a ban needs somebody to ban, so an unknown name is an error here.
  await expect(ana.setModes(roomId, typed('+b zed'))).rejects.toThrow('zed não tem conta aqui');
});

it('refuses changes of roles that are not for the user to make', async () => {
  const [ana, bia, caio, dora] = await signInAll('ana', 'bia', 'caio', 'dora');
  const roomId = await channel(ana, [bia, caio, dora], [50, 50]);
  const equal = (who: ChatSession) => `${nick(who)} tem cargo igual ou maior que o seu`;
  // Bia and caio both have 50 and dora has 0. So bia can't demote her equal, nor give o, whose own
  // level 50 is not below hers; ana can't trade her own foundership for o.
  const cases: [ChatSession, string, string][] = [
    [bia, `-o ${nick(caio)}`, equal(caio)],
    [bia, `+o ${nick(dora)}`, 'só quem está acima de operador pode dar ou tirar +o'],
    [ana, `+o ${nick(ana)}`, equal(ana)],
    [dora, `+v ${nick(dora)}`, 'você não tem cargo para mudar modos aqui'],
    [dora, '+c', 'você não tem cargo para mudar modos aqui'],
  ];
  for (const [who, spec, refusal] of cases) await expect(who.setModes(roomId, typed(spec))).rejects.toThrow(refusal);
  // Ana is stored with 100 here, though powerOf gives her 150 as the room's creator.
  expect(ana.powerLevels(roomId).users).toMatchObject({ [ana.userId]: 100, [bia.userId]: 50, [caio.userId]: 50 });
  await bia.setModes(roomId, typed(`+v ${nick(dora)}`));
  expect(bia.powerOf(roomId, dora.userId)).toBe(10);

  await ana.writeState(roomId, CHANNEL_EVENT, { registered: false });
  // Changing the power levels now takes 100, so bia's 50 falls short. As she is still an operator
  // in an unregistered channel, she gets the longer message and not the one dora got.
  await ana.changeState(roomId, POWER_LEVELS, (levels) => ({ ...levels, events: { [POWER_LEVELS]: 100 } }));
  await until(() => bia.levels(roomId).powers === 100);
  await expect(bia.setModes(roomId, typed('+m'))).rejects.toThrow('este canal não é registrado');
});

it('keeps both of two changes made at once', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  // Two of these write the modes event and two the power levels. If one started from a state read
  // before the other's write, it would undo that change.
  await Promise.all([
    ana.setModes(roomId, typed('+c')),
    ana.setModes(roomId, typed('+l 9')),
    ana.setMuted(roomId, bia.userId, true),
    ana.setModes(roomId, typed('+m')),
  ]);
  expect(ana.modesState(roomId)).toEqual({ no_colors: true, limit: 9 });
  // The mute holds in either order: +m raises talking to 10, and bia ends one below it at 9.
  expect(ana.powerLevels(roomId)).toMatchObject({ events_default: 10, users: { [bia.userId]: 9 } });
});

it('holds back colours, voice messages and haste from those without a role', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  // An hour is long enough that the seconds the test itself takes don't matter to the bounds
  // below.
  await ana.setModes(roomId, typed('+cMW 3600'));
  await until(() => bia.modesState(roomId).slow);
  expect(bia.slowWait(roomId)).toBe(0);
  for (const session of [ana, bia]) {
    await session.client.sendTextMessage(roomId, 'oi');
    await until(() => session.timeline(roomId).some(({ kind, pending }) => kind === 'text' && !pending));
  }
  expect(ana.slowWait(roomId)).toBe(0);
  expect(bia.slowWait(roomId)).toBeGreaterThan(3000);
  expect(bia.slowWait(roomId)).toBeLessThanOrEqual(3600);
  // The body starts with the control character for colour, followed by the colour number 04. Ana
  // passes because operators and above are exempt.
  expect([ana, bia].map((session) => !!session.colorBlocked(roomId, '\u000304oi'))).toEqual([false, true]);
  expect(bia.colorBlocked(roomId, 'oi')).toBeNull();
  expect([ana, bia].map((session) => !!session.voiceBlocked(roomId))).toEqual([false, true]);
});

// Any non-empty HOMESERVER in the environment skips this whole group.
describe.skipIf(process.env.HOMESERVER)('with the channel module', () => {
  it.each([
    ['+k abre-te', 'senha'],
    ['+l 1', 'cheio'],
    ['+i', 'convidado'],
    ['+b *bia*', 'bloqueado'],
  ])('lets nobody past %s', async (spec, refusal) => {
    const [ana, bia] = await signInAll('ana', 'bia');
    const roomId = await channel(ana, []);
    await ana.setModes(roomId, typed(spec));
    await expect(bia.joinRoomId(roomId)).rejects.toThrow(refusal);
    // Only the sign changes, so the same mask or password is named again. That bia then gets in
    // shows that this mode alone kept her out.
    await ana.setModes(roomId, typed(spec.replace('+', '-')));
    await bia.joinRoomId(roomId);
  });

  it('opens with the password', async () => {
    const [ana, bia] = await signInAll('ana', 'bia');
    const roomId = await channel(ana, []);
    await ana.setModes(roomId, typed('+k abre-te'));
    await expect(bia.joinRoomId(roomId, 'errada')).rejects.toThrow('senha');
    await bia.joinRoomId(roomId, 'abre-te');
  });
});
