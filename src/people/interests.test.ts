import { expect, it } from 'vitest';
import {
  alternarInteresse,
  INTERESSES,
  INTERESSES_MAX,
  interessesEmComum,
  lerInteresses,
  rotuloInteresse,
} from './interests';

const all = INTERESSES.map(({ id }) => id);

it.each([
  [{ ids: ['musica', 'musica', 'xadrez', 7, 'pets', 'constructor'] }, ['musica', 'pets']],
  [{ ids: all }, all.slice(0, INTERESSES_MAX)],
  [{ ids: 'musica' }, []],
  [null, []],
])('reads the stored choice %j', (content, choice) => {
  expect(lerInteresses(content)).toEqual(choice);
});

it('adds and removes interests up to the limit', () => {
  const full = all.slice(0, INTERESSES_MAX);
  expect(alternarInteresse(full, 'negocios')).toBe(full);
  expect(alternarInteresse(full, 'xadrez')).toBe(full);
  expect(alternarInteresse(full, 'musica')).toEqual(full.slice(1));
  expect(alternarInteresse(['pets'], 'musica')).toEqual(['pets', 'musica']);
  expect(['pets', 'xadrez'].map(rotuloInteresse)).toEqual(['Animais', 'xadrez']);
});

it('counts the interests that two people share', () => expect(interessesEmComum([...'abc'], [...'cda'])).toBe(2));
