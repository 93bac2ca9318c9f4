/*
 * Checks which entries of a list need their account shown, and in which form.
 */
import { expect, it } from 'vitest';
import { namesakes } from './namesakes';

it('tells apart the people of a list whose names look the same', () => {
  const names = {
    '@lia:x': 'lia',
    '@eva:x': 'eva',
    '@rui:y': 'Iia',
    '@ana:x': '\u0430na',
    '@cai:x': 'Ana',
    'irc:z:eva': 'eva',
  };
  const people = Object.entries(names).map(([id, name]) => ({ id, name }));
  // "Iia" and "lia" both reduce to "lla". The repeated first person doesn't clash with itself, and
  // "irc:" ids are skipped, which leaves "eva" alone.
  expect([...namesakes([...people, people[0]!], '@me:x')]).toEqual([
    ['@lia:x', '@lia'],
    ['@rui:y', '@rui:y'],
    ['@ana:x', '@ana'],
    ['@cai:x', '@cai'],
  ]);
});
