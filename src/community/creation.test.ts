/*
 * Checks the path from typed text to a creation sheet: a slash command is recognised, poll text is
 * split, an hour is parsed, and the event form becomes an event input. The last test changes the
 * time zone of the process, which is why a hook restores the environment after each test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { hhmm } from '../base/dates';
import { createCommand, type EventForm, eventInput, parseHour, splitPollText } from './creation';

afterEach(() => vi.unstubAllEnvs());

it.each([
  [' /ENQUETE\nPizza? | sim ', { kind: 'poll', text: 'Pizza? | sim' }],
  ['/evento', { kind: 'event', text: '' }],
  ['/boas-vindas', { kind: 'welcome', text: '' }],
  ['/boasvindas oi', { kind: 'welcome', text: 'oi' }],
  ['/eventos', null],
  ['enquete', null],
])('reads the command in %j', (text, command) => {
  expect(createCommand(text)).toEqual(command);
});

it('splits a poll into its question and two to ten options', () => {
  expect(splitPollText('Pizza? | sim || não')).toEqual({ question: 'Pizza?', answers: ['sim', 'não'] });
  expect(splitPollText('')).toEqual({ question: '', answers: ['', ''] });
  // Eleven options are given; the last one is cut.
  expect(splitPollText('?|1|2|3|4|5|6|7|8|9|10|11').answers).toHaveLength(10);
});

// Minutes need a separator and two digits, so "20:5" and "2030" fail, while a bare separator as in
// "20:" passes.
it.each([
  [1200, ['20', '20h', '20H', '20:']],
  [1230, ['20h30', '20 : 30', '20.30']],
  [0, ['0', ' 00:00 ']],
  [null, ['', '20:5', '2030', '24:00', '20h60']],
])('reads the minute %s of the day', (minute, texts) => {
  expect(texts.map(parseHour)).toEqual(texts.map(() => minute));
});

/**
 * `day: 1` means tomorrow. Link and place are filled in without a mode, so that the test can see
 * them left out.
 */
const form: EventForm = {
  title: ' Jogo ',
  day: 1,
  hour: '20',
  duration: 30,
  mode: undefined,
  link: 'x',
  place: 'y',
  description: '',
};

// Months count from 0: these are the eves of the last Sundays of March and October 2026, when
// Lisbon changes its clocks.
it.each([
  [2, 28],
  [9, 24],
])('starts an event at the typed hour on a day when clocks change (month %i)', (month, eve) => {
  vi.stubEnv('TZ', 'Europe/Lisbon');
  const now = new Date(2026, month, eve, 12);
  const { starts, ...rest } = eventInput(form, now.getTime())!;
  // Proves that the change lies between `now` and the start. Adding 24 hours to a time today would
  // then miss 20:00 by an hour.
  expect(new Date(starts).getTimezoneOffset()).not.toBe(now.getTimezoneOffset());
  expect(hhmm(starts)).toBe('20:00');
  expect(rest).toEqual({ title: 'Jogo', description: '', ends: starts + 1_800_000 });
});
