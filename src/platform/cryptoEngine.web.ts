import wasmFile from 'crypto.wasm';
import type * as native from './cryptoEngine';

/** In a browser the stores have names only, no folder. */
export const documentsAddress: typeof native.documentsAddress = 'file:///';

export const loadEngine: typeof native.loadEngine = async () => {
  const { wasmEngine } = await import('../crypto/motor/wasmMotor');
  return wasmEngine(wasmFile);
};

/** A browser may be shared: nothing of an earlier sign-in stays. */
export const forgetStore: typeof native.forgetStore = async (folder, passphraseKey) => {
  localStorage.removeItem(passphraseKey);
  for (const kind of ['matrix-sdk-crypto', 'matrix-sdk-crypto-meta']) indexedDB.deleteDatabase(`${folder}::${kind}`);
};
