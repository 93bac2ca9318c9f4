/*
 * Checks what lerForuns does when the listing of channels fails: an adult still gets the hits of
 * the own forum, while a minor gets the failure, because the ages of channels are then unknown.
 */
import { expect, it } from 'vitest';
import { appOf } from '../../chat/services/testing';
import { channel, signIn } from '../../session/testing';
import { lerForuns } from './lerForuns';

it.each([
  ['18+', ['Pão de queijo']],
  ['13-17', 'fora do ar'],
])('searches own forums without the listing of channels, which tells the ages, for %s: %s', async (band, expected) => {
  const ana = await signIn();
  const roomId = await channel(ana, []);
  await ana.forumPost(roomId, 'Pão de queijo', '');
  const app = appOf(ana, {
    myAge: async () => ({ band, age: 17 }),
    channels: () => Promise.reject(new Error('fora do ar')),
  });
  // Success and failure both become plain values, so one comparison serves both rows.
  const found = await lerForuns(app, 'queijo', () => true).then(
    (hits) => hits.map(({ thread }) => thread.title),
    (failure) => failure.message,
  );
  expect(found).toEqual(expected);
});
