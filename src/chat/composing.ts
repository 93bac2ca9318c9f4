import { mediaName } from '../media/fileNames';
import type { ChatLine } from '../session/records';
import { stripFormat } from '../text/format';

/** What the composer and the sheet of a message repeat of its line. */
export const answeredText = (line: ChatLine): string => {
  if (line.removed) return 'mensagem apagada';
  return line.media ? mediaName(line) : stripFormat(line.body);
};

/** The field once a line came back that did not go out: before all that was written meanwhile. */
export const broughtBack = (line: string, meanwhile: string): string =>
  meanwhile.trim() ? `${line}\n${meanwhile}` : line;

/** Of the 65,536 bytes of an event, what its envelope leaves; encryption makes four bytes of three. */
const TEXT_BYTES = { clear: 62_000, encrypted: 45_000 };

export const TOO_LONG = 'Mensagem longa demais. Divida o texto em partes menores.';

export const isTooLong = (text: string, encrypted: boolean): boolean =>
  new TextEncoder().encode(JSON.stringify(text)).length > TEXT_BYTES[encrypted ? 'encrypted' : 'clear'];
