/*
 * Checks that cutting a text loses nothing, and that each part matches its row's pattern of whole
 * words or characters.
 */
import { expect, it } from 'vitest';
import { partsOf } from './strings';

// The last pattern has `a?` because a character takes 30 marks at most, so later parts begin with
// an accent.
it.each([
  ['words', `${'a'.repeat(300)} ${'uma palavra, '.repeat(100)}`, /^(\S+ )+$/],
  ['a long word', 'a'.repeat(3000), /^a+$/],
  ['emoji of several code points', '1️⃣👩🏽‍🚀❤️🇧🇷'.repeat(300), /^(1️⃣|👩🏽‍🚀|❤️|🇧🇷)+$/u],
  ['thousands of accents', `a${'\u0301'.repeat(20_000)}`, /^a?\u0301+$/],
])('cuts %s into parts, none inside a word or character', (_, text, whole) => {
  const parts = partsOf(text);
  expect(parts.join('')).toBe(text);
  expect(parts.length).toBeGreaterThan(1);
  expect(parts.filter((part) => !whole.test(part))).toEqual([]);
});
