import { expect, it } from 'vitest';
import type { ChatLine } from '../session/records';
import { answeredText, broughtBack } from './composing';

const line = (more: Partial<ChatLine>) => ({ id: '$l', body: '', ...more }) as ChatLine;

it('brings a text back without losing what was written meanwhile', () => {
  expect(broughtBack('primeira', '')).toBe('primeira');
  expect(broughtBack('primeira', ' segunda')).toBe('primeira\n segunda');
});

it('repeats what is answered', () => {
  expect(answeredText(line({ body: '\x02forte\x02 e \x0304cor' }))).toBe('forte e cor');
  expect(answeredText(line({ body: 'enquete apagada', removed: true }))).toBe('mensagem apagada');
  expect(answeredText(line({ body: 'x', media: { url: '', duration: 0, mimetype: '', name: 'a.pdf' } }))).toBe('a.pdf');
});
