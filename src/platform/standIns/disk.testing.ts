// A fake of a phone's file system, and of the blobs that a phone makes of files.
import { beforeEach, vi } from 'vitest';

export const CACHE = 'file:///data/app.vorla/cache/';
export const DOCUMENTS = 'file:///data/app.vorla/files/';

/** By address, unescaped. */
export const files = new Map<string, Uint8Array>();
export const disk = { isFull: false };

export const cached = (): string[] => [...files.keys()].filter((uri) => uri.startsWith(CACHE));

beforeEach(() => {
  files.clear();
  disk.isFull = false;
});

export function contentAt(uri: string): Uint8Array {
  const content = files.get(decodeURI(uri));
  if (!content) throw new Error(`no such file: ${uri}`);
  return content;
}

export class File {
  readonly uri: string;
  readonly name: string;
  private readonly place: string;

  constructor(start: string | { uri: string }, ...names: string[]) {
    this.place = decodeURI(typeof start === 'string' ? start : start.uri) + names.join('/');
    this.uri = encodeURI(this.place);
    this.name = this.place.split('/').at(-1)!;
  }

  get exists() {
    return files.has(this.place);
  }

  get size() {
    return files.get(this.place)?.length ?? 0;
  }

  create({ overwrite = false } = {}) {
    if (this.exists && !overwrite) throw new Error('it already exists');
    files.set(this.place, new Uint8Array());
  }

  async write(content: string | Uint8Array, { encoding = 'utf8' }: { encoding?: BufferEncoding } = {}) {
    await Promise.resolve();
    if (disk.isFull) throw new Error('no space left');
    files.set(this.place, typeof content === 'string' ? new Uint8Array(Buffer.from(content, encoding)) : content);
  }

  async bytes() {
    return contentAt(this.uri);
  }

  base64 = async () => Buffer.from(contentAt(this.uri)).toString('base64');
  textSync = () => new TextDecoder().decode(contentAt(this.uri));
  text = async () => this.textSync();
  copy = async (to: File) => to.write(contentAt(this.uri));

  /** The phone has an app for PDF files, and for nothing else. */
  async preview({ mimeType }: { mimeType: string }) {
    if (!this.exists || mimeType !== 'application/pdf') throw new Error('no app shows this');
  }

  /** A folder goes with all that it holds. */
  delete() {
    const gone = [...files.keys()].filter((uri) => `${uri}/`.startsWith(`${this.place}/`));
    if (!gone.length) throw new Error(`no such file: ${this.uri}`);
    for (const uri of gone) files.delete(uri);
  }
}

const list = () => cached().map((uri) => new File({ uri: CACHE }, uri.slice(CACHE.length).split('/')[0]!));

vi.mock('expo-file-system', () => ({
  File,
  Paths: { cache: { uri: CACHE, exists: true, list }, document: { uri: DOCUMENTS } },
}));

/** A phone's blob can only be sliced and sent. */
const bare = (blob: Blob): Blob =>
  Object.assign(blob, {
    ...{ arrayBuffer: undefined, bytes: undefined, text: undefined },
    slice: (...cut: Parameters<Blob['slice']>) => bare(Blob.prototype.slice.apply(blob, cut)),
  });

const overNetwork = fetch;

/** A phone doesn't unescape the path of a `file:` address, and answers 404 for names with a space or an accent. */
globalThis.fetch = async (address, options) => {
  if (!`${address}`.startsWith('file:')) return overNetwork(address, options);
  const content = files.get(new URL(`${address}`).href);
  const reply = new Response((content ?? 'File not found') as BodyInit, { status: content ? 200 : 404 });
  return Object.defineProperty(reply, 'blob', { value: async () => bare(new Blob([await reply.arrayBuffer()])) });
};

URL.createObjectURL = () => {
  throw new Error('Cannot create URL for blob');
};
