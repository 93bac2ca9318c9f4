/*
 * Checks the functions of the radio module without any call or screen: which mounts the form and
 * the stored state accept, what the timeline says of a change, and how requests, listeners and
 * played songs are worded.
 */
import { expect, it } from 'vitest';
import {
  parseRadioState,
  radioChangeText,
  radioListenersText,
  radioNowText,
  radioPlayedText,
  radioRequestCheck,
  radioRequestsLeft,
  radioSourceFrom,
} from './radio';

// The length limit counts what follows the slash: 63 letters pass and 64 fail.
it.each([
  ['canal.mp3', '/canal.mp3'],
  [`/${'a'.repeat(63)}`, `/${'a'.repeat(63)}`],
  [`/${'a'.repeat(64)}`, undefined],
  ['/a..b', undefined],
  ['/../admin', undefined],
  ['/canal/live', undefined],
  [' ', undefined],
])('takes the mount %j as %j', (typed, mount) => {
  // A name of one space counts as no name, so the default name is expected back.
  const built = radioSourceFrom({ mount: typed, name: ' ' });
  if (mount) expect(built).toEqual({ mount, name: 'Rádio do canal' });
  else expect(built).toHaveProperty('error');
  // For an accepted mount the parser must give exactly what the form gave, which keeps the two
  // default names alike. The rejected rows pass no mount here, so they check that a missing one
  // gives null.
  expect(parseRadioState({ mount })).toEqual(mount ? built : null);
});

const radio = { mount: '/r', name: 'Rádio', dj: 'Ana' };

it.each<[string, unknown, unknown, string | null]>([
  ['on', null, radio, 'ligou a rádio do canal: Rádio. Abra a aba TV para ouvir.'],
  ['off', radio, {}, 'desligou a rádio do canal.'],
  ['another presenter', radio, { ...radio, dj: 'Bia' }, 'Bia entrou no ar na rádio.'],
  ['no presenter', radio, { ...radio, dj: ' ' }, 'a rádio ficou sem apresentador.'],
  ['another mount and presenter', radio, { ...radio, mount: '/s', dj: 'Bia' }, 'trocou a rádio do canal: Rádio.'],
  ['the same', radio, { ...radio }, null],
])('tells the timeline: %s', (_, before, after, text) => {
  expect(radioChangeText(before, after)).toBe(text);
});

it('cleans song requests and names what plays', () => {
  expect(radioRequestCheck('  Artista \n -  Música ')).toEqual({ title: 'Artista - Música' });
  expect(radioRequestCheck('   ')).toHaveProperty('error');
  expect(radioNowText({ artist: ' ', title: 'Música ' })).toBe('Música');
});

it('counts the requests that somebody has left, and the listeners', () => {
  // The spread gives four requests of a and one of b. With three allowed, a would stand at -1 and
  // is held at 0, b has 2 left and c, who asked for nothing, has 3.
  const pending = [...'aaaab'].map((user) => ({ user }));
  expect([...'abc'].map((user) => radioRequestsLeft(pending, user))).toEqual([0, 2, 3]);
  expect([1, 2].map(radioListenersText)).toEqual(['1 ouvinte', '2 ouvintes']);
  expect(radioPlayedText('Asa', 'ana')).toBe('♪ tocou: Asa (pedida por ana)');
});
