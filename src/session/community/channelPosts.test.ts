/*
 * Checks that a listener hears of announced posts in order, and of none after it unsubscribes.
 */
import { expect, it } from 'vitest';
import { CHANNEL_POST_EVENT } from '../eventTypes';
import { channel, signInAll, until } from '../testing';

it('tells of posts as channels announce them', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  const posts: string[][] = [];
  const stop = bia.onChannelPost((...post) => posts.push(post));
  const announce = (post_id: unknown) =>
    ana.client.sendEvent(roomId, CHANNEL_POST_EVENT as never, { post_id } as never);
  await announce('p1');
  // A `post_id` that is not a string still reaches the listener, as an empty one.
  await announce(5);
  await until(() => posts.length === 2);
  expect(posts).toEqual([
    [roomId, 'p1'],
    [roomId, ''],
  ]);
  stop();
  const { event_id } = await announce('p2');
  // Once the event has arrived, an unchanged count means something.
  await until(() => bia.client.getRoom(roomId)!.findEventById(event_id));
  expect(posts).toHaveLength(2);
});
