/** The text of the field after a line failed to send and is put back: it goes before what was typed meanwhile. */
export const broughtBack = (line: string, meanwhile: string): string =>
  meanwhile.trim() ? `${line}\n${meanwhile}` : line;

export const isCommand = (line: string): boolean => /^\s*\/(?!\/)/.test(line);

/** The part of the text that was typed below `draft`. */
export const typedBelow = (draft: string, text: string): string =>
  text.startsWith(draft) ? text.slice(draft.length) : text;

/**
 * The end of the text that is sent where somebody types ahead: neither the draft that stood there before, nor the lines
 * above a command.
 */
export function typedLine(draft: string, text: string): string {
  const typed = typedBelow(draft, text);
  const last = typed.slice(typed.lastIndexOf('\n') + 1);
  if (isCommand(last)) return last;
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
