import { byteLength, cut } from '../base/strings';

/** The longest line that is taken, in bytes before its LF. */
export const MAX_LINHA_BYTES = 8192;

const LF = 10;
const CR = 13;

/** Sanitizes a line, so that it can't become two commands (injection), and cuts it to fit with its CR LF. */
export function linhaSegura(line: string): string {
  let safe = line.replace(/[\r\n\0]/g, '');
  while (byteLength(safe) > MAX_LINHA_BYTES - 2) safe = cut(safe, Math.floor(safe.length * 0.9));
  return safe;
}

/** Strict UTF-8: null for malformed bytes. `decodeURIComponent` is strict in every engine, `TextDecoder` isn't. */
export function utf8Estrito(bytes: Uint8Array): string | null {
  try {
    return decodeURIComponent(Array.from(bytes, (byte) => `%${byte.toString(16).padStart(2, '0')}`).join(''));
  } catch {
    return null;
  }
}

/** Like `utf8Estrito`, but drops a last character that was cut in the middle, if others show that it was UTF-8. */
function wholeLetters(bytes: Uint8Array): string | null {
  const last = bytes.findLastIndex((byte) => byte < 0x80 || byte >= 0xc0);
  const rest = bytes.subarray(0, last);
  return utf8Estrito(bytes) ?? (rest.some((byte) => byte >= 0x80) ? utf8Estrito(rest) : null);
}

/** From this length on a line may have been cut, by its author's program or by a server. */
const CUT_BYTES = 200;

/** The bytes 0x80 to 0x9F, where the code page differs from Latin-1. */
const WINDOWS_1252 = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';

/** Decodes UTF-8, or else Windows-1252, which old clients still write. A line is one or the other as a whole. */
export const decodificaLinha = (bytes: Uint8Array): string =>
  (bytes.length < CUT_BYTES ? utf8Estrito(bytes) : wholeLetters(bytes)) ??
  Array.from(bytes, (byte) => WINDOWS_1252[byte - 0x80] ?? String.fromCharCode(byte)).join('');

/** Splits the chunks of one connection into lines. Drops empty lines and those that are too long. */
export class DivisorBytes {
  private readonly buffer = new Uint8Array(MAX_LINHA_BYTES);
  /** Length of the unfinished line. It counts on past the buffer's end, to recognise a line that is too long. */
  private length = 0;

  push(chunk: Uint8Array): string[] {
    const lines: string[] = [];
    for (const byte of chunk) {
      if (byte !== LF) {
        if (this.length < MAX_LINHA_BYTES) this.buffer[this.length] = byte;
        this.length += 1;
        continue;
      }
      const end = this.length - Number(this.buffer[this.length - 1] === CR);
      if (end > 0 && this.length <= MAX_LINHA_BYTES) lines.push(decodificaLinha(this.buffer.subarray(0, end)));
      this.length = 0;
    }
    return lines;
  }
}

/** Like `DivisorBytes`, for text that is decoded already. Dormant: every connection brings bytes. */
export class DivisorLinhas {
  /** Null while the rest of a line that is too long is skipped. */
  private begun: string | null = '';

  push(chunk: string): string[] {
    const pieces = chunk.split('\n');
    const rest = pieces.pop()!;
    const lines = pieces.flatMap((piece) => {
      const line = this.begun === null ? '' : (this.begun + piece).replace(/\r$/, '');
      this.begun = '';
      return line && byteLength(line) <= MAX_LINHA_BYTES ? [line] : [];
    });
    const fits = this.begun !== null && byteLength(this.begun + rest) <= MAX_LINHA_BYTES;
    this.begun = fits ? this.begun + rest : null;
    return lines;
  }
}
