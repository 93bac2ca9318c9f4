/*
 * Pins the order and reasons of channel suggestions, and the links and ages of news.
 */
import { expect, it } from 'vitest';
import { normInteresses, noticiaLink, noticiaQuando, ranquearSugestoes } from './suggestions';

it('ranks suggestions by interests, popularity and name', () => {
  expect(normInteresses([' #Rock', 'rock', 'a', 'Jazz '])).toEqual(['rock', 'jazz']);
  const channels = [
    { nome: 'Bê', texto: '' },
    { nome: 'Ágora', texto: '' },
    { nome: 'Popular', texto: '', popularidade: 9 },
    { nome: 'Rock', texto: 'e jazz' },
  ];
  // 'Rock' matches by name and by text, and two hits outrank a popularity of 9. 'Ágora' precedes
  // 'Bê' despite its accent.
  const ranked = ranquearSugestoes(channels, ['Jazz', 'Rock']);
  expect(ranked.map(({ nome }) => nome)).toEqual(['Rock', 'Popular', 'Ágora', 'Bê']);
  expect(ranked[0]).toMatchObject({ acertos: 2, motivo: '#jazz' });
});

it('opens only web addresses of news, and tells their age', () => {
  expect(['https://exemplo.com', 'javascript:alert(1)', 'x'].map(noticiaLink)).toEqual([
    'https://exemplo.com/',
    null,
    null,
  ]);
  // A negative age reads as now; 90 minutes round up to 2 hours, and 23.5 hours to a day.
  expect([-5, 59, 90, 23.5 * 60].map((minutes) => noticiaQuando(0, minutes * 60_000))).toEqual([
    'agora',
    'há 59 min',
    'há 2 h',
    'há 1 d',
  ]);
});
