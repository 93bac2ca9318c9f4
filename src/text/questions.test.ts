/*
 * Checks the limits of a question's text, the prefix that goes on and comes off its body, and the
 * order of the list.
 */
import { expect, it } from 'vitest';
import type { ChatLine } from '../session/records';
import { questionBody, questionContent, questionError, tvQuestions } from './questions';

it('refuses a question without text or beyond 500 letters', () => {
  // The length counts after trimming, so 500 letters between two spaces still pass.
  expect(questionError(' \n ')).toMatch(/^uso: /);
  expect(questionError(` ${'a'.repeat(500)} `)).toBeNull();
  expect(questionError('a'.repeat(501))).toBe('pergunta: até 500 letras');
  expect(questionBody(questionContent(' Por quê? ').body as string)).toBe('Por quê?');
});

it('puts the questions with most reactions first, then the oldest', () => {
  const line = (id: string, ts: number, counts: number[], more: Partial<ChatLine> = { question: true }) =>
    ({ id, ts, reactions: counts.map((count) => ({ key: '👍', count, who: [] })), ...more }) as ChatLine;
  // "older" has 1 + 2 reactions and ties with the 3 of "newer", so the earlier time decides. The
  // two lines with 9 would lead if the filter let them through.
  const lines = [
    line('newer', 5, [3]),
    line('none', 1, []),
    line('older', 2, [1, 2]),
    line('text', 3, [9], {}),
    line('removed', 4, [9], { question: true, removed: true }),
  ];
  expect(tvQuestions(lines).map(({ id }) => id)).toEqual(['older', 'newer', 'none']);
});
