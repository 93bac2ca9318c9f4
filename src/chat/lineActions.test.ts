import { expect, it } from 'vitest';
import type { ChatLine } from '../session/records';
import { lineActions } from './lineActions';

const line = (fields: Partial<ChatLine> = {}) =>
  ({ id: '$1', kind: 'text', pending: false, failed: false, ...fields }) as ChatLine;
const own = { isOwn: true, isBlocked: false, canRemove: true };
const others = { isOwn: false, isBlocked: false, canRemove: false };

it.each([
  ['an own message', line(), own, 'reply remind thread remove'],
  ['an own removed one', line({ removed: true }), { ...own, canRemove: false }, 'thread'],
  ['one on its way', line({ id: '~1', pending: true }), { ...own, canRemove: false }, ''],
  ['one that failed', line({ id: '~1', failed: true }), own, 'resend remove'],
  ["somebody else's", line(), others, 'reply remind thread person report block'],
  ['one of somebody blocked', line(), { ...others, isBlocked: true }, 'reply remind thread person report'],
  [
    'one that staff may remove',
    line(),
    { ...others, canRemove: true },
    'reply remind thread person report block remove',
  ],
  ['a change of the channel', line({ kind: 'topic' }), others, 'reply remind thread person block'],
])('offers for %s what can be done with it', (_, of, circumstances, actions) => {
  expect(lineActions(of, circumstances).join(' ')).toBe(actions);
});
