import wasmFile from 'crypto.wasm';
import { kept } from '../base/promises';
import type * as native from './cryptoEngine';

/** A browser's stores are IndexedDB databases, which have names but no folder. */
export const documentsAddress: typeof native.documentsAddress = 'file:///';

const compiled = new Map<string, Promise<WebAssembly.Module>>();

/** Compiles the engine while it downloads. */
const compile = (address: string): Promise<WebAssembly.Module> =>
  kept(compiled, address, () => WebAssembly.compileStreaming(fetch(address)));

/** Prefetches the engine's 2 MB, if need be long before anybody signs in. */
export const fetchEngine = () =>
  Promise.all([import('../crypto/motor/wasmMotor'), wasmFile ? compile(wasmFile) : undefined]);

export const loadEngine: typeof native.loadEngine = async () => {
  const [{ wasmEngine }, module] = await fetchEngine();
  return wasmEngine(module);
};

/** A browser may be shared: nothing of an earlier sign-in stays. */
export const forgetStore: typeof native.forgetStore = async (folder, passphraseKey) => {
  localStorage.removeItem(passphraseKey);
  for (const kind of ['matrix-sdk-crypto', 'matrix-sdk-crypto-meta']) indexedDB.deleteDatabase(`${folder}::${kind}`);
};
