/*
 * Plays longer stories between users against one set of test servers, started once and stopped at
 * the end. What one person does reaches the other by sync, so the steps wait with `until` before
 * they build on it.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { channel, person, productApi, servers, type TestServers } from '../../server/testing';
import { CHANNEL_MODES } from '../text/modeTable';
import type { ChatSession } from './ChatSession';
import { nick, said, say, signIn, until } from './testing';

let net: TestServers;
beforeAll(async () => {
  net = await servers();
});
afterAll(() => net.stop());

/** Somebody with the product API. */
async function member(name: string): Promise<ChatSession> {
  const account = await person(net, name);
  const session = await signIn(account);
  session.product = productApi(net, account);
  return session;
}

it('lets strangers become friends, talk, and part for good', async () => {
  const [ana, bia] = await Promise.all([member('ana'), member('bia')]);
  await expect(ana.openDm(bia.userId)).rejects.toThrow('envie um pedido de amizade primeiro');
  await ana.setFriend(bia.userId, true);
  await bia.refreshFriends();
  expect((await bia.inbox(bia.product)).map(({ key }) => key)).toEqual([`friend:${ana.userId}`]);
  await bia.setFriend(ana.userId, true);
  await ana.refreshFriends();

  const talk = await ana.openDm(bia.userId);
  // `acceptInvites` can only accept an invitation that Bia's sync has already brought.
  await until(() => bia.inviteKey() === talk);
  await bia.acceptInvites();
  await until(() => bia.room(talk)?.kind === 'dm' && !ana.room(talk)?.dmPending);
  await bia.submit(talk, 'oi!');
  await until(() => said(ana, talk).includes('oi!'));

  await ana.setBlocked(bia.userId, true, 'assedio');
  // The order gives the check below its force: Bia's message is sent before Ana's, so once `tchau`
  // is visible, a missing `responde` was held back and is not merely late.
  await say(bia, talk, 'responde');
  await say(ana, talk, 'tchau');
  await until(() => said(ana, talk).includes('tchau'));
  expect(said(ana, talk)).not.toContain('responde');
  expect(await ana.blockedHistory()).toMatchObject([{ userId: bia.userId, motivo: 'assedio' }]);
  await ana.setFriend(bia.userId, false);
  // Ending the friendship leaves the block in place, so a new request is still refused.
  await expect(bia.setFriend(ana.userId, true)).rejects.toThrow('esta pessoa não recebe pedidos seus');
});

it('sets and takes back every mode as it is typed, before the eyes of the others', async () => {
  const founder = await person(net, 'ana');
  const { roomId } = await channel(net, founder, { registered: true });
  const [ana, bia] = await Promise.all([signIn(founder), member('bia')]);
  await bia.joinRoomId(roomId);
  const args: Record<string, string> = { k: 'abre-te', l: '50', W: '10', b: '*zed*', e: '*zed*', I: '*zed*' };
  // Returns a function for `until` to call repeatedly, which looks for the change in Bia's
  // timeline, not in Ana's.
  const isSeen = (sign: string, mode: string) => () =>
    bia.timeline(roomId).some(({ modeChanges }) => modeChanges?.some((one) => one.sign + one.mode === sign + mode));
  for (const { letter, kind } of CHANNEL_MODES) {
    if ('qns'.includes(letter)) continue;
    const arg = kind === 'prefix' ? nick(bia) : (args[letter] ?? '');
    // "+V" stands nowhere: video is on until somebody switches it off.
    const isOn = letter === 'V' || (await ana.modes(roomId)).includes(letter);
    // Each mode ends as it began: one that is off goes `+` then `-`, one that is on goes `-` then
    // `+`. This is why the modes can be compared with `+nt` after the loop.
    for (const sign of isOn ? '-+' : '+-') {
      expect(await ana.submit(roomId, `/mode ${sign}${letter} ${arg}`)).toEqual({});
      await until(isSeen(sign, letter));
    }
  }
  expect(await ana.modes(roomId)).toBe('+nt');
  // `s` is left out of the loop and set here, after that comparison, to see that the channel
  // leaves the public list.
  await ana.submit(roomId, '/mode +s');
  expect(await bia.isListed(roomId)).toBe(false);
});
