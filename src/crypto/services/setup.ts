import { bytesToHex } from '@noble/hashes/utils.js';
import { kept } from '../../base/promises';
import { documentsAddress, forgetStore, loadEngine } from '../../platform/cryptoEngine';
import { fileHash } from '../../platform/files/fileHash';
import { secureStore } from '../../platform/secureStore';
import { ChatSession } from '../../session/ChatSession';
import { setFileHash } from '../attachments';
import type { LigacoesDaCifra } from '../motor/motor';
import { instalarMotorNativo, type MotorNativo } from '../package/engine';
import { nomeSeguro, pastaDoCofre } from '../storeNames';

const loaded = new Map<string, Promise<LigacoesDaCifra>>();

/** Installs the encryption engine for all chat sessions. It is lazy-loaded when the first one starts. */
export function configurarCifra(): void {
  if (fileHash) setFileHash(fileHash);
  ChatSession.prepararCifra = async () => {
    instalarMotorNativo(moduloNativo(await kept(loaded, 'engine', loadEngine)));
  };
  ChatSession.keyShelf = {
    read: async (store) => JSON.parse((await secureStore.get(shelfKey(store))) || '[]'),
    write: (store, messages) =>
      messages.length
        ? secureStore.set(shelfKey(store), JSON.stringify(messages))
        : secureStore.remove(shelfKey(store)),
  };
}

export const moduloNativo = ({ MotorDaCifra, ...functions }: LigacoesDaCifra): MotorNativo => ({
  ...functions,
  abrir: MotorDaCifra.abrir,
  pastaDoCofre: folderOf,
  senhaDoCofre,
});

const folderOf = (storeName: string): string => pastaDoCofre(documentsAddress, storeName);
const chaveDaSenha = (storeName: string): string => `vorla.cifra.${nomeSeguro(storeName)}`;
const shelfKey = (storeName: string): string => `vorla.chaves.${nomeSeguro(storeName)}`;

/** The passphrase of a store, made when it is first opened; without it nothing in the store can be read. */
async function senhaDoCofre(storeName: string): Promise<string> {
  const key = chaveDaSenha(storeName);
  const stored = await secureStore.get(key);
  if (stored) return stored;
  const passphrase = bytesToHex(crypto.getRandomValues(new Uint8Array(32)));
  await secureStore.set(key, passphrase);
  return passphrase;
}

/** After signing out: deletes what this device need not keep of the account's encryption. */
export async function esquecerCifra(storeName: string): Promise<void> {
  await secureStore.remove(shelfKey(storeName)).catch(() => {});
  await forgetStore(folderOf(storeName), chaveDaSenha(storeName));
}
