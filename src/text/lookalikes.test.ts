/*
 * Checks which names count as mixed alphabets (Greek beside Latin does not) and which belong to
 * the network.
 */
import { expect, it } from 'vitest';
import { isOfficial, mixesAlphabets } from './lookalikes';

it.each([
  ['dud\u0430', true],
  ['\u0415va', true],
  ['ma\u0433ina', true],
  ['ana_\u0435', true],
  ['João', false],
  ['πedro', false],
  ['Сара', false],
])('tells whether %s mixes alphabets', (name, isMixed) => {
  expect(mixesAlphabets(name)).toBe(isMixed);
});

it('knows the names of the network, and no other by them', () => {
  // The official names come first, so `slice(0, 3)` is the expected result.
  const names = ['Servidor', 'ChanServ', 'VORLA', 'Serv1dor', 'Sorteio7', 'Savoria'];
  expect(names.filter(isOfficial)).toEqual(names.slice(0, 3));
});
