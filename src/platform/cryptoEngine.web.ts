import wasmFile from 'crypto.wasm';
import { kept } from '../base/promises';
import type * as native from './cryptoEngine';

/** In a browser the stores have names only, no folder. */
export const documentsAddress: typeof native.documentsAddress = 'file:///';

const fetched = new Map<string, Promise<string>>();

/** The library would remember a failed download for good, so it is handed a file that has come. */
const download = (address: string): Promise<string> =>
  kept(fetched, address, async () => {
    const reply = await fetch(address);
    if (!reply.ok) throw new Error(`erro ${reply.status}`);
    return URL.createObjectURL(new Blob([await reply.arrayBuffer()], { type: 'application/wasm' }));
  });

/** Brings the engine's 2 MB, which may begin long before anybody is signed in. */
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
