/*
 * Checks the states of the composer and the limits of the badge; `toMatchObject` compares just the
 * fields a case names.
 */
import { expect, test } from 'vitest';
import { pendingBadge, scrapComposer } from './scraps';

// In the second case 280 emoji and two blanks count as 282, so `left` is -2, yet the scrap can be
// sent.
test.each([
  ['blanks', '   ', true, { canSend: false, error: '', hint: '' }],
  ['a full scrap with blanks after it', `${'😀'.repeat(280)}  `, true, { canSend: true, left: -2, over: true }],
  ['one too many', 'a'.repeat(281), true, { canSend: false, error: 'O recado passa de 280 caracteres.' }],
  ['a closed wall', 'oi', false, { canSend: false, hint: 'Você não pode deixar recado aqui.' }],
])('the field with %s', (_, typed, can_leave, expected) => {
  expect(scrapComposer(typed, { scraps: [], can_leave })).toMatchObject(expected);
});

test('the badge counts to nine', () => {
  expect([0, 9, 10].map(pendingBadge)).toEqual(['', '9', '9+']);
});
