/*
 * Checks `matchesGlob` for whole-text matches, empty input and speed.
 */
import { expect, it } from 'vitest';
import { cpuTime } from './cpuTime.testing';
import { matchesGlob } from './glob';

it.each([
  ['*bot*', 'robot', true],
  ['bot*', 'robot', false],
  ['@*:outro.servidor', '@ana:outro.servidor', true],
  ['a?a', 'ana', true],
  ['a?a', 'aa', false],
  ['', '', true],
  ['', 'a', false],
])('compares the pattern %j with %j', (mask, name, same) => {
  expect(matchesGlob(mask, name)).toBe(same);
});

it('compares a pattern of many wildcards without delay', () => {
  const start = cpuTime();
  // The text has no "b", so the last "*" tries each remaining position before the match fails;
  // going back to earlier ones too would take exponentially long.
  expect(matchesGlob(`${'*a'.repeat(500)}b`, 'a'.repeat(5000))).toBe(false);
  expect(cpuTime() - start).toBeLessThan(500);
});
