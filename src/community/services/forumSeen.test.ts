import { expect, it, vi } from 'vitest';
import { DAY } from '../../base/calendar';
import type { ForumSeenMarks } from '../../channels/forumSeen';
import { markRoomSeen, markTopicSeen, roomSinceOf, syncForumVisto, topicSeenOf } from './forumSeen';

const apiWith = (stored: () => Promise<ForumSeenMarks>) => ({
  forumVisto: stored,
  marcarForumVisto: vi.fn(async () => Promise.reject(new Error('fora do ar'))),
});

it('keeps the later mark of each topic, only tells the later one of the room, and leaves the next account none', async () => {
  const forumVisto = vi.fn(async () => ({ sala: 50, topicos: { older: 5, newer: 30 } }));
  const api = apiWith(forumVisto);
  expect(roomSinceOf(api, '!a', 3 * DAY)).toBe(2 * DAY);
  markRoomSeen(api, '!a', 40);
  markTopicSeen(api, '!a', 'older', 10);
  markTopicSeen(api, '!a', 'newer', 10);
  expect(api.marcarForumVisto.mock.calls).toEqual([
    ['!a', undefined, 40],
    ['!a', 'older', 10],
    ['!a', 'newer', 10],
  ]);
  expect(await syncForumVisto(api, '!a')).toEqual({ since: 50 });
  expect([roomSinceOf(api, '!a'), topicSeenOf(api, 'older'), topicSeenOf(api, 'newer')]).toEqual([40, 10, 30]);
  forumVisto.mockRejectedValue(new Error());
  expect(await syncForumVisto(api, '!a')).toBeNull();
  const next = apiWith(forumVisto);
  expect([roomSinceOf(next, '!a', DAY), topicSeenOf(next, 'older')]).toEqual([0, 0]);
});
