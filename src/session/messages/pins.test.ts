/*
 * Runs the pins of a room with signed-in sessions against a test homeserver. The first test
 * follows pins through encryption, a restart, a deletion and a failed fetch; the second fixes
 * their order, the limit, the right to pin and what malformed state gives.
 */
import { expect, it } from 'vitest';
import { person } from '../../../server/testing';
import {
  channel,
  flood,
  friendsTalk,
  intercept,
  numbered,
  say,
  signIn,
  signInAll,
  testServer,
  until,
} from '../testing';

it('shows pinned messages of an encrypted talk, also those far back', async () => {
  const account = await person(testServer(), 'ana');
  const [ana, bia] = await Promise.all([signIn(account), signIn('bia')]);
  expect([ana.cryptoReady, bia.cryptoReady]).toEqual([true, true]);
  const roomId = await friendsTalk(ana, bia);
  const [old, deleted] = [await say(ana, roomId, 'a chave está no vaso'), await say(ana, roomId, 'engano')];
  // One after the other, since the order of pinning is the order expected below.
  for (const id of ['$nunca', deleted, old]) await ana.setPinned(roomId, id, true);
  await ana.removeMessage(roomId, deleted);
  // Pushes the pinned texts out of what a new session loads, so that they have to be fetched one
  // by one.
  await flood(ana, roomId, numbered('mensagem', 45));
  await ana.sendVoice(roomId, new Blob(['som'], { type: 'audio/mp4' }), 1000);
  const voice = await until(() => ana.timeline(roomId).find(({ id, kind }) => kind === 'audio' && id.startsWith('$')));
  await ana.setPinned(roomId, voice.id, true);

  ana.stop();
  const again = await signIn(account);
  expect(again.timeline(roomId).some(({ id }) => id === old)).toBe(false);
  await until(() => again.timeline(roomId).some(({ kind }) => kind === 'audio'));
  // Only the fetch of this pin fails; its line is left out and the others still come.
  intercept(again, async (address, send) => (address.includes('nunca') ? new Response('', { status: 502 }) : send()));
  const mine = { sender: again.userId, senderName: again.myName() };
  expect(await again.pinnedLines(roomId)).toMatchObject([
    { ...mine, id: voice.id, body: '🎤 Mensagem de voz' },
    { ...mine, id: old, body: 'a chave está no vaso' },
    { ...mine, id: deleted, body: '(mensagem apagada)' },
  ]);
});

it('pins the newest first, 50 at most, and for those who may', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  expect([ana.canPin(roomId), bia.canPin(roomId), ana.canPin('!nenhuma:x')]).toEqual([true, false, false]);
  // The second pin of $a moves it to the end of the stored list, b, c, a, which is read backwards.
  await Promise.all(['$a', '$b', '$c', '$a'].map((id) => ana.setPinned(roomId, id, true)));
  expect(ana.pinnedIds(roomId)).toEqual(['$a', '$c', '$b']);
  await ana.setPinned(roomId, '$c', false);
  await until(() => bia.pinnedIds(roomId).join() === '$a,$b');

  // The 5 is no event ID and must not count: with it, pinning $7 again would find 50 others and be
  // refused.
  const pinned = [5, ...Array.from({ length: 50 }, (_, i) => `$${i}`)];
  await ana.writeState(roomId, 'm.room.pinned_events', { pinned });
  await expect(ana.setPinned(roomId, '$novo', true)).rejects.toThrow('no máximo 50 mensagens fixadas');
  await ana.setPinned(roomId, '$7', true);
  expect(ana.pinnedIds(roomId)[0]).toBe('$7');
  await ana.writeState(roomId, 'm.room.pinned_events', { pinned: 'nada' });
  expect(ana.pinnedIds(roomId)).toEqual([]);
});
