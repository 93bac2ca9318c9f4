/*
 * Pins down the rules for nicks, channels, alias names and the width of a column of nicks. Tables
 * pair each input with the exact message or value, so rewording a message or reordering the checks
 * breaks them. Null stands for an accepted name, an empty string for a refused channel.
 */
import { expect, it } from 'vitest';
import {
  aliasNameError,
  nickColumnFit,
  nickColumnWidth,
  nickError,
  nickOf,
  normalizeChannel,
  personLabel,
} from './nick';

const HEAD = 'O apelido não pode começar com número, - | ^ ou /.';
const SIGNS = 'Use letras, números ou _ - | ^ ( ) { } [ ] / \\ (sem número no começo).';

// The first rule broken decides the message. "1lontra!" breaks two, but its "!" fails the test of
// characters, so the message about the head isn't reached. A combining tilde is no letter to the
// pattern, and the Hangul filler is one that has to be excluded by name.
it.each([
  ['Lontra_02', null],
  ['[lontra]', null],
  ['Joãozinho', null],
  ['猫'.repeat(20), null],
  ['lon tra', 'O apelido não pode ter espaço.'],
  ['a', 'O apelido precisa de pelo menos 2 caracteres.'],
  ['a'.repeat(21), 'O apelido pode ter até 20 caracteres.'],
  ['lontr\u0430', 'Use letras de um alfabeto só: misturadas, elas imitam outro apelido.'],
  ['Servidor', 'Esse apelido parece ser da própria rede. Escolha outro.'],
  ['1lontra', HEAD],
  ['/lontra', HEAD],
  ['1lontra!', SIGNS],
  ['😀'.repeat(10), SIGNS],
  ['Joa\u0303o', SIGNS],
  ['lontra\u3164', SIGNS],
])('checks the nick %j', (text, error) => {
  expect(nickError(text)).toBe(error);
});

// A refused display name falls back to the local part of the id. "ChanServ" stays only with the
// account that is itself called so, and a name wholly in Cyrillic is fine where a single Cyrillic
// letter among Latin ones is not.
it.each([
  ['@lontra:servidor', '  Capivara ', 'Capivara'],
  ['@lontra:servidor', 'Capi vara', 'lontra'],
  ['@lontra:servidor', undefined, 'lontra'],
  ['irc:rede:tucano', undefined, 'irc:rede:tucano'],
  ['@lontra:servidor', 'ChanServ', 'lontra'],
  ['@chanserv:servidor', 'ChanServ', 'ChanServ'],
  ['@lontra:servidor', 'dud\u0430', 'lontra'],
  ['@lontra:servidor', 'Сара', 'Сара'],
])('shows %s called %s as %s', (userId, name, nick) => {
  expect(nickOf(userId, name)).toBe(nick);
});

it('tells somebody of a partner network by nick and network', () => {
  expect(['@lontra:servidor', 'irc:rede:tucano'].map(personLabel)).toEqual(['lontra', 'tucano (rede)']);
});

// The pattern takes 3 to 40 characters with a letter or digit at both ends. Only one "#" is
// stripped, so the second of "##sala" makes it fail.
it.each<[string, string]>([
  ['  #Sala ', 'sala'],
  ['#sala-2:servidor:porta', 'sala-2'],
  ['a'.repeat(40), 'a'.repeat(40)],
  ...['a'.repeat(41), '#ab', '#-sala', '#sala-', '##sala', '#salão'].map((typed): [string, string] => [typed, '']),
])('reads the channel %j as %j', (typed, channel) => {
  expect(normalizeChannel(typed)).toBe(channel);
});

// "constructor" guards against a lookup that would find the inherited properties of an object.
it.each([
  ['/HUA', null],
  ['constructor', null],
  ['kkk!', 'nome do alias: 1 a 20 letras sem acento, números, _ ou -'],
  ['a'.repeat(21), 'nome do alias: 1 a 20 letras sem acento, números, _ ou -'],
  ['Join', '/join já é um comando do app; escolha outro nome'],
  ['enquete', null],
])('checks the alias name %j', (name, error) => {
  expect(aliasNameError(name)).toBe(error);
});

it('fits the column of nicks', () => {
  // No nicks give 0 + 3, raised to 5; "capivara" gives 8 + 3; 50 + 3 is cut to 48.
  expect([nickColumnFit([]), nickColumnFit(['gato', 'capivara']), nickColumnFit(['a'.repeat(50)])]).toEqual([
    5, 11, 48,
  ]);
  // Text that is blank or no number falls back to the minimum, and so does Infinity. The minimum
  // is itself held to 48, hence 60 gives 48.
  const stored: [unknown, number][] = [
    ['12', 5],
    ['', 7],
    [3, 7],
    ['x', 7],
    [Infinity, 5],
    [undefined, 60],
  ];
  expect(stored.map(([value, minimum]) => nickColumnWidth(value, minimum))).toEqual([12, 7, 7, 7, 5, 48]);
});
