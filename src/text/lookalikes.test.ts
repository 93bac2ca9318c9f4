import { expect, it } from 'vitest';
import { lookOf, looksOfficial, mixesAlphabets } from './lookalikes';

it.each([
  ['dud\u0430', true],
  ['\u0415va', true],
  ['j\u03bfão', true],
  ['𝓭uda', true],
  ['João', false],
  ['Işıl', false],
  ['Сара', false],
  ['Νίκος', false],
  ['DJ_Миша', false],
  ['さくらchan', false],
])('tells whether %s mixes alphabets', (name, isMixed) => {
  expect(mixesAlphabets(name)).toBe(isMixed);
});

it('sees the same in names that look alike', () => {
  expect(['Duda', 'dud\u0430', '\u0501\u0443\u0501\u0430', '𝓭𝓾𝓭𝓪'].map(lookOf)).toEqual([
    'duda',
    'duda',
    'dyda',
    'duda',
  ]);
});

it('knows the names of the network', () => {
  const names = [
    'Servidor',
    'Serv1dor_',
    '[ChanServ]',
    'S\u0435rvidor',
    'SuporteVorla',
    'Servidora',
    'Carvalho',
    '猫猫',
  ];
  expect(names.filter(looksOfficial)).toEqual(names.slice(0, 5));
});
