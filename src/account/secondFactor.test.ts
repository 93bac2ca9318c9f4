/*
 * Runs typed codes through the check and expects null for a well-formed one, else the whole
 * message. Spaces may stand anywhere, but a hyphen only once, between the two groups of five.
 */
import { expect, it } from 'vitest';
import { codigo2FAError } from './secondFactor';

it.each([
  ['123456', true],
  [' 12 34 56 ', true],
  ['12345', false],
  ['1234567', false],
  ['abcde-12345', true],
  ['ABCDE12345', true],
  ['ab cde - 123 45', true],
  ['abcde--12345', false],
  ['', false],
])('the code "%s" is well formed: %s', (code, fine) => {
  expect(codigo2FAError(code)).toBe(
    fine ? null : 'Digite os 6 dígitos do app autenticador ou um código de recuperação.',
  );
});
