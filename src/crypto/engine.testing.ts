import 'fake-indexeddb/auto';
import { configurarCifra } from './services/setup';

const stored = new Map<string, string>();
globalThis.localStorage = {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
  removeItem: (key: string) => stored.delete(key),
} as unknown as Storage;

/** Chat sessions of the tests encrypt as in a browser. */
configurarCifra();
