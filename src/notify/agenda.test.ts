/*
 * Pins down how scheduled reminders and messages are offered, typed, checked, listed and written.
 * Most cases are tables around `NOW`, a Wednesday at 10:00 local time, and the functions get the
 * current time as an argument. So no clock has to be faked; only the test of the clock change sets
 * a time zone.
 */
import { afterEach, expect, it, vi } from 'vitest';
import {
  agendaError,
  agendaItemDetail,
  agendaPresets,
  agendarCommand,
  agendaWhenLabel,
  mergeAgenda,
  parseAgendaWhen,
  reminderBody,
  reminderTextFor,
} from './agenda';

const DAY = 86_400_000;
/**
 * Takes months from 1, as people write them, and gives local time, so the expected values hold in
 * the time zone of any machine.
 */
const time = (...parts: [number, number, number, number?, number?]) => {
  const [year, month, day, hour, minute] = parts;
  return new Date(year, month - 1, day, hour ?? 0, minute ?? 0).getTime();
};

/** A Wednesday. */
const NOW = time(2026, 3, 4, 10);

// Puts `TZ` back, so that the Lisbon zone does not leak into the tests after it.
afterEach(() => {
  vi.unstubAllEnvs();
});

// 18:00 is still offered at 17:29 but no longer at 17:40. On Sunday the next Monday is tomorrow
// and is listed once; on Monday it is the one a week later, 16/03.
it.each([
  ['Wednesday', NOW, ['11:00', '18:00', 'amanhã 09:00', '09/03 09:00']],
  ['17:29', time(2026, 3, 4, 17, 29), ['18:29', '18:00', 'amanhã 09:00', '09/03 09:00']],
  ['17:40', time(2026, 3, 4, 17, 40), ['18:40', 'amanhã 09:00', '09/03 09:00']],
  ['Sunday', time(2026, 3, 8, 19), ['20:00', 'amanhã 09:00']],
  ['Monday', time(2026, 3, 9, 19), ['20:00', 'amanhã 09:00', '16/03 09:00']],
])('offers times on %s', (_, now, expected) => {
  expect(agendaPresets(now).map(({ at }) => agendaWhenLabel(at, now).replace('hoje ', ''))).toEqual(expected);
});

// A bare hour that is not after `NOW` moves to tomorrow, even 10h sharp, and a date without a year
// moves to the next year: 4/3 means 9:00, already past, while 4/3 11h is still ahead. With "hoje"
// or a written year the time stays in the past, for `agendaError` to refuse.
it.each([
  ['18h30', time(2026, 3, 4, 18, 30)],
  ['9 h 30', time(2026, 3, 5, 9, 30)],
  ['9:', time(2026, 3, 5, 9)],
  ['10h', time(2026, 3, 5, 10)],
  ['hoje 8h', time(2026, 3, 4, 8)],
  [' AMANHÃ   9:05 ', time(2026, 3, 5, 9, 5)],
  ['amanha 9', time(2026, 3, 5, 9)],
  ['15/12', time(2026, 12, 15, 9)],
  ['1/3 14:30', time(2027, 3, 1, 14, 30)],
  ['4/3', time(2027, 3, 4, 9)],
  ['4/3 11h', time(2026, 3, 4, 11)],
  ['1/3/2026 8h', time(2026, 3, 1, 8)],
  ...[
    '',
    'amanhã',
    'amanhã às 9h',
    '24h',
    '9h60',
    '9h5',
    '9 30',
    '9.30',
    '31/4',
    '29/2',
    '0/5',
    '5/13',
    '15/12 25h',
  ].map((phrase): [string, null] => [phrase, null]),
])('understands "%s"', (phrase, expected) => {
  expect(parseAgendaWhen(phrase, NOW)).toBe(expected);
});

it('a leap day that has passed comes back in no common year', () => {
  expect(parseAgendaWhen('29/2', time(2028, 2, 1))).toBe(time(2028, 2, 29, 9));
  // The date would move on to 2029, which has no 29 February; it must not slip to 1 March.
  expect(parseAgendaWhen('29/2', time(2028, 3, 1))).toBeNull();
});

it('keeps the hour when the clocks change overnight', () => {
  vi.stubEnv('TZ', 'Europe/Lisbon');
  const eve = Date.parse('2026-03-28T12:00:00Z');
  // Lisbon goes from UTC to UTC+1 that night, so 9:00 there is 08:00 UTC. Adding 24 hours to 9:00
  // of the day before would give 10:00.
  expect(parseAgendaWhen('amanhã 9h', eve)).toBe(Date.parse('2026-03-29T08:00:00Z'));
  expect(agendaWhenLabel(Date.parse('2026-03-29T22:30:00Z'), eve)).toBe('amanhã 23:30');
});

// The limits themselves are allowed, and one millisecond more is not. A reminder may lie up to a
// minute in the past, while a message needs at least a minute ahead.
it.each([
  [null, 'lembrete', 'Não entendi o horário. Use 18h30, amanhã 9h ou 15/12 14:30.'],
  [59_000, 'mensagem', 'Agende para daqui a pelo menos 1 minuto.'],
  [30 * DAY, 'mensagem', null],
  [30 * DAY + 1, 'mensagem', 'No máximo 30 dias para a frente.'],
  [-30_000, 'lembrete', null],
  [-60_001, 'lembrete', 'Esse horário já passou.'],
  [366 * DAY, 'lembrete', null],
  [366 * DAY + 1, 'lembrete', 'No máximo um ano para a frente.'],
] as const)('%s ms ahead for a %s', (ahead, kind, expected) => {
  expect(agendaError(ahead === null ? null : NOW + ahead, NOW, kind)).toBe(expected);
});

it('lists both kinds by time, without what has passed', () => {
  const reminder = (id: string, at: number, more = {}) => ({ id, at, text: 'Oi', room_id: '!a', ...more });
  const monthly = { repeat: 'monthly', first: time(2026, 12, 31, 8) };
  const items = mergeAgenda(
    [reminder('r2', NOW + 2), reminder('old', NOW - 60_001), reminder('r1', time(2027, 2, 28, 8), monthly)],
    [{ id: 'm1', at: NOW + 2, text: 'Oi', roomId: '!a' }],
    NOW,
  );
  // `r2` and `m1` have the same time and keep reminders first. `r1` falls on 28 February, yet its
  // label says day 31, which comes from `first` and not from the shortened month.
  expect(items.map((item) => [item.id, agendaItemDetail(item, NOW)])).toEqual([
    ['r2', 'Lembrete · hoje 10:00'],
    ['m1', 'Mensagem · hoje 10:00'],
    ['r1', 'Lembrete · 28/02/2027 08:00 · todo mês, dia 31'],
  ]);
});

it.each([
  ['/AGENDAR   oi\ngente ', { text: 'oi\ngente' }],
  ['/agendar', { text: '' }],
  ['/agendarx oi', null],
  ['oi /agendar', null],
])('the command "%s"', (typed, expected) => {
  // An empty text still is the command; null means that the input is something else, such as a
  // longer word or a command that is not at the start.
  expect(agendarCommand(typed)).toEqual(expected);
});

it('writes the reminder of a message', () => {
  expect(reminderTextFor('ana', '\x02oi\x02 \n gente')).toBe('Mensagem de ana: oi gente');
  expect(reminderTextFor('ana')).toBe('Mensagem de ana');
  // An empty text differs from a missing one: only the former says that the message has no text.
  expect(reminderTextFor('ana', '')).toBe('Mensagem de ana: mensagem sem texto');
  // Spreading counts code points, so an emoji of two UTF-16 units counts as one towards the limit
  // of 1000.
  expect([...reminderTextFor('ana', '🦦'.repeat(1500))]).toHaveLength(1000);
  const body = { at: NOW, text: 'Oi', room_id: '!a' };
  // Without repetition the very same object comes back, with no `repeat` or `tz` added.
  expect(reminderBody(body, false)).toBe(body);
  expect(reminderBody(body, true, 'America/Sao_Paulo')).toEqual({
    ...body,
    repeat: 'monthly',
    tz: 'America/Sao_Paulo',
  });
});
