// Dormant: what a channel's TV and radio send when. No screen shows or sets it yet; only the timeline tells of changes.

import { DAY_MINUTES, DAY_NAMES } from '../base/calendar';
import { twoDigits } from '../base/dates';
import { list, number, oneOf, record, shortText, text } from '../base/json';
import { cut } from '../base/strings';

export type GradeKind = 'tv' | 'radio';

/** A weekly show of a channel's TV or radio; it never passes midnight. */
export interface GradeProgram {
  id: string;
  kind: GradeKind;
  title: string;
  /** Weekday, 0 is Sunday, in the viewer's local time like `start`. */
  day: number;
  /** Minute of the day. */
  start: number;
  /**
   * Whole minutes, at least 5; `start + minutes` may reach midnight but not pass it.
   */
  minutes: number;
  host?: string;
}

export const GRADE_EVENT = 'net.brevantis.programacao';
/**
 * Reading a grid ignores entries beyond this number, while the form refuses to add them.
 */
export const GRADE_MAX = 60;
export const PROGRAM_TITLE_MAX = 80;
export const PROGRAM_MIN_MINUTES = 5;
/**
 * Applies to the form only: a stored show may last until midnight, however early it starts.
 */
export const PROGRAM_MAX_MINUTES = 720;
export const DAY_SHORT = ['DOM', 'SEG', 'TER', 'QUA', 'QUI', 'SEX', 'SÁB'];

const HOST_MAX = 60;
const ID_MAX = 40;
const WEEK = 7 * DAY_MINUTES;

/** "20:30" as the minute of the day. */
export const parseTime = (typed: string): number | null => {
  // Without a match the empty array leaves `hour` undefined, which gives null. "0" is a non-empty
  // string and therefore truthy, so "0:00" gives 0 and not null.
  const [, hour, minute] = /^(\d{1,2}):(\d\d)$/.exec(typed.trim()) ?? [];
  return hour && Number(hour) < 24 && Number(minute) < 60 ? Number(hour) * 60 + Number(minute) : null;
};

/**
 * Minute 1440, the end of a show that lasts until midnight, is written 24:00.
 */
export const timeText = (minute: number): string => `${twoDigits(Math.floor(minute / 60))}:${twoDigits(minute % 60)}`;

/**
 * By day, then start, then id, so that equal slots have a stable order. `toSorted` leaves the
 * given list as it was.
 */
export const sortGrade = (programs: GradeProgram[]): GradeProgram[] =>
  programs.toSorted((a, b) => a.day - b.day || a.start - b.start || a.id.localeCompare(b.id));

/**
 * Both ends are included; fractions and NaN fail.
 */
const isWhole = (value: number, from: number, to: number): boolean =>
  Number.isInteger(value) && value >= from && value <= to;

/**
 * Returns an empty list for an entry that doesn't fit, which `flatMap` in `parseGrade` then drops.
 */
const parseProgram = (value: unknown): GradeProgram | [] => {
  const stored = record(value);
  const kind = oneOf(['tv', 'radio'], stored.kind, null);
  const title = shortText(stored.title, PROGRAM_TITLE_MAX);
  // Day 0 and minute 0 are valid, so a missing day or start becomes -1, which the range check
  // refuses.
  const [day, start, minutes] = [number(stored.day, -1), number(stored.start, -1), number(stored.minutes)];
  // The longest duration depends on the start: at 1380 (23:00) at most 60 minutes are left.
  const fits =
    isWhole(day, 0, 6) &&
    isWhole(start, 0, DAY_MINUTES - 1) &&
    isWhole(minutes, PROGRAM_MIN_MINUTES, DAY_MINUTES - start);
  if (typeof stored.id !== 'string' || !kind || !title || !fits) return [];
  const host = shortText(stored.host, HOST_MAX);
  // An empty host spreads to nothing, so the field is absent instead of blank.
  return { id: cut(text(stored.id), ID_MAX), kind, title, day, start, minutes, ...(host && { host }) };
};

/**
 * The cut comes before the parsing, so broken entries among the first 60 use up places too.
 */
export const parseGrade = (content: unknown): GradeProgram[] =>
  sortGrade(list(record(content).programs).slice(0, GRADE_MAX).flatMap(parseProgram));

export interface ProgramForm {
  title: string;
  days: number[];
  /** "20:30" */
  start: string;
  minutes: number;
  kind: GradeKind;
  host?: string;
}

/**
 * Ends are exclusive: a show that ends at 21:00 doesn't overlap one that starts then. Comparing
 * within one day is enough because no show passes midnight.
 */
const overlap = (a: GradeProgram, b: GradeProgram): boolean =>
  a.kind === b.kind && a.day === b.day && a.start < b.start + b.minutes && b.start < a.start + a.minutes;

/** The grid with one new programme for each chosen day, or why they don't fit. */
export const newPrograms = (
  form: ProgramForm,
  programs: GradeProgram[],
  newId: () => string,
): GradeProgram[] | { error: string } => {
  const title = form.title.trim();
  // Removes repeated days. Otherwise one form could add two shows in the same slot, since the new
  // ones are not compared with each other.
  const days = [...new Set(form.days)];
  const start = parseTime(form.start);
  const host = form.host?.trim();
  if (!title) return { error: 'dê um nome ao programa' };
  if (title.length > PROGRAM_TITLE_MAX) return { error: 'nome do programa: até 80 letras' };
  if (!days.length || !days.every((day) => isWhole(day, 0, 6))) return { error: 'escolha os dias da semana' };
  if (start === null) return { error: 'horário de início inválido (ex.: 20:30)' };
  if (!isWhole(form.minutes, PROGRAM_MIN_MINUTES, PROGRAM_MAX_MINUTES))
    return { error: 'duração: de 5 minutos a 12 horas' };
  // Ending exactly at midnight is allowed: 1380 + 60 = 1440.
  if (start + form.minutes > DAY_MINUTES) return { error: 'o programa não pode passar da meia-noite: divida em dois' };
  // Counts one programme for each distinct day, since that is how many the form adds.
  if (programs.length + days.length > GRADE_MAX) return { error: 'a grade aceita até 60 programas' };
  if (host && host.length > HOST_MAX) return { error: 'nome de quem apresenta: até 60 letras' };

  const { kind, minutes } = form;
  // Each day gets its own id, so that one showing can be removed without the others.
  const added = days.map(
    (day): GradeProgram => ({ id: newId(), kind, title, day, start, minutes, ...(host && { host }) }),
  );
  // All or nothing: one clash on any day refuses the whole form. Only existing programmes are
  // checked, because the new ones all fall on different days.
  for (const program of added) {
    const taken = programs.find((other) => overlap(program, other));
    if (taken) {
      const slot = `${timeText(taken.start)}–${timeText(taken.start + taken.minutes)}`;
      return { error: `${DAY_NAMES[program.day]} ${timeText(start)} bate com “${taken.title}” (${slot})` };
    }
  }
  return sortGrade([...programs, ...added]);
};

export const removeProgram = (programs: GradeProgram[], id: string): GradeProgram[] =>
  programs.filter((program) => program.id !== id);

/** Minutes since Sunday's midnight, in local time. */
const weekMinute = (time: number): number => {
  // Saturday 23:00 gives 6 × 1440 + 1380 = 10,020.
  const date = new Date(time);
  return date.getDay() * DAY_MINUTES + date.getHours() * 60 + date.getMinutes();
};

export const onAir = (programs: GradeProgram[], kind: GradeKind, now: number): GradeProgram | null => {
  // Negative before the show starts. No wrap around the week is needed, as even Saturday's shows
  // end by midnight.
  const elapsed = ({ day, start }: GradeProgram) => weekMinute(now) - (day * DAY_MINUTES + start);
  return (
    programs.find((program) => program.kind === kind && elapsed(program) >= 0 && elapsed(program) < program.minutes) ??
    null
  );
};

/** The next programme to start; one that starts in this minute counts as next week's. */
export const upNext = (
  programs: GradeProgram[],
  kind: GradeKind,
  now: number,
): { program: GradeProgram; inMinutes: number } | null => {
  const minute = weekMinute(now);
  // Adding a week before the remainder keeps it from being negative. On Saturday at 23:00, a show
  // on Sunday at 8:00 gives (480 − 10,020 + 10,080) % 10,080 = 540. A wait of 0 becomes a whole
  // week.
  const waits = programs
    .filter((program) => program.kind === kind)
    .map((program) => ({
      program,
      inMinutes: (program.day * DAY_MINUTES + program.start - minute + WEEK) % WEEK || WEEK,
    }));
  // Among equal waits the first in the list wins; without shows of this kind the result is null.
  return waits.toSorted((a, b) => a.inMinutes - b.inMinutes)[0] ?? null;
};

export const inText = (minutes: number): string => {
  if (minutes < 60) return `daqui a ${minutes} min`;
  // Counts full periods of 24 hours, not calendar days: 1439 minutes are still written as 23 h 59
  // min.
  const days = Math.floor(minutes / DAY_MINUTES);
  if (days > 0) return days === 1 ? 'amanhã' : `daqui a ${days} dias`;
  return `daqui a ${Math.floor(minutes / 60)} h${minutes % 60 ? ` ${minutes % 60} min` : ''}`;
};

/** Seven lists, Sunday first. */
export const gradeByDay = (programs: GradeProgram[], kind?: GradeKind): GradeProgram[][] =>
  DAY_NAMES.map((_, day) => programs.filter((program) => program.day === day && (!kind || program.kind === kind)));

/** What the timeline says of a change of the grid, null when it says nothing. */
export const gradeChangeText = (previous: unknown, next: unknown): string | null => {
  const before = parseGrade(previous);
  const after = parseGrade(next);
  // Fewer programmes always read as a removal, even if others were added in the same change.
  if (after.length < before.length) return 'tirou um programa da programação.';
  const known = new Set(before.map((program) => program.id));
  // Looks for an unknown id only if the grid grew, so an edit or a one-for-one swap says nothing.
  // `after` is sorted, so of several new shows the earliest in the week is named.
  const added = after.length > before.length && after.find((program) => !known.has(program.id));
  return added ? `colocou “${added.title}” na programação (${DAY_NAMES[added.day]} ${timeText(added.start)}).` : null;
};
