/*
 * Checks which actions are offered for a chat line, given its state and the reader's
 * circumstances.
 */
import { expect, it } from 'vitest';
import type { ChatLine } from '../session/records';
import { lineActions } from './lineActions';

const line = (fields: Partial<ChatLine> = {}) =>
  ({ id: '$1', kind: 'text', body: 'oi', pending: false, failed: false, ...fields }) as ChatLine;
/**
 * The circumstances are passed in rather than worked out from the line, so a row must set
 * `canRemove` to fit its case.
 */
const own = { isOwn: true, isBlocked: false, canRemove: true };
const others = { isOwn: false, isBlocked: false, canRemove: false };

// A removed line keeps only its thread, and one still being sent can only be copied. Blocking is
// not offered again for somebody already blocked, and a change of the topic can't be reported.
it.each([
  ['an own message', line(), own, 'reply copy remind thread remove'],
  ['an own removed one', line({ removed: true }), { ...own, canRemove: false }, 'thread'],
  ['one on its way', line({ id: '~1', pending: true }), { ...own, canRemove: false }, 'copy'],
  ['one that failed', line({ id: '~1', failed: true }), own, 'copy resend remove'],
  ["somebody else's", line(), others, 'reply copy remind thread person report block'],
  ['one of somebody blocked', line(), { ...others, isBlocked: true }, 'reply copy remind thread person report'],
  [
    'one that staff may remove',
    line(),
    { ...others, canRemove: true },
    'reply copy remind thread person report block remove',
  ],
  ['a change of the channel', line({ kind: 'topic' }), others, 'reply copy remind thread person block'],
])('offers for %s what can be done with it', (_, of, circumstances, actions) => {
  // Comparing the joined names checks their order too, and fails on an extra action as well as on
  // a missing one.
  expect(lineActions(of, circumstances).join(' ')).toBe(actions);
});
