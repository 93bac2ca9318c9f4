/*
 * Checks theme share codes in both directions: a theme survives encoding and the ways a paste can
 * alter it, and unusable text yields an error object instead of an exception.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { decodeTheme, encodeTheme } from './themeCode';
import { THEME_PRESETS } from './themePresets';

const { tokens } = THEME_PRESETS[0]!;
const UNREADABLE = { error: 'não parece um código de tema do Vorla' };

it('brings a theme back from its code, however it was pasted', () => {
  // The name has outer spaces, ">>>" and characters beyond ASCII, so cleaning and UTF-8 are
  // covered at once.
  const code = encodeTheme('  Café ☕ ÿÿÿ>>> ', tokens);
  expect(code).toMatch(/^vorla-tema:[A-Za-z0-9_-]+$/);
  const theme = { name: 'Café ☕ ÿÿÿ', tokens };
  expect(decodeTheme(` ${code}\n`)).toEqual({ theme });
  // Breaks the code after each 60 characters, as a wrapped message would.
  expect(decodeTheme(code.replace(/(.{60})/g, '$1\n'))).toEqual({ theme });
  // Swaps in the standard base64 alphabet; the last `replace` restores the prefix's own hyphen.
  expect(decodeTheme(code.replaceAll('-', '+').replaceAll('_', '/').replace('vorla+', 'vorla-'))).toEqual({ theme });
  expect(decodeTheme(JSON.stringify(theme))).toEqual({ theme });
});

it.each([
  ['vorla-tema:e30', { error: 'faltam os tokens do tema' }],
  ['vorla-tema:e30=', { error: 'faltam os tokens do tema' }],
  ['vorla-tema:e30==', UNREADABLE],
  ['vorla-tema:e30*', UNREADABLE],
  ['vorla-tema:e', UNREADABLE],
  ['VORLA-TEMA:e30', UNREADABLE],
  // A JSON text whose bytes are no UTF-8.
  [`vorla-tema:${btoa('"\xff"')}`, UNREADABLE],
  ['null', { error: 'o tema não é um objeto' }],
  ['', UNREADABLE],
  [`"${'a'.repeat(3999)}"`, { error: 'código grande demais para um tema' }],
])('reads %j', (text, result) => {
  expect(decodeTheme(text)).toEqual(result);
});

it('answers any text', async () => {
  const code = fc.oneof(fc.string({ unit: 'binary' }), fc.base64String(), fc.json());
  await fc.assert(
    fc.property(code, fc.boolean(), (text, prefixed) => {
      // A thrown exception would fail the property, with or without the prefix.
      expect(decodeTheme(prefixed ? `vorla-tema:${text}` : text)).toHaveProperty('error');
    }),
  );
});
