/** The text of the field after a line failed to send and is put back: it goes before what was typed meanwhile. */
export const broughtBack = (line: string, meanwhile: string): string =>
  meanwhile.trim() ? `${line}\n${meanwhile}` : line;

/**
 * Matrix limits an event to 65,536 bytes. This is what its envelope leaves for the text; base64 makes an encrypted text
 * a third longer.
 */
const TEXT_BYTES = { clear: 62_000, encrypted: 45_000 };

export const TOO_LONG = 'Mensagem longa demais. Divida o texto em partes menores.';

export const isTooLong = (text: string, encrypted: boolean): boolean =>
  new TextEncoder().encode(JSON.stringify(text)).length > TEXT_BYTES[encrypted ? 'encrypted' : 'clear'];
