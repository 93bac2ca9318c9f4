/*
 * Checks the quoted text of formatted, removed and media lines.
 */
import { expect, it } from 'vitest';
import type { ChatLine } from '../records';
import { answeredText } from './answeredText';

const line = (more: Partial<ChatLine>) => ({ id: '$l', body: '', ...more }) as ChatLine;

it('repeats what is answered', () => {
  expect(answeredText(line({ body: '\x02forte\x02 e \x0304cor' }))).toBe('forte e cor');
  expect(answeredText(line({ body: 'enquete apagada', removed: true }))).toBe('mensagem apagada');
  const media = { url: '', duration: 0, mimetype: '', name: 'a\u202efdp.exe' };
  // The body differs from the file name only by an invisible direction mark, so it does not count
  // as a caption and the cleaned name is quoted.
  expect(answeredText(line({ body: `${media.name}\u202c`, media }))).toBe('afdp.exe');
  expect(answeredText(line({ body: 'o contrato', media }))).toBe('o contrato');
});
