/*
 * Checks how local read marks and the server's are merged, and that nothing is carried over to
 * another account.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { DAY } from '../../base/calendar';
import type { ForumSeenMarks } from '../forumSeen';
import { forgetSeenMarks, markRoomSeen, markTopicSeen, roomSinceOf, syncForumVisto, topicSeenOf } from './forumSeen';

beforeEach(forgetSeenMarks);

/**
 * Sending a mark always fails here, so the expectations also show that local marks don't depend on
 * it.
 */
const apiWith = (stored: () => Promise<ForumSeenMarks>) => ({
  forumVisto: stored,
  marcarForumVisto: vi.fn(async () => Promise.reject(new Error('fora do ar'))),
});

it('keeps the later mark of each topic, and only tells the later one of the room', async () => {
  const api = apiWith(async () => ({ sala: 50, topicos: { older: 5, newer: 30 } }));
  expect(roomSinceOf('!a', 3 * DAY)).toBe(2 * DAY);
  markRoomSeen('!a', 40, api);
  markTopicSeen('older', '!a', api, 10);
  markTopicSeen('newer', '', api, 10);
  // 'newer' was marked without a room, so it was not sent.
  expect(api.marcarForumVisto.mock.calls).toEqual([
    ['!a', undefined, 40],
    ['!a', 'older', 10],
  ]);
  expect(await syncForumVisto(api, '!a')).toEqual({ since: 50 });
  // The room's own mark stays 40 although the sync returned 50; the topics become max(10, 5) = 10
  // and max(10, 30) = 30.
  expect([roomSinceOf('!a'), topicSeenOf('older'), topicSeenOf('newer')]).toEqual([40, 10, 30]);
  expect(
    await syncForumVisto(
      apiWith(() => Promise.reject(new Error())),
      '!a',
    ),
  ).toBeNull();
});

it('leaves nothing to the next account, not even an answer that comes late', async () => {
  markRoomSeen('!a', 40);
  const late = syncForumVisto(
    apiWith(async () => ({ sala: 0, topicos: { topic: 30 } })),
    '!a',
  );
  forgetSeenMarks();
  await late;
  // An unvisited room gives DAY - DAY = 0.
  expect([roomSinceOf('!a', DAY), topicSeenOf('topic')]).toEqual([0, 0]);
});
