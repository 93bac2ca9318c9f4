/** The text of the field after a line failed to send and is put back: it goes before what was typed meanwhile. */
export const broughtBack = (line: string, meanwhile: string): string =>
  meanwhile.trim() ? `${line}\n${meanwhile}` : line;

export const isCommand = (line: string): boolean => /^\s*\/(?!\/)/.test(line);

/** Whether others read what the line says. */
export const isSaid = (line: string): boolean => !!line.trim() && (!isCommand(line) || /^\s*\/me\s/i.test(line));

/** What stands at the top of a field while somebody types ahead, each with its line break. */
export interface Above {
  /** The draft that was there before. */
  draft: string;
  /** That draft and the lines below it whose Enter had to wait. */
  held: string;
}

export const NOTHING_ABOVE: Above = { draft: '', held: '' };

/** The part of the text that was typed below `above`. */
export const typedBelow = (above: string, text: string): string =>
  text.startsWith(above) ? text.slice(above.length) : text;

/** The end of the text that Enter sends: a command without the lines that wait above it, and a text without the draft. */
export function lineToSend({ draft, held }: Above, text: string): string {
  const last = typedBelow(held, text);
  const typed = isCommand(last) ? last : typedBelow(draft, text);
  return typed.trim() ? typed : text;
}

/**
 * Matrix limits an event to 65,536 bytes. This is what its envelope leaves for the text; base64 makes an encrypted text
 * a third longer.
 */
const TEXT_BYTES = { clear: 62_000, encrypted: 45_000 };

export const TOO_LONG = 'Mensagem longa demais. Divida o texto em partes menores.';

export const isTooLong = (text: string, encrypted: boolean): boolean =>
  new TextEncoder().encode(JSON.stringify(text)).length > TEXT_BYTES[encrypted ? 'encrypted' : 'clear'];
