import { expect, it } from 'vitest';
import { broughtBack } from './composing';

it('brings a text back without losing what was written meanwhile', () => {
  expect(broughtBack('primeira', '')).toBe('primeira');
  expect(broughtBack('primeira', ' segunda')).toBe('primeira\n segunda');
});
