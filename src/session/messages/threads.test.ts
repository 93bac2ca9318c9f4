/*
 * Checks `threads.ts` without a session or server, on plain objects alone. The replies of a thread
 * are gathered and told in words, and the contents planned for sending are read back by
 * `threadRootOf`.
 */
import { expect, it } from 'vitest';
import { summarizeThreads, threadRootOf, threadSendPlan, threadSummaryText } from './threads';

const MINUTE = 60_000;

it('counts each reply of a thread once', () => {
  const reply = { id: '$b', ts: 5, threadRoot: '$a' };
  // The root has no `threadRoot`, so its later `ts` of 9 doesn't count, and the repeated `$b` is
  // skipped by its id. That leaves two replies, the newest at 5.
  const threads = summarizeThreads([{ id: '$a', ts: 9 }, reply, reply, { id: '$c', ts: 3, threadRoot: '$a' }]);
  expect([...threads]).toEqual([['$a', { root: '$a', count: 2, lastTs: 5 }]]);
});

it.each([
  [1, 59_000, '1 resposta no fio · última agora'],
  [1, 3 * MINUTE, '1 resposta no fio · última há 3 min'],
  [2, 60 * MINUTE, '2 respostas no fio · última há 1 h'],
  [2, 24 * 60 * MINUTE, '2 respostas no fio · última há 1 dia'],
  [2, 48 * 60 * MINUTE, '2 respostas no fio · última há 2 dias'],
])('tells of %i replies, the last %i ms ago', (count, age, text) => {
  expect(threadSummaryText({ count, lastTs: 1000 }, 1000 + age)).toBe(text);
});

it('sends a reply into the thread, and where asked among the other messages too', () => {
  const [reply, copy, ...more] = threadSendPlan('$a', ' oi ', true, '$b');
  expect(reply).toMatchObject({ body: 'oi', 'm.relates_to': { 'm.in_reply_to': { event_id: '$b' } } });
  expect(copy).toMatchObject({ body: 'oi', 'm.relates_to': { 'm.in_reply_to': { event_id: '$a' } } });
  expect(more).toEqual([]);
  // The copy has no `rel_type`, so it belongs to no thread although it answers the root.
  expect([reply, copy].map(threadRootOf)).toEqual(['$a', undefined]);
  expect(threadSendPlan('$a', '  ', true)).toEqual([]);
});
