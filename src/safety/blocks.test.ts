/*
 * Checks how blocks are read, listed and described, with a fixed present so that the year shown
 * doesn't depend on the day of the run.
 */
import { expect, it } from 'vitest';
import { descreverBloqueio, linhasBloqueados, motivoBloqueio } from './blocks';

const NOW = new Date(2026, 5, 1).getTime();

it('knows the reasons of a block', () => {
  // An inherited name such as "constructor" must not pass for a reason.
  expect(['spam', 'Spam', 5, undefined, 'constructor'].map(motivoBloqueio)).toEqual([
    'spam',
    'outro',
    'outro',
    'outro',
    'outro',
  ]);
});

it('lists the ignored users, the newest block first', () => {
  const records = [
    { user: 'a', motivo: 'spam' as const, at: 100 },
    { user: 'c', motivo: 'outro' as const, at: 200 },
    { user: 'free', motivo: 'outro' as const, at: 300 },
  ];
  // "free" is dropped because it isn't ignored; "b" and "d" have no record, so they come last, by
  // id.
  expect(linhasBloqueados(['d', 'a', 'b', 'c'], records)).toEqual([
    { userId: 'c', motivo: 'outro', at: 200 },
    { userId: 'a', motivo: 'spam', at: 100 },
    { userId: 'b' },
    { userId: 'd' },
  ]);
});

it.each([
  [2026, 'bloqueado em 3 mar · assédio'],
  [2024, 'bloqueado em 3 mar de 2024 · assédio'],
])('describes a block of %i', (year, text) => {
  expect(descreverBloqueio({ userId: 'a', motivo: 'assedio', at: new Date(year, 2, 3).getTime() }, NOW)).toBe(text);
  expect(descreverBloqueio({ userId: 'a' }, NOW)).toBe('');
});
