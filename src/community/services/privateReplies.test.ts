/*
 * Checks the limit for each room, the defaults of a reply, and when listeners are told.
 */
import { expect, it, vi } from 'vitest';
import { PrivateReplies } from './privateReplies';

it('keeps the latest 20 replies of each room', () => {
  const replies = new PrivateReplies();
  replies.add('!b', 'Quiz', 'outra sala');
  // The reply in '!b' took the id pr1, so these are pr2 to pr22; the limit drops pr2, and the
  // oldest left is pr3 with the text "2".
  for (let i = 1; i <= 21; i++) replies.add('!a', '', ` ${i} `, '$card', i);
  expect(replies.list('!a')).toHaveLength(20);
  expect(replies.list('!a')[0]).toEqual({ id: 'pr3', roomId: '!a', app: 'App', text: '2', ts: 2, eventId: '$card' });
  expect(replies.list('!b')).toHaveLength(1);
});

it('tells listeners of every change, with a new list', () => {
  const replies = new PrivateReplies();
  const listener = vi.fn();
  const unsubscribe = replies.subscribe(listener);
  expect(replies.add('!a', 'Quiz', '  ')).toBeUndefined();
  expect(listener).not.toHaveBeenCalled();
  const { id } = replies.add('!a', 'Quiz', 'Certo!')!;
  const before = replies.list('!a');
  replies.dismiss('!a', id);
  // One call for the reply that was kept, one for its dismissal; the blank one made none.
  expect(listener).toHaveBeenCalledTimes(2);
  expect([before.length, replies.list('!a').length]).toEqual([1, 0]);
  unsubscribe();
  replies.add('!a', 'Quiz', 'Certo!');
  expect(listener).toHaveBeenCalledTimes(2);
});
