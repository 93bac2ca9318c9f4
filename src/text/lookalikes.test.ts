import { expect, it } from 'vitest';
import { lookOf, looksOfficial, mixesAlphabets } from './lookalikes';
import { namesakes } from './namesakes';

it.each([
  ['dud\u0430', true],
  ['\u0415va', true],
  ['j\u03bfão', true],
  ['𝓭uda', true],
  ['ma\u0433ina', true],
  ['João', false],
  ['Mª_Clara', false],
  ['D´Ávila²', false],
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
    'SuporteVorIa',
    'nlckserv1',
    'Servidora',
    'Carvalho',
    '猫猫',
  ];
  expect(names.filter(looksOfficial)).toEqual(names.slice(0, 6));
});

it('tells apart the people of a list whose names look the same', () => {
  const names = { '@lia:x': 'lia', '@eva:x': 'eva', '@rui:y': 'Iia', '@ana:x': 'ana', 'irc:z:eva': 'eva' };
  const people = Object.entries(names).map(([id, name]) => ({ id, name }));
  expect([...namesakes([...people, people[0]!], '@me:x')]).toEqual([
    ['@lia:x', '@lia'],
    ['@rui:y', '@rui:y'],
  ]);
});
