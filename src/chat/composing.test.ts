/*
 * Checks what Enter sends from a field that may hold a draft and waiting lines above the new text,
 * and how a line that failed to send is put back.
 */
import { expect, it } from 'vitest';
import { broughtBack, lineToSend } from './composing';

it('brings a text back without losing what was written meanwhile', () => {
  expect(broughtBack('primeira', '')).toBe('primeira');
  expect(broughtBack('primeira', ' segunda')).toBe('primeira\n segunda');
  // The unchanged draft stays on top, and the failed line goes between it and what was typed
  // meanwhile.
  expect(broughtBack('/join #sala', 'rascunho\noi\n', 'rascunho\n')).toBe('rascunho\n/join #sala\noi\n');
});

// In the row ending in "ei", the last line is no command, so the text is cut before the waiting
// "/join". That command takes only its own line, which leaves "/msg bia oi" and "ei". If the text
// no longer begins with the draft, as in "rascunho e mais", all of it is sent.
it.each([
  ['', '', 'log:\n/usr/bin', 'log:\n/usr/bin', ''],
  ['', '', '/msg bia oi\ntudo bem?', '/msg bia oi\ntudo bem?', ''],
  ['', '', '/join #sala senha\noi\n', '/join #sala senha', 'oi\n'],
  ['', 'oi\n', 'oi\ntudo bem?', 'oi\ntudo bem?', ''],
  ['', 'oi\n', 'oi\n/join #sala senha', '/join #sala senha', 'oi\n'],
  ['', 'oi\n', 'colado\n/part', 'colado\n/part', ''],
  [
    '',
    '/msg bia oi\n/join #sala senha\n',
    '/msg bia oi\n/join #sala senha\nei',
    '/join #sala senha',
    '/msg bia oi\nei',
  ],
  ['rascunho\n', 'oi\n', 'rascunho\noi\ngente', 'oi\ngente', 'rascunho\n'],
  ['rascunho\n', 'oi\n', 'rascunho\n/j sala\noi\n', '/j sala', 'rascunho\noi\n'],
  ['rascunho\n', '', 'rascunho\n', 'rascunho\n', ''],
  ['rascunho\n', '', 'rascunho e mais', 'rascunho e mais', ''],
])('below the draft %j and the waiting lines %j, sends of %j only %j', (draft, held, text, line, rest) => {
  expect(lineToSend({ draft, held }, text)).toEqual({ line, rest });
});
