/*
 * Checks that `withChanges` merges nested records by field.
 */
import { expect, it } from 'vitest';
import { withChanges } from './json';

it('makes only the changes of a form to a record that was changed elsewhere', () => {
  const before = { about: 'a', link: 'l', nets: { x: '1', y: '2' }, tags: ['um'] };
  const elsewhere = { about: 'a', link: 'novo', nets: { x: '1', y: '2', z: '3' }, tags: ['um', 'dois'] };
  const form = { about: 'b', link: 'l', nets: { x: '9' }, tags: ['um'] };
  const made = { about: 'b', link: 'novo', nets: { x: '9', z: '3' }, tags: ['um', 'dois'] };
  // The form dropped `y`, which stays as a key holding undefined; `toEqual` ignores such keys.
  expect(withChanges<object>(elsewhere, before, form)).toEqual(made);
});
