/*
 * Follows channel events from raw content to what a reader sees. Events are parsed and validated,
 * answers are reduced to one per person and joined to their event, and the result is split into
 * upcoming and past. The rest covers wording, countdowns and reminders. Everything is measured
 * against the fixed `NOW`, passed in as an argument, so the real clock plays no part; the boundary
 * cases sit exactly on a limit or just beside it.
 */
import { expect, it } from 'vitest';
import {
  aggregateRsvp,
  type EventInput,
  eventCountdown,
  eventLine,
  eventReminderAt,
  eventReminderChoices,
  eventReminderText,
  eventWhen,
  nextEvent,
  parseChannelEvent,
  splitEvents,
  splitEventsRsvp,
  validateEvent,
} from './events';
import type { CommunityEvent } from './forum';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
/** A Tuesday. */
const NOW = new Date(2026, 2, 3, 12).getTime();

/**
 * The id doubles as title, so an event is valid once a test adds `starts`. The spread comes last
 * and can override the title.
 */
const event = (id: string, content: object, type = 'net.brevantis.event'): CommunityEvent => {
  return { id, type, sender: 'ana', senderName: 'ana', ts: NOW, content: { title: id, ...content }, redacted: false };
};

const answer = (sender: string, ts: number, going: boolean) => {
  return { target: 'e', sender, senderName: sender, ts, going };
};

it('counts the latest answer of each person, in the order of the answers', () => {
  // The time decides, not the position: bia's yes at 3 beats the no at 2 that follows it. For caio
  // both times are equal, and the later entry, a no, wins.
  const answers = [
    answer('bia', 3, true),
    answer('ana', 1, true),
    answer('bia', 2, false),
    answer('caio', 2, true),
    answer('caio', 2, false),
    answer('davi', 2, true),
  ];
  // The order is that of the counted answers: ana at 1, davi at 2, bia at 3.
  expect(aggregateRsvp(answers, 'bia').get('e')).toEqual({
    going: ['ana', 'davi', 'bia'].map((name) => ({ id: name, name })),
    mine: true,
  });
});

it('gives each event the people who go', () => {
  // An answer is an event of its own that points to its target by relation.
  const going = { 'm.relates_to': { event_id: 'a' }, going: true };
  const events = [
    event('a', { starts: NOW + 2 }),
    event('b', { starts: NOW + 1 }),
    event('r', going, 'app.quindaro.event.rsvp'),
  ];
  const { upcoming } = splitEventsRsvp(events, NOW, 'ana');
  expect(upcoming.map(({ id, mine }) => [id, mine])).toEqual([
    ['b', false],
    ['a', true],
  ]);
  // Somebody who has left the channel no longer goes to a coming event, but was at a past one.
  const goers = (now: number) => {
    // The last argument says who has left the channel, here ana, the only one who answered yes.
    const { upcoming, past } = splitEventsRsvp(events, now, 'bia', (userId) => userId === 'ana');
    return [...upcoming, ...past].find(({ id }) => id === 'a')!.going.length;
  };
  // At `NOW` event a is still to come, so ana is not counted. A day later it is past and she is.
  expect([goers(NOW), goers(NOW + DAY)]).toEqual([0, 1]);
});

it('an event without an end lasts two hours', () => {
  // An end equal to the start counts as no end, so the two-hour default applies.
  const started = (ago: number) => event(`${ago}`, { starts: NOW - ago, ends: NOW - ago });
  const { upcoming, past } = splitEvents([started(3 * HOUR), started(2 * HOUR), started(2 * HOUR + 1)], NOW);
  // Exactly two hours after its start the event is still listed as upcoming; one millisecond more
  // makes it past. Past events come latest first.
  expect(upcoming.map(({ id }) => id)).toEqual([`${2 * HOUR}`]);
  expect(past.map(({ id }) => id)).toEqual([`${2 * HOUR + 1}`, `${3 * HOUR}`]);
});

// Without a usable title or start there is no event at all. A bad link or a place that doesn't
// suit the mode costs only that field.
it.each([
  ['no title', { title: ' ' }, undefined],
  ['a start that no calendar has', { starts: 1e300 }, undefined],
  ['an empty start', { starts: '' }, undefined],
  ['times that are texts', { starts: `${NOW}`, ends: `${NOW + 1}` }, { starts: NOW, ends: NOW + 1 }],
  ['a link to a script', { mode: 'online', link: 'javascript:alert(1)' }, { mode: 'online', link: undefined }],
  ['a place for people online', { mode: 'online', place: 'Praça' }, { place: undefined }],
  ['a place', { mode: 'presencial', place: ' Praça ' }, { place: 'Praça' }],
])('reads an event with %s', (_, content, expected) => {
  // The row's content comes after the valid start and so can replace it.
  const parsed = parseChannelEvent(event('e', { starts: NOW, ...content }));
  // The two defaults let `toMatchObject` find a key with the value undefined even if the parsed
  // event lacks the field.
  if (expected) expect({ link: undefined, place: undefined, ...parsed }).toMatchObject(expected);
  else expect(parsed).toBeUndefined();
});

// A start may lie up to an hour back, hence 59 minutes pass and 61 don't. The last row gets
// through that check, but its end is already 15 minutes ago.
it.each<[Partial<EventInput>, string | null]>([
  [{}, null],
  [{ starts: NOW - 59 * MINUTE }, null],
  [{ starts: NOW - 61 * MINUTE }, 'o evento não pode começar no passado'],
  [{ starts: Number.NaN }, 'diga quando começa'],
  [{ title: ' ' }, 'dê um nome ao evento'],
  [{ mode: 'online', link: 'a.b' }, 'evento online precisa do link da chamada (https://…)'],
  [{ mode: 'presencial' }, 'evento presencial precisa do local'],
  [{ ends: NOW }, 'o fim tem que ser depois do começo'],
  [{ starts: NOW - 45 * MINUTE, ends: NOW - 15 * MINUTE }, 'o evento já teria acabado'],
])('checks %o', (input, expected) => {
  expect(validateEvent({ title: 'Encontro', description: '', starts: NOW, ...input }, NOW)).toBe(expected);
});

// Names follow calendar days, not hours: 0h05 is only about twelve hours away and yet tomorrow.
// Six days ahead a weekday is still clear; after seven it would be Tuesday again, so the date is
// used. Full hours drop their minutes.
it.each([
  ['running', new Date(2026, 2, 3, 10), 'agora'],
  ['today', new Date(2026, 2, 3, 19, 30), 'hoje 19h30'],
  ['tomorrow', new Date(2026, 2, 4, 0, 5), 'amanhã 0h05'],
  ['this week', new Date(2026, 2, 9, 9), 'seg 9h'],
  ['in a week', new Date(2026, 2, 10, 9), '10/03 9h'],
  ['yesterday', new Date(2026, 2, 2, 9), '02/03 9h'],
])('says when: %s', (_, starts, expected) => {
  expect(eventWhen(starts.getTime(), NOW)).toBe(expected);
});

it('says when and where in one line', () => {
  const meeting = parseChannelEvent(event('e', { starts: NOW, mode: 'presencial', place: 'Praça' }))!;
  expect(eventLine(meeting)).toBe('ter, 03/03 às 12h · Praça');
});

// None of the starts comes with an end, so two hours are assumed: an event that began an hour ago
// has one left, and at exactly two hours it is over.
it.each([
  [NOW + HOUR, { text: 'em 1 h', live: false }],
  [NOW - HOUR, { text: 'acaba em 1 h', live: true }],
  [NOW - 2 * HOUR, { text: 'acabou', live: false }],
])('counts down', (starts, expected) => {
  expect(eventCountdown(starts, NOW)).toEqual(expected);
});

it('offers only reminders that are still to come', () => {
  // A choice is offered only if its moment is ahead. Half an hour before the start, the marks for
  // one hour and one day have already gone by.
  const ids = (ahead: number) => eventReminderChoices(NOW + ahead, NOW).map(({ id }) => id);
  expect([ids(30 * MINUTE), ids(10 * MINUTE), ids(2 * DAY)]).toEqual([['15m'], [], ['15m', '1h', '1d']]);
  // Ten minutes ahead, the reminder comes one minute from now. With one minute left it would fall
  // on the start itself, so there is none.
  expect([10 * MINUTE, MINUTE, -MINUTE].map((ahead) => eventReminderAt(NOW + ahead, NOW))).toEqual([
    NOW + MINUTE,
    undefined,
    undefined,
  ]);
});

it.each([
  [15 * MINUTE, 'Evento “Ensaio” começa às 12:00'],
  [DAY, 'Evento “Ensaio” começa amanhã às 12:00'],
])('reminds %d ms before', (before, expected) => {
  // The third argument is the moment of reminding. A day ahead, the text must add "amanhã", since
  // the hour alone would read as today.
  expect(eventReminderText('Ensaio', NOW, NOW - before)).toBe(expected);
});

it('takes an event as the next one until it has ended', () => {
  // The cast lets the test leave out the fields that play no part here.
  const events = [
    { starts: 0, ends: 10 },
    { starts: 20, ends: 30 },
  ] as never[];
  // The end itself still belongs to the event: at 10 the first one is returned, at 11 the second,
  // and at 31 none is left.
  expect([10, 11, 31].map((now) => nextEvent(events, now))).toEqual([...events, undefined]);
});
