/*
 * Checks the helpers that turn feed data into what a card shows: tokens of a body, the wording of
 * polls, replies, trends and ages, chart points, and lists with a post changed or filtered. Times
 * are passed in as numbers, mostly counted from 0, so the results don't depend on when the tests
 * run. Only the test with very long bodies measures time.
 */
import { expect, it } from 'vitest';
import { cpuTime } from '../base/cpuTime.testing';
import {
  bodyParts,
  hashtags,
  patchPost,
  pollError,
  pollLeft,
  pollPercents,
  repliesLine,
  sparkPoints,
  statusFeed,
  storyLeft,
  trendLine,
} from './feed';
import type { PostPoll, SocialPost } from './posts';
import { feedWhen } from './postView';

const MINUTE = 60_000;

// A tag can't follow a letter, a digit, "_" or another "#", which is why "#cd" right after "#ab"
// is no tag. One letter is too few, and 51 are rejected whole rather than cut to 50.
it.each([
  ['Olá #Café, #café #a', ['café']],
  ['a#bc ##bc #ab#cd', ['ab']],
  [`#${'x'.repeat(51)} #${'y'.repeat(50)}`, ['y'.repeat(50)]],
  ['(#são_paulo2026)', ['são_paulo2026']],
])('finds the tags of %j', (text, tags) => {
  expect(hashtags(text)).toEqual(tags);
});

it('tells code and tags in a body apart', () => {
  // Code is split off first and tags are sought only between its pieces, so the "#b" inside
  // backticks stays code. The language line "js" and the newline before the closing fence are
  // dropped; a link stays plain text.
  expect(bodyParts('Veja #Isto: `a #b` e\n```js\nx\n```#fim [a receita](https://a.br)')).toEqual([
    { t: 'text', v: 'Veja ' },
    { t: 'tag', v: '#Isto', tag: 'isto' },
    { t: 'text', v: ': ' },
    { t: 'code', v: 'a #b' },
    { t: 'text', v: ' e\n' },
    { t: 'block', v: 'x' },
    { t: 'tag', v: '#fim', tag: 'fim' },
    { t: 'text', v: ' [a receita](https://a.br)' },
  ]);
  expect(bodyParts('')).toEqual([]);
});

// A first line counts as a language only if it holds nothing but lower-case letters and digits;
// otherwise it belongs to the code.
it.each(['SELECT\nfrom a', 'README.md\nLICENSE'])('shows all the code of the block %j', (v) => {
  expect(bodyParts(`\`\`\`${v}\n\`\`\``)).toEqual([{ t: 'block', v }]);
});

// Unclosed or repeated delimiters could make a regular expression rescan the rest of the body at
// each one. Delimiters may be dropped from the output, hence "at most" the body's length.
it.each(['`', '#', '```a', '#a', '`\n', '``` '])('reads a body of many %j without delay', (piece) => {
  const start = cpuTime();
  const body = piece.repeat(50_000);
  expect(
    bodyParts(body)
      .map(({ v }) => v)
      .join('').length,
  ).toBeLessThanOrEqual(body.length);
  expect(cpuTime() - start).toBeLessThan(1000);
});

const poll = (minutesLeft: number, votes: number[] = []) => {
  const options = votes.map((count) => ({ text: 'a', votes: count }));
  return { options, total: votes.reduce((sum, count) => sum + count, 0), closes: minutesLeft * MINUTE } as PostPoll;
};

it('shows the shares and the time left of a poll', () => {
  // A poll without votes gives zeros, not the NaN of a division by 0.
  expect([poll(0, [1, 2]), poll(0, [0, 0])].map(pollPercents)).toEqual([
    [33, 67],
    [0, 0],
  ]);
  // Half a minute is shown as 1 min, and beyond a day the minutes go: 47 h 50 min reads as 1 day
  // 23 h.
  const left = [-0.01, 0.5, 90, 47 * 60 + 50].map((minutes) => pollLeft(poll(minutes), 0));
  expect(left).toEqual(['encerrada', 'fecha em 1 min', 'fecha em 1 h 30 min', 'fecha em 1 dia 23 h']);
});

// Options are trimmed and blanks dropped before they are counted, and compared without regard to
// case.
it.each([
  [['Sim', ' sim '], 'opções repetidas'],
  [['a', '', '  '], 'a enquete precisa de pelo menos 2 opções'],
  [['a', 'b', 'c', 'd', 'e'], 'a enquete aceita até 4 opções'],
  [['a', 'b'.repeat(81)], 'cada opção: até 80 letras'],
  [['a', 'b'], ''],
])('checks the options %j', (options, error) => {
  expect(pollError(options)).toBe(error);
});

// At most two names are shown, so 5 replies leave 3 for the others. With a single name nobody else
// is mentioned, as that person may have written them all.
it.each([
  [5, ['X', 'Y', 'Z'], '5 respostas · X, Y e outras pessoas'],
  [3, ['X', 'Y'], '3 respostas · X, Y e outra pessoa'],
  [2, ['X', 'Y'], '2 respostas · X, Y'],
  [4, ['X'], '4 respostas · X'],
  [1, ['X'], '1 resposta · X'],
  [3, [], '3 respostas'],
  [0, ['X'], ''],
])('sums up %i replies of %j', (count, names, line) => {
  expect(repliesLine(count, names)).toBe(line);
});

it('describes trends and ages', () => {
  // `Math.round` takes -12.5 up to -12, and -0.4 to -0, which prints as "0" without a sign.
  const trend = (count: number, growth: number | null) => Object.values(trendLine({ tag: 'a', count, growth })).join();
  expect([trend(12_340, 40), trend(1, -12.5), trend(1_250_000, -0.4), trend(0, null)]).toEqual([
    '12,3 mil publicações,+40%',
    '1 publicação,-12%',
    '1.250 mil publicações,0%',
    '0 publicações,novo',
  ]);
  expect([59_000, 61 * MINUTE].map((end) => storyLeft(end, 0))).toEqual(['agora', '1 h']);
  // Built from local date parts, so the expected "3 mar" holds in any time zone.
  const then = new Date(2026, 2, 3).getTime();
  expect([0, 59, 60, 7 * 1440 - 1, 7 * 1440].map((minutes) => feedWhen(then, then + minutes * MINUTE))).toEqual([
    'agora',
    '59 min',
    '1 h',
    '6 d',
    '3 mar',
  ]);
});

it('draws a line chart', () => {
  // A margin of 2 is kept above and below: in a height of 20, the value 0 lies at 18 and the
  // highest at 2.
  expect(sparkPoints([0, 4], 10, 20)).toBe('0.0,18.0 10.0,2.0');
  expect(sparkPoints([0], 10, 20)).toBe('0.0,18.0');
});

it('patches a post and the copies that others quote', () => {
  const post = (id: string, quoted?: SocialPost) => ({ id, likes: 0, quoted }) as SocialPost;
  const untouched = post('c');
  const posts = patchPost([post('a'), post('b', post('a')), untouched], 'a', { likes: 1 });
  expect(posts).toMatchObject([{ likes: 1 }, { likes: 0, quoted: { likes: 1 } }, {}]);
  // An unaffected post keeps its identity, not just equal fields.
  expect(posts[2]).toBe(untouched);
});

it('lists publications without stories, the newest first', () => {
  const posts = [
    { kind: 'status', created: 1 },
    { kind: 'story', created: 3 },
    { kind: 'status', created: 2 },
  ] as never[];
  expect(statusFeed(posts)).toEqual([posts[2], posts[0]]);
});
