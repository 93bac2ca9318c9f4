import { dayAt, MINUTE, shortDate, weekday } from '../base/calendar';
import { type SheetWord, sheetLine } from '../text/commandWords';
import type { EventInput } from './events';
import { POLL_MAX_ANSWERS, POLL_MIN_ANSWERS } from './polls';

/** A sheet that a slash command asks for, with the text after the command. */
export interface Creation {
  kind: 'poll' | 'event' | 'welcome';
  text: string;
}

const KINDS: Partial<Record<SheetWord, Creation['kind']>> = {
  enquete: 'poll',
  evento: 'event',
  boasvindas: 'welcome',
  'boas-vindas': 'welcome',
};

export function createCommand(text: string): Creation | null {
  const line = sheetLine(text);
  const kind = line && KINDS[line.word];
  return kind ? { kind, text: line.rest } : null;
}

/** "Pergunta | sim | não"; empty options fill up to the least that a poll has. */
export function splitPollText(text: string): { question: string; answers: string[] } {
  const [question = '', ...rest] = text.split('|').map((piece) => piece.trim());
  const answers = rest.filter(Boolean).slice(0, POLL_MAX_ANSWERS);
  while (answers.length < POLL_MIN_ANSWERS) answers.push('');
  return { question, answers };
}

/** The minute of the day in "20", "20h30", "20:30" or "20.30". */
export function parseHour(text: string): number | null {
  const [, hour, minute = 0] = /^(\d{1,2})\s*(?:[:h.]\s*(\d\d)?)?$/i.exec(text.trim()) ?? [];
  return hour && Number(hour) < 24 && Number(minute) < 60 ? Number(hour) * 60 + Number(minute) : null;
}

/** The two weeks in which an event can begin; the value counts days from today. */
export const dayChoices = (now: number): { value: number; label: string; a11y: string }[] =>
  Array.from({ length: 14 }, (_, value) => {
    const day = dayAt(now, value, 12);
    const near = ['Hoje', 'Amanhã'][value];
    return {
      value,
      label: near ?? `${weekday(day)} ${shortDate(day)}`,
      a11y: `${near ?? weekday(day)}, ${shortDate(day)}`,
    };
  });

/** The fields of the event sheet. */
export interface EventForm {
  title: string;
  day: number;
  hour: string;
  /** Minutes; 0 leaves the end open. */
  duration: number;
  mode: EventInput['mode'];
  link: string;
  place: string;
  description: string;
}

/** Null while the hour can't be read. */
export function eventInput(form: EventForm, now: number): EventInput | null {
  const { title, day, hour, duration, mode, link, place, description } = form;
  const minutes = parseHour(hour);
  if (minutes === null) return null;
  const starts = dayAt(now, day, 0, minutes);
  return {
    title: title.trim(),
    description: description.trim(),
    starts,
    ...(duration > 0 && { ends: starts + duration * MINUTE }),
    ...(mode && { mode }),
    ...(mode === 'online' && { link: link.trim() }),
    ...(mode === 'presencial' && { place: place.trim() }),
  };
}
