import { randomUUID } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  unlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { getSystemErrorMessage } from 'node:util';
import { DefaultDeserializer, DefaultSerializer } from 'node:v8';

const SAVE_EVERY_MS = 500;
/** On average. A large state is saved less often, or the servers would do little else. */
const SAVED_BYTES_PER_MS = 5000;
const UUID_LENGTH = 36;

export interface StorageOptions {
  /** The folder that keeps everything between runs; without it all stays in memory. */
  data?: string;
  /** Throws away what the folder holds. */
  fresh?: boolean;
}

/** Writes atomically, by a rename, and for the owner's eyes only. */
function write(file: string, content: Uint8Array | string): void {
  const copy = `${file}.new`;
  try {
    writeFileSync(copy, content, { mode: 0o600, flush: true });
    renameSync(copy, file);
  } catch (error) {
    // Half of it would take up what space is left.
    rmSync(copy, { force: true });
    throw error;
  }
}

/** Like `readFileSync`, but its errors always name the file: the system's own do only when it can't be opened. */
function load(path: string): Buffer<ArrayBuffer> {
  try {
    return readFileSync(path);
  } catch (error) {
    throw Object.assign(error as Error, { path });
  }
}

function isRunning(pid: number): boolean {
  try {
    return pid > 0 && pid !== process.pid && process.kill(pid, 0);
  } catch {
    return false;
  }
}

/**
 * Persists plain data in a folder: all of it in the file `state`, where shared references stay shared, and each byte
 * array in a file of its own in `files/`, so that it is written only once.
 */
export class Storage<Data extends object> {
  /** What the last run left. */
  readonly found?: Data;
  private readonly folder: string;
  private readonly fileNames = new WeakMap<Uint8Array, string>();
  private written: Buffer = Buffer.alloc(0);

  constructor(folder: string, fresh = false) {
    this.folder = folder;
    const lock = join(folder, 'pid');
    const user = existsSync(lock) ? Number(readFileSync(lock, 'utf8')) : 0;
    if (isRunning(user)) throw new Error(`Process ${user} already uses ${folder}. End it, or delete ${lock}.`);
    if (fresh) rmSync(folder, { recursive: true, force: true });
    try {
      if (existsSync(join(folder, 'state'))) this.found = this.read();
    } catch (error) {
      const { syscall, path, errno = 0 } = error as NodeJS.ErrnoException;
      // The data itself is sound, and whoever runs the servers can make it readable again.
      if (syscall) throw new Error(`The saved data can't be read (${path}: ${getSystemErrorMessage(errno)}).`);
      const aside = `${folder}-unreadable-${new Date().toISOString().replaceAll(':', '-')}`;
      renameSync(folder, aside);
      console.warn(`The saved data can't be read (${(error as Error).message}). It is now in ${aside}.`);
    }
    mkdirSync(join(folder, 'files'), { recursive: true, mode: 0o700 });
    write(lock, String(process.pid));
  }

  /**
   * Saves what `data` returns: now, at each poll that finds it changed, and last when the process ends or the returned
   * function is called.
   */
  keep(data: () => Data): () => void {
    const save = () => this.save(data());
    save();
    let failure = '';
    const attempt = (work: () => void) => {
      try {
        work();
        failure = '';
      } catch (error) {
        // The message may name another file each time, and the code may be empty.
        const kind = (error as NodeJS.ErrnoException).code || String(error);
        if (failure !== kind) console.error(`Nothing is being saved in ${this.folder}: ${error}`);
        failure = kind;
      }
    };
    let due = 0;
    const saving = setInterval(() => {
      if (performance.now() < due) return;
      attempt(save);
      due = performance.now() + this.written.length / SAVED_BYTES_PER_MS;
    }, SAVE_EVERY_MS).unref();
    const end = () => {
      clearInterval(saving);
      process.off('exit', end);
      // A failure is told once more: what it loses now is gone, and the first warning may be hours old.
      failure = '';
      attempt(() => {
        save();
        rmSync(join(this.folder, 'pid'), { force: true });
      });
    };
    process.on('exit', end);
    return end;
  }

  private save(data: Data): void {
    const writer = Object.assign(new DefaultSerializer(), {
      _writeHostObject: (bytes: unknown) => writer.writeRawBytes(Buffer.from(this.fileOf(bytes))),
    });
    writer.writeHeader();
    writer.writeValue(data);
    const state = writer.releaseBuffer();
    if (state.equals(this.written)) return;
    write(join(this.folder, 'state'), state);
    this.written = state;
  }

  private fileOf(bytes: unknown): string {
    if (!(bytes instanceof Uint8Array)) throw new Error(`${bytes} is no plain data.`);
    if (!this.fileNames.has(bytes)) {
      const name = randomUUID();
      write(join(this.folder, 'files', name), bytes);
      this.fileNames.set(bytes, name);
    }
    return this.fileNames.get(bytes)!;
  }

  private read(): Data {
    const files = join(this.folder, 'files');
    const unused = new Set(existsSync(files) ? readdirSync(files) : []);
    const missing: string[] = [];
    const reader = Object.assign(new DefaultDeserializer(load(join(this.folder, 'state'))), {
      _readHostObject: (): Uint8Array => {
        const name = reader.readRawBytes(UUID_LENGTH).toString();
        const isThere = unused.delete(name);
        if (!isThere) missing.push(name);
        const bytes = isThere ? load(join(files, name)) : Buffer.alloc(0);
        this.fileNames.set(bytes, name);
        return bytes;
      },
    });
    reader.readHeader();
    const data = reader.readValue();
    if (data?.constructor !== Object) throw new Error('it holds something else');
    if (missing.length) {
      console.warn(`Some uploads are empty until their files are back in ${files}: ${missing.join(', ')}`);
    } else {
      // Network drives put folders of their own there.
      const ours = [...unused].filter((name) => /^[\da-f-]{36}/.test(name));
      for (const name of ours) unlinkSync(join(files, name));
    }
    return data;
  }
}
