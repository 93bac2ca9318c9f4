/*
 * Tests the weekly programme grid: validating a form, reading stored grids, finding what is on or
 * next, wording, and grouping by day. Small builders supply a valid show and a valid form, and
 * each case overrides only the fields it is about. Dates are built in local time, as the code
 * under test reads them, so the results don't depend on the machine's time zone.
 */
import { expect, it } from 'vitest';
import {
  type GradeProgram,
  gradeByDay,
  gradeChangeText,
  inText,
  newPrograms,
  onAir,
  type ProgramForm,
  parseGrade,
  parseTime,
  removeProgram,
  upNext,
} from './programme';

const MONDAY = 1;
/**
 * By default Monday from 21:00 to 22:00 on TV.
 */
const show = (fields: Partial<GradeProgram> = {}): GradeProgram => {
  return { id: 'a', kind: 'tv', title: 'Jornal', day: MONDAY, start: 21 * 60, minutes: 60, ...fields };
};
/**
 * By default Monday from 20:30 to 22:00, which overlaps the default show. The spaces around the
 * title check that it is trimmed.
 */
const form = (fields: Partial<ProgramForm> = {}): ProgramForm => {
  return { title: ' Debate ', days: [MONDAY], start: '20:30', minutes: 90, kind: 'tv', ...fields };
};
/**
 * Ids count up from `new0` in the order of creation, which reveals that order even after sorting.
 */
const add = (fields: Partial<ProgramForm>, programs: GradeProgram[] = []) => {
  let id = 0;
  return newPrograms(form(fields), programs, () => `new${id++}`);
};

// Each form breaks one rule. From 23:00, 61 minutes end at minute 1441, one past midnight. The 60
// existing shows are on the radio, so that the limit is what refuses the form and not an overlap.
it.each<[string, Partial<ProgramForm>, GradeProgram[], RegExp]>([
  ['an overlap', {}, [show()], /^segunda 20:30 bate com “Jornal” \(21:00–22:00\)$/],
  ['a show past midnight', { start: '23:00', minutes: 61 }, [], /meia-noite/],
  ['a 61st programme', {}, Array.from({ length: 60 }, () => show({ kind: 'radio' })), /até 60 programas/],
  ['no weekday', { days: [] }, [], /dias da semana/],
  ['a weekday that there is not', { days: [7] }, [], /dias da semana/],
  ['no time', { start: '24:00' }, [], /horário/],
  ['part of a minute', { minutes: 5.5 }, [], /duração/],
])('refuses %s', (_, fields, programs, error) => {
  expect(add(fields, programs)).toEqual({ error: expect.stringMatching(error) });
});

it('takes a show that only touches another or is of the other kind, once a day', () => {
  expect(add({ start: '23:00', minutes: 60 }, [show({ start: 22 * 60 })])).toHaveLength(2);
  expect(add({ kind: 'radio' }, [show()])).toHaveLength(2);
  // Wednesday is chosen twice but added once. It was created first, as `new0`, and sorting then
  // puts Monday before it.
  expect(add({ days: [3, MONDAY, 3] })).toMatchObject([
    { id: 'new1', title: 'Debate', day: MONDAY, start: 1230 },
    { id: 'new0', day: 3 },
  ]);
});

it('reads at most 60 stored programmes and drops what does not fit', () => {
  expect(parseGrade({ programs: Array.from({ length: 70 }, () => show()) })).toHaveLength(60);
  // Each entry spoils one field. A start at 1439 leaves one minute of the day, too little for the
  // show's 60.
  const broken = [{ start: 1439 }, { day: 0.5 }, { minutes: 4 }, { title: ' ' }, { kind: 'web' as 'tv' }];
  expect(parseGrade({ programs: [...broken.map(show), null, show({ id: 'ok' })] })).toEqual([show({ id: 'ok' })]);
});

it('knows what is on and what comes next, also across the end of the week', () => {
  const sunday = show({ day: 0, start: 8 * 60 });
  const saturdayNight = new Date(2026, 2, 7, 23).getTime();
  const sundayStart = new Date(2026, 2, 8, 8).getTime();
  // One hour to midnight plus eight hours are 540 minutes; Monday's show is further away.
  expect(upNext([show(), sunday], 'tv', saturdayNight)).toEqual({ program: sunday, inMinutes: 540 });
  // A show that starts this very minute is a full week away, though `onAir` already finds it.
  expect(upNext([sunday], 'tv', sundayStart)?.inMinutes).toBe(10_080);
  expect(onAir([sunday], 'tv', sundayStart)).toBe(sunday);
  expect(onAir([sunday], 'tv', sundayStart + 3_600_000)).toBeNull();
  expect(onAir([sunday], 'radio', sundayStart)).toBeNull();
});

it('writes waits and reads times', () => {
  // 1440 and 2879 minutes both hold one whole day; 2880 is the first with two.
  expect([59, 61, 540, 1440, 2879, 2880].map(inText)).toEqual([
    'daqui a 59 min',
    'daqui a 1 h 1 min',
    'daqui a 9 h',
    'amanhã',
    'amanhã',
    'daqui a 2 dias',
  ]);
  expect(['9:05', '24:00', '9:5', '0:00'].map(parseTime)).toEqual([545, null, null, 0]);
});

it('tells the timeline of the first new programme only', () => {
  const grid = (...programs: GradeProgram[]) => ({ programs });
  // Given out of order: Tuesday's show is announced because the grid is sorted before the search.
  const added = [show({ id: 'c', day: 5 }), show({ id: 'b', day: 2, title: 'Debate' })];
  expect(gradeChangeText(grid(show()), grid(show(), ...added))).toBe('colocou “Debate” na programação (terça 21:00).');
  expect(gradeChangeText(grid(show()), {})).toBe('tirou um programa da programação.');
  expect(gradeChangeText(grid(show()), grid(show({ title: 'Outro' })))).toBeNull();
});

it('lays the week out from Sunday, for one kind or for all', () => {
  const programs = [
    { id: 'a', day: 0, kind: 'radio' },
    { id: 'b', day: 6, kind: 'tv' },
    { id: 'c', day: 6, kind: 'radio' },
  ] as never[];
  // Joins the ids within a day and puts commas between days, so seven days always give six commas.
  const week = (...given: Parameters<typeof gradeByDay>) =>
    gradeByDay(...given)
      .map((day) => day.map(({ id }) => id).join(''))
      .join();
  expect([week(programs), week(programs, 'tv'), week(removeProgram(programs, 'b'))]).toEqual([
    'a,,,,,,bc',
    ',,,,,,b',
    'a,,,,,,c',
  ]);
});
