/*
 * Checks which view a typed quiz command opens, and the line under a finished round.
 */
import { expect, it } from 'vitest';
import { roundFooter } from './cardViews';
import { zembarooCommand } from './zembaroo';

// In "placarão" the letter after "placar" is no word boundary, accented or not, so the line opens
// the game settings.
it.each([
  [' /RANKING ', 'placar'],
  ['/ranking geral', null],
  ['/zembaroo', 'jogo'],
  ['/Zembaroo  Pontos de hoje', 'placar'],
  ['/zembaroo placarão', 'jogo'],
  ['/zembaroos', null],
])('"%s" opens %s', (line, view) => {
  expect(zembarooCommand(line)).toBe(view);
});

// Each row overrides only some of the defaults spread below.
it.each([
  [{ host: true, result: { answered: 1 } }, 'Você conduz esta rodada · 1 respondeu.'],
  [{ result: { results: [{ correct: false }] } }, 'Você não respondeu · 0 acertaram'],
  [{}, 'Vendo o resultado…'],
  [{ failed: true }, ''],
])('tells under a round that is over: %j', (view, text) => {
  expect(roundFooter({ host: false, over: true, answered: false, failed: false, ...view })).toEqual({ text });
});
