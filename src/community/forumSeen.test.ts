/*
 * Tests the parsing and merging of read markers with fixed records and with random replies.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { mergeForumVisto, parseForumVisto } from './forumSeen';

it('keeps the latest mark of the room and of each topic', () => {
  const items = [
    { room: '!a', at: 5 },
    { room: '!a', topic: '', at: 9 },
    { room: '!a', topic: 't1', at: 7 },
    { room: '!a', topic: 't1', at: 3 },
    { room: '!a', topic: 't2', at: -1 },
    { room: '!b', topic: 't3', at: 8 },
    null,
  ];
  // The mark without a topic and the one with an empty topic both belong to the room, so 9 beats
  // 5. t2 drops out because -1 is not above 0, and t3 because it is another room's.
  expect(parseForumVisto({ items }, '!a')).toEqual({ sala: 9, topicos: { t1: 7 } });
  expect(parseForumVisto(null, '!a')).toEqual({ sala: 0, topicos: {} });
});

it('merges two records by the later time', () => {
  const merged = mergeForumVisto({ sala: 4, topicos: { t1: 5 } }, { sala: 2, topicos: { t1: 3, t2: 9 } });
  expect(merged).toEqual({ sala: 4, topicos: { t1: 5, t2: 9 } });
});

it('reads any reply', async () => {
  // Fixing the room lets random topics and times get past the room filter.
  const item = fc.record({ room: fc.constant('!a'), topic: fc.anything(), at: fc.anything() });
  await fc.assert(
    fc.property(fc.oneof(fc.anything(), fc.record({ items: fc.array(item) })), (reply) => {
      expect(parseForumVisto(reply, '!a').sala).toBeGreaterThanOrEqual(0);
    }),
  );
});
