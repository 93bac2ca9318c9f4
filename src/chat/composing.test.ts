import { expect, it } from 'vitest';
import { broughtBack, typedLine } from './composing';

it('brings a text back without losing what was written meanwhile', () => {
  expect(broughtBack('primeira', '')).toBe('primeira');
  expect(broughtBack('primeira', ' segunda')).toBe('primeira\n segunda');
});

it.each([
  ['', 'oi\ntudo bem?', 'oi\ntudo bem?'],
  ['', 'oi\n/join #sala senha', '/join #sala senha'],
  ['', 'oi\n//sala', 'oi\n//sala'],
  ['rascunho\n', 'rascunho\n/me ri\nmuito', '/me ri\nmuito'],
  ['rascunho\n', 'rascunho\n', 'rascunho\n'],
  ['rascunho\n', 'rascunho e mais', 'rascunho e mais'],
])('sends of what stands below the draft %j in %j only %j', (draft, text, line) => {
  expect(typedLine(draft, text)).toBe(line);
});
