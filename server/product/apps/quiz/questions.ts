import { randomInt } from 'node:crypto';
import { fold } from '../../../../src/base/strings';
import { ZEMBAROO_THEMES } from '../../../../src/community/zembaroo';
import { BANK } from './bank';

export interface Question {
  text: string;
  /** The ways to write the right answer; the first is the one to show. */
  right: string[];
  wrong: string[];
}

function parse(block: string): Question[] {
  return Array.from(block.matchAll(/^(.+\?)\n(.+)$/gm), ([, text = '', answers = '']) => {
    const [right = '', ...wrong] = answers.trim().split(' | ');
    return { text, right: right.split(' = '), wrong };
  });
}

/**
 * Normalizes an answer for comparison: without accents, capitals and punctuation, and without a leading article or
 * preposition, as in "no Japão".
 */
const plain = (words: string): string =>
  fold(words)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()
    .replace(/^([dn]?[oa]s?|de|em) /, '');

/** The questions of a theme, by its id or its label, or those of a subject within the themes. */
export function questionsOf(theme: string): Question[] {
  const wanted = plain(theme);
  return ZEMBAROO_THEMES.flatMap(({ id, label }) =>
    Object.entries(BANK[id])
      .filter(([subject]) => [id, label, subject].some((name) => plain(name) === wanted))
      .flatMap(([, block]) => parse(block)),
  );
}

const ANSWERS = new Set(
  ZEMBAROO_THEMES.flatMap(({ id }) => questionsOf(id)).flatMap(({ right, wrong }) => [...right, ...wrong].map(plain)),
);

export function shuffled<T>(items: readonly T[]): T[] {
  const mixed: T[] = [];
  for (const item of items) mixed.splice(randomInt(mixed.length + 1), 0, item);
  return mixed;
}

/** Whether the edit distance between two texts is at most `slips`: a letter wrong, missing or extra, or two swapped. */
function isNear(a: string, b: string, slips: number): boolean {
  if (a === b) return true;
  if (!slips || Math.abs(a.length - b.length) > slips) return false;
  let at = 0;
  while (a[at] === b[at]) at++;
  const after = (inA: number, inB: number) => isNear(a.slice(at + inA), b.slice(at + inB), slips - 1);
  return after(1, 1) || after(1, 0) || after(0, 1) || (a[at] === b[at + 1] && a[at + 1] === b[at] && after(2, 2));
}

/**
 * Compares a written answer and tolerates typos. A typo makes another answer of a number or a short word, so one is
 * forgiven from five letters on, two from eight. What is an answer in its own right, as "nitrogênio" beside
 * "hidrogênio", is no typo.
 */
export function isRight({ right }: Question, written: string, typos: number): boolean {
  const answer = plain(written);
  const forgiven = (model: string) =>
    ANSWERS.has(answer) || /\d/.test(model) || model.length < 5 ? 0 : Math.min(typos, model.length < 8 ? 1 : 2);
  return right.map(plain).some((model) => isNear(answer, model, forgiven(model)));
}
