/*
 * Tests game cards as they are written, read, validated and timed. Writing is checked by reading
 * the result back, while the reader and the validator are also given broken fields: the first
 * drops or cuts them, the second names the error.
 */
import { expect, it } from 'vitest';
import { cardContent, parseGameCard, roundPoints, secondsLeft, validateCard } from './gameCards';

const CARD = {
  title: ' Capital? ',
  body: ' ',
  choices: [
    { id: 'a', label: 'Lisboa ' },
    { id: 'b', label: 'Porto' },
  ],
  ends: 1000,
  round: 'r1',
  data: { level: 2 },
};

/**
 * Supplies the app and title that a card can't be read without, so a case gives just the field it
 * is about.
 */
const read = (card: object) => parseGameCard({ 'app.quindaro.card': { app: 'quiz', title: 'Qual?', ...card } });

it('writes what it reads, and a body for clients without cards', () => {
  const content = cardContent('quiz', 'Quiz', CARD);
  expect(content.body).toBe('[Quiz] Capital?\nA) Lisboa\nB) Porto');
  expect(parseGameCard(content)).toEqual({
    app: 'quiz',
    app_name: 'Quiz',
    title: 'Capital?',
    choices: [
      { id: 'a', label: 'Lisboa' },
      { id: 'b', label: 'Porto' },
    ],
    ends: 1000,
    round: 'r1',
    data: { level: 2 },
  });
});

it('a choice that is dropped leaves its id to a later one', () => {
  // The blank label fails before its id is taken, so "A" gets the id and "B" comes too late. "C"
  // fails for its upper-case id.
  const choices = [
    { id: 'a', label: ' ' },
    { id: 'a', label: 'A' },
    { id: 'a', label: 'B' },
    { id: 'C', label: 'C' },
  ];
  expect(read({ choices })?.choices).toEqual([{ id: 'a', label: 'A' }]);
});

it('cuts a title by letters', () => {
  // This emoji takes two UTF-16 units, so a plain slice to 80 would keep only 40 of them.
  expect(read({ title: '🦦'.repeat(81) })?.title).toBe('🦦'.repeat(80));
});

it.each([
  [{}, ''],
  [{ title: '🦦'.repeat(80) }, ''],
  [{ title: '🦦'.repeat(81) }, 'título do cartão: até 80 letras'],
  [{ body: 5 }, 'corpo do cartão: até 500 letras'],
  [{ choices: {} }, 'opções do cartão: use uma lista'],
  [{ choices: [{ id: 'A', label: '' }] }, 'id da opção: minúsculas, números, _ ou - (até 16)'],
  [{ choices: [...CARD.choices, { id: 'a', label: '' }] }, 'a opção “a” está repetida'],
  [{ choices: [{ id: 'a', label: ' ' }] }, 'cada opção: de 1 a 60 letras'],
  [{ ends: 600_000 }, ''],
  [{ ends: 600_001 }, 'o fim do cartão pode ser no máximo daqui a 10 minutos'],
  [{ ends: 0 }, 'o fim do cartão precisa estar no futuro'],
  [{ round: '' }, 'rodada inválida'],
  [{ data: 'é'.repeat(1023) }, ''],
  [{ data: 'é'.repeat(1024) }, 'dados do cartão: até 2 KB'],
  [{ data: 1n }, 'dados do cartão: use JSON'],
])('checks a card', (change, expected) => {
  // With now at 0, `ends` is also the time left. In the data rows, "é" is two bytes and the JSON
  // quotes add two: 1023 letters make exactly 2048 bytes.
  expect(validateCard({ ...CARD, ...change }, 0)).toBe(expected);
});

it('counts the time left and the points of a round', () => {
  expect([secondsLeft(1001, 1000), secondsLeft(1000, 1000), secondsLeft(0, 1000)]).toEqual([1, 0, 0]);
  // Halfway through, 0.5 + 0.25 of 100 points gives 75. A late answer stays at 50, and a round
  // without duration pays in full.
  const points = (elapsed: number, duration = 10_000) => roundPoints(100, elapsed, duration);
  expect([points(0), points(5000), points(20_000), points(3000, 0)]).toEqual([100, 75, 50, 100]);
});
