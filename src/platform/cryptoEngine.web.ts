import wasmFile from 'crypto.wasm';
import { kept } from '../base/promises';
import type * as native from './cryptoEngine';

/** A browser's stores are IndexedDB databases, which have names but no folder. */
export const documentsAddress: typeof native.documentsAddress = 'file:///';

const fetched = new Map<string, Promise<string>>();

/** The library caches a failed download for good, so it is given only a file that has arrived. */
const download = (address: string): Promise<string> =>
  kept(fetched, address, async () => {
    const reply = await fetch(address);
    if (!reply.ok) throw new Error(`erro ${reply.status}`);
    return URL.createObjectURL(new Blob([await reply.arrayBuffer()], { type: 'application/wasm' }));
  });

/** Prefetches the engine's 2 MB, if need be long before anybody signs in. */
export const fetchEngine = () => Promise.all([import('../crypto/motor/wasmMotor'), wasmFile && download(wasmFile)]);

export const loadEngine: typeof native.loadEngine = async () => {
  const [{ wasmEngine }, file] = await fetchEngine();
  return wasmEngine(file);
};

/** A browser may be shared: nothing of an earlier sign-in stays. */
export const forgetStore: typeof native.forgetStore = async (folder, passphraseKey) => {
  localStorage.removeItem(passphraseKey);
  for (const kind of ['matrix-sdk-crypto', 'matrix-sdk-crypto-meta']) indexedDB.deleteDatabase(`${folder}::${kind}`);
};
