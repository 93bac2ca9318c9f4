/*
 * Builds the Portuguese wording for attendance and polls, and works out shares, winners and the
 * next choice of a poll. The attendance texts put a count from `howMany` before names shortened by
 * `shortNames`; the poll functions read a finished tally. Nothing here keeps state or changes its
 * input, so the caller must pass the viewer's id and whether the event is over.
 */
import { shortDate } from '../base/calendar';
import { hhmm } from '../base/dates';
import { counted, dotted } from '../base/strings';
import type { Attendance } from './events';
import type { PollAnswer, PollTally } from './polls';

export const REMINDER_NOTE = 'Vamos te lembrar 15 minutos antes, na Caixa de entrada.';

/** "Ana, Beto e Caio", "Ana, Beto, Caio e mais 2" */
export function shortNames(names: string[]): string {
  // Four names give "Ana, Beto, Caio e mais 1".
  if (names.length > 3) return `${names.slice(0, 3).join(', ')} e mais ${names.length - 3}`;
  // For a single name the first part is empty and is filtered out, so no stray " e " appears. An
  // empty list gives an empty string.
  return [names.slice(0, -1).join(', '), names.at(-1)].filter(Boolean).join(' e ');
}

function howMany({ length }: Attendance['going'], over: boolean): string {
  if (!length) return over ? 'Ninguém confirmou' : 'Ninguém confirmou ainda';
  return over ? counted(length, 'foi', 'foram') : counted(length, 'vai', 'vão');
}

/** "3 vão: Ana, você e Beto" */
export function goingText(going: Attendance['going'], over: boolean, me: string): string {
  // The viewer keeps their place in the list, so as the fifth of five they vanish into "e mais 2".
  const names = shortNames(going.map(({ id, name }) => (id === me ? 'você' : name)));
  return [howMany(going, over), names].filter(Boolean).join(': ');
}

/** "3 vão · você e Ana, Beto": the viewer comes first, and so is always named. */
export function eventPresenceText({ going }: Attendance, past: boolean, me: string): string {
  // Taking the viewer out first also tells whether they go: the list is then shorter than `going`.
  // Only the others are cut, so five of them give "você e Ana, Beto, Caio e mais 2".
  const others = going.filter(({ id }) => id !== me).map(({ name }) => name);
  const names = others.length > 3 ? shortNames(others) : others.join(', ');
  return dotted(howMany(going, past), [others.length < going.length && 'você', names].filter(Boolean).join(' e '));
}

/** "várias escolhas · anônima · fecha 20/12, 18:00" */
export function pollTraits({ multiple, anonymous, closed, endsAt }: PollTally): string {
  // A closed poll says so even if it has an end time; an open one without an end time adds
  // nothing.
  const end = closed ? 'encerrada' : endsAt && `fecha ${shortDate(endsAt)}, ${hhmm(endsAt)}`;
  return dotted(multiple && 'várias escolhas', anonymous && 'anônima', end);
}

export function pollFooter({ total, closed, anonymous }: PollTally): string {
  const nobody = closed ? 'Ninguém votou' : 'Ninguém votou ainda';
  const count = total ? counted(total, 'pessoa votou', 'pessoas votaram') : nobody;
  return anonymous ? `${count} · voto anônimo` : count;
}

/** In percent of the people who voted. */
export const shareOf = ({ votes }: PollAnswer, { total }: PollTally): number =>
  total ? Math.round((votes * 100) / total) : 0;

/**
 * Answers tied at the top all win. The test for votes keeps a poll in which nobody voted from
 * having every answer as winner.
 */
export const isWinner = ({ votes }: PollAnswer, { closed, answers }: PollTally): boolean =>
  closed && votes > 0 && answers.every((other) => other.votes <= votes);

/** The viewer's whole choice after a tap on an answer. */
export function choiceAfter({ mine, multiple }: Pick<PollTally, 'mine' | 'multiple'>, id: string): string[] {
  // A second tap takes the answer back, in a single-choice poll too, which leaves the choice
  // empty.
  if (mine.includes(id)) return mine.filter((other) => other !== id);
  // With "a" chosen, a tap on "b" gives a and b in a multiple-choice poll, and b alone otherwise.
  return multiple ? [...mine, id] : [id];
}
