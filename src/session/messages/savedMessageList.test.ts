/*
 * Checks the pure list functions behind saved messages: one test toggles entries in and out of a
 * list, the other feeds malformed account data to the reader.
 */
import { expect, it } from 'vitest';
import { isMessageSaved, SAVED_MESSAGES_MAX, savedMessagesOf, toggleSavedMessage } from './savedMessageList';

const entry = (eventId: string, body = 'oi') => ({
  roomId: '!a:b',
  eventId,
  sender: '@gato:b',
  senderName: 'gato',
  body,
  ts: 1,
});

it('saves the newest first, forgets what is saved twice, and lets the oldest fall out', () => {
  let items = toggleSavedMessage([], entry('$0'), 5);
  // With `$0` already in, this makes 201 insertions for 200 places, so `$0` drops off the end and
  // `$1` becomes the oldest one left.
  for (let index = 1; index <= SAVED_MESSAGES_MAX; index += 1) items = toggleSavedMessage(items, entry(`$${index}`), 6);
  expect(items).toHaveLength(SAVED_MESSAGES_MAX);
  expect([isMessageSaved(items, '!a:b', '$0'), isMessageSaved(items, '!a:b', '$1')]).toEqual([false, true]);
  expect(isMessageSaved(items, '!c:b', '$1')).toBe(false);
  expect(toggleSavedMessage(items, entry('$1'), 7)).toHaveLength(SAVED_MESSAGES_MAX - 1);
  expect(toggleSavedMessage([], entry('$0', 'x'.repeat(3000)), 5)[0]!.body).toHaveLength(2000);
});

it.each([[{}], [{ items: 'x' }], [{ items: [null, 3, { roomId: '!a:b' }, { ...entry('$1'), body: {} }] }]])(
  'reads no message out of %j',
  (content) => expect(savedMessagesOf(content)).toEqual([]),
);
