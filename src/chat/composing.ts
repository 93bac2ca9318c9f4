/** Cuts the text in two: `above`, if it still begins with that, and what was typed below. */
export const cutBelow = (above: string, text: string): [above: string, typed: string] =>
  text.startsWith(above) ? [above, text.slice(above.length)] : ['', text];

/**
 * The text of the field after a line failed to send and is put back: it goes before what was typed meanwhile, and below
 * the draft that was there before.
 */
export function broughtBack(line: string, meanwhile: string, draft = ''): string {
  const [above, typed] = cutBelow(draft, meanwhile);
  return above + (typed.trim() ? `${line}\n${typed}` : line);
}

export const isCommand = (line: string): boolean => /^\s*\/(?!\/)/.test(line);

/** Whether others read what the line says. */
export const isSaid = (line: string): boolean => !isCommand(line) || /^\s*\/me\s/i.test(line);

/** What stands at the top of a field while somebody types ahead. */
export interface Above {
  /** The draft that was there before, with a line break. */
  draft: string;
  /** The lines below it that wait. */
  held: string;
}

export const NOTHING_ABOVE: Above = { draft: '', held: '' };

/** A "/join" takes one line only: what stands below it is meant for the room that it opens. */
const JOIN = /^\s*\/j(oin)? .*/i;
const ABOVE_LAST_COMMAND = /^.*\n(?=\/(j|join|msg) )/is;

/**
 * What Enter sends of the text, and what it leaves: a command goes without the lines that wait above it, and a text
 * without the draft. A refused command that waits goes again, with the text below it.
 */
export function lineToSend({ draft, held }: Above, text: string): { line: string; rest: string } {
  const [above, last] = cutBelow(draft + held, text);
  const [, typed] = cutBelow(draft, text);
  const waiting = held && above ? typed.replace(ABOVE_LAST_COMMAND, '') : typed;
  const end = isCommand(last) ? last : waiting.trim() ? waiting : text;
  const line = JOIN.exec(end)?.[0] ?? end;
  return { line, rest: text.slice(0, text.length - end.length) + end.slice(line.length + 1) };
}

/**
 * Matrix limits an event to 65,536 bytes. This is what its envelope leaves for the text; base64 makes an encrypted text
 * a third longer.
 */
const TEXT_BYTES = { clear: 62_000, encrypted: 45_000 };

export const TOO_LONG = 'Mensagem longa demais. Divida o texto em partes menores.';

export const isTooLong = (text: string, encrypted: boolean): boolean =>
  new TextEncoder().encode(JSON.stringify(text)).length > TEXT_BYTES[encrypted ? 'encrypted' : 'clear'];
