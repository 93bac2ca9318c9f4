// Dormant: reads the archive that a mini-app is imported from, for an editor that no screen shows yet.

import { Inflate } from 'fflate';

export interface AppFile {
  name: string;
  content: string;
}

const MAX_ENTRIES = 200;
const MAX_BYTES = 512 * 1024;
const SOURCE = /\.(js|css|html|json|md|ts)$/i;

const END_RECORD = 0x06054b50;
const CENTRAL_HEADER = 0x02014b50;
const LOCAL_HEADER = 0x04034b50;
const STORED = 0;
const DEFLATED = 8;

/**
 * Bytes to inflate in one step, as a guard against zip bombs: DEFLATE makes at most about a thousand bytes of one, so a
 * step can't take much memory.
 */
const STEP = 2048;

/** Inflates an entry's text; undefined once it outgrows the limit, whatever size the entry claims. */
function inflated(data: Uint8Array): string | undefined {
  const whole = new Uint8Array(MAX_BYTES);
  let size = 0;
  const inflater = new Inflate((piece) => {
    if (size + piece.length <= MAX_BYTES) whole.set(piece, size);
    size += piece.length;
  });
  for (let at = 0; at < data.length && size <= MAX_BYTES; at += STEP)
    inflater.push(data.subarray(at, at + STEP), at + STEP >= data.length);
  return size > MAX_BYTES ? undefined : decoded(whole.subarray(0, size));
}

const decoded = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

/** The source files of a zip archive. Other entries, and those that are too large, are skipped. */
export async function readZip(bytes: Uint8Array): Promise<AppFile[]> {
  const u16 = (at: number) => (bytes[at] ?? 0) + (bytes[at + 1] ?? 0) * 0x100;
  const u32 = (at: number) => u16(at) + u16(at + 2) * 0x10000;
  const slice = (at: number, length: number) => bytes.subarray(at, at + length);
  const expect = (at: number, signature: number) => {
    if (u32(at) !== signature) throw new Error('zip corrompido');
  };

  // The end record takes 22 bytes, and a comment of up to 65535 may follow it.
  let end = bytes.length - 22;
  const earliest = Math.max(0, end - 0xffff);
  while (end >= earliest && u32(end) !== END_RECORD) end--;
  if (end < earliest) throw new Error('não parece um arquivo .zip');

  const files: AppFile[] = [];
  let next = u32(end + 16);
  for (let left = Math.min(u16(end + 10), MAX_ENTRIES); left > 0; left--) {
    const at = next;
    expect(at, CENTRAL_HEADER);
    const [method, packed, size, local] = [u16(at + 10), u32(at + 20), u32(at + 24), u32(at + 42)];
    const name = decoded(slice(at + 46, u16(at + 28)));
    next = at + 46 + u16(at + 28) + u16(at + 30) + u16(at + 32);
    if (!SOURCE.test(name) || packed > MAX_BYTES || size > MAX_BYTES) continue;

    expect(local, LOCAL_HEADER);
    const data = slice(local + 30 + u16(local + 26) + u16(local + 28), packed);
    const content = method === STORED ? decoded(data) : method === DEFLATED ? inflated(data) : undefined;
    if (content !== undefined) files.push({ name, content });
  }
  return files;
}
