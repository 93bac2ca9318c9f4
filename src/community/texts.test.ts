/*
 * Compares the Portuguese wording and the small sums behind event cards, polls and forum posts
 * with literal results. The helpers get plain objects and timestamps made by `at`, so nothing is
 * drawn or fetched.
 */
import { expect, it } from 'vitest';
import { choiceAfter, eventPresenceText, goingText, isWinner, pollFooter, shareOf, shortNames } from './cardTexts';
import { eventWhenLong } from './events';
import { photoHeight, tituloDoTopico, vagas } from './forumAttachments';
import { agoText, dayTime } from './forumTexts';
import type { PollTally } from './polls';

/**
 * Month 2 is March, as months count from 0. The time is local, so the expected hours hold in
 * whatever time zone the tests run.
 */
const at = (day: number, hour: number, minute = 0, second = 0) =>
  new Date(2024, 2, day, hour, minute, second).getTime();

// The first row lies an hour ahead of `now` and still reads "agora". The second is 59 min 40 s old
// and must become "há 1 h", not 60 minutes. Past midnight, 20 minutes still count as minutes, but
// 1 h 40 min becomes "ontem".
it.each([
  [at(5, 13), at(5, 12), 'agora', 'hoje 13:00'],
  [at(5, 11, 0, 20), at(5, 12), 'há 1 h', 'hoje 11:00'],
  [at(4, 23, 50), at(5, 0, 10), 'há 20 min', 'ontem 23:50'],
  [at(4, 23, 50), at(5, 1, 30), 'ontem', 'ontem 23:50'],
  [at(3, 9), at(5, 1), '03/03', '03/03 09:00'],
])('tells how long ago (%#)', (ts, now, ago, day) => {
  expect([agoText(ts, now), dayTime(ts, now)]).toEqual([ago, day]);
});

it('tells when an event is, and who goes', () => {
  expect(eventWhenLong(at(5, 19, 30), at(6, 1), at(7, 1))).toBe('terça, 05/03 · 19h30–1h');
  expect(eventWhenLong(at(3, 9))).toBe('domingo, 03/03/2024 · 9h');
  expect([[], ['a'], ['a', 'b'], ['a', 'b', 'c']].map(shortNames)).toEqual(['', 'a', 'a e b', 'a, b e c']);
  const going = [...'abcde'].map((id) => ({ id, name: id }));
  // The viewer keeps their place in the list as "você"; three are named, so 5 - 3 = 2 remain.
  expect(goingText(going, false, 'b')).toBe('5 vão: a, você, c e mais 2');
  expect(goingText(going.slice(0, 1), true, 'b')).toBe('1 foi: a');
});

// Here the viewer moves to the front and takes none of the three places: of 6 people, "você" and
// three names leave 2.
it.each([
  ['', false, 'Ninguém confirmou ainda'],
  ['me', false, '1 vai · você'],
  ['ana', true, '1 foi · ana'],
  ['ana beto', false, '2 vão · ana, beto'],
  ['ana beto me', false, '3 vão · você e ana, beto'],
  ['a b c d e me', false, '6 vão · você e a, b, c e mais 2'],
])('names the viewer first among "%s"', (names, past, expected) => {
  // `match` gives null for the empty row, hence the fallback to an empty list.
  const going = (names.match(/\w+/g) ?? []).map((name) => ({ id: name, name }));
  expect(eventPresenceText({ going, mine: names.includes('me') }, past, 'me')).toBe(expected);
});

// A tap on a chosen answer takes it back. With a single choice another answer replaces it; with
// several it is appended.
it.each([
  [false, ['1'], '1', []],
  [false, ['1'], '2', ['2']],
  [true, ['1', '3'], '3', ['1']],
  [true, ['1', '3'], '2', ['1', '3', '2']],
])('makes the next choice (several: %s) of %j and a tap on %s', (multiple, mine, tapped, next) => {
  expect(choiceAfter({ multiple, mine }, tapped)).toEqual(next);
});

it('takes shares of the voters, and lets all at the top of a closed poll win', () => {
  // `total` counts voters, not votes: in the first case 3 people cast 5 votes, so 2 votes make
  // 67%.
  const tally = (total: number, ...votes: number[]) =>
    ({ total, closed: true, anonymous: true, answers: votes.map((count) => ({ votes: count })) }) as PollTally;
  const score = (poll: PollTally) =>
    poll.answers.map((answer) => `${shareOf(answer, poll)}${isWinner(answer, poll) ? '!' : ''}`);
  expect(score(tally(3, 2, 2, 1))).toEqual(['67!', '67!', '33']);
  expect(score({ ...tally(1, 1), closed: false })).toEqual(['100']);
  // Without voters the share must be 0 rather than a division by zero, and a tie at 0 votes has no
  // winner.
  expect(score(tally(0, 0, 0))).toEqual(['0', '0']);
  expect(pollFooter(tally(0))).toBe('Ninguém votou · voto anônimo');
});

it('counts, names and sizes attachments', () => {
  expect([vagas(8, 1), vagas(9, 1), vagas(10, 1)]).toEqual([1, 0, 0]);
  expect([tituloDoTopico(' ', []), tituloDoTopico(' ', [{ name: 'ata.pdf' }])]).toEqual(['', 'ata.pdf']);
  // At a width of 300 these would be 600, 75 and 200 high; the first is cut to 320 and the second
  // raised to 150. A photo without a size gets 150.
  const sizes = [{}, { w: 1000, h: 2000 }, { w: 2000, h: 500 }, { w: 3, h: 2 }];
  expect(sizes.map((size) => photoHeight(size, 300))).toEqual([150, 320, 150, 200]);
});
