/*
 * Holds the script functions for backup keys against the library's engine: both must give the same
 * public key, read the same ciphertext and refuse the same bad input with the same error class.
 * The library's engine is awaited at module level because the key and ciphertext shared by the
 * refusal cases are made with it before those tests run.
 */
import { Curve25519PublicKey, PkEncryption } from '@matrix-org/matrix-sdk-crypto-wasm';
import { expect, it } from 'vitest';
import { backupKey } from './backupKey';
import { ErroDaCifra } from './erro';
import { wasmEngine } from './wasmMotor';

const library = await wasmEngine();

/** The text encrypted as the library puts it into a backup. */
function backedUp(chave: string, text: string): [efemera: string, mac: string, cifrado: string] {
  const publicKey = new Curve25519PublicKey(library.chavePublicaDoBackup(chave));
  const { ephemeralKey, mac, ciphertext } = PkEncryption.fromKey(publicKey).encryptString(text).toBase64();
  return [ephemeralKey, mac, ciphertext];
}

it("agrees with the library on its keys and on the library's", () => {
  // Padding fills the last 16-byte block, so the empty text takes one block and the 16-byte text
  // two.
  for (const text of ['', '16 bytes exactly', '{"sala":"ação 🎉"}', 'x'.repeat(5000)]) {
    for (const chave of [library.chaveDeBackupNova(), backupKey.chaveDeBackupNova()]) {
      expect(backupKey.chavePublicaDoBackup(chave)).toBe(library.chavePublicaDoBackup(chave));
      expect(backupKey.decifrarSessaoDoBackup(chave, ...backedUp(chave, text))).toBe(text);
    }
  }
});

const chave = library.chaveDeBackupNova();
const [efemera, mac, cifrado] = backedUp(chave, 'segredo');

// The cut text still passes the MAC check, which doesn't cover the ciphertext; it fails in
// decryption, as 8 base64 characters give 6 bytes, less than a block.
it.each<[string, (engine: typeof backupKey) => string]>([
  ['a short key', (engine) => engine.chavePublicaDoBackup('nada')],
  ['no base64', (engine) => engine.chavePublicaDoBackup('não é')],
  ['another key', (engine) => engine.decifrarSessaoDoBackup(engine.chaveDeBackupNova(), efemera, mac, cifrado)],
  ['another MAC', (engine) => engine.decifrarSessaoDoBackup(chave, efemera, 'AAAAAAAAAAA', cifrado)],
  ['no MAC', (engine) => engine.decifrarSessaoDoBackup(chave, efemera, '', cifrado)],
  ['a cut text', (engine) => engine.decifrarSessaoDoBackup(chave, efemera, mac, cifrado.slice(0, 8))],
])('refuses %s, as the library does', (_, call) => {
  for (const engine of [library, backupKey]) expect(() => call(engine)).toThrow(ErroDaCifra);
});
