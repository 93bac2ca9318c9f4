import { cbc } from '@noble/ciphers/aes.js';
import { bytesToUtf8, equalBytes } from '@noble/ciphers/utils.js';
import { x25519 } from '@noble/curves/ed25519.js';
import { hkdf } from '@noble/hashes/hkdf.js';
import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { fromBase64, toBase64, unpadded } from '../../base/bytes';
import { guarded } from './erro';
import type { ChaveDoBackup } from './motor';

const EMPTY = new Uint8Array();

/** `m.megolm_backup.v1.curve25519-aes-sha2` in plain script: these functions are synchronous, which a page can't be. */
export const backupKey: ChaveDoBackup = {
  chaveDeBackupNova: () => unpadded(toBase64(crypto.getRandomValues(new Uint8Array(32)))),

  chavePublicaDoBackup: (chave) => guarded(() => unpadded(toBase64(x25519.getPublicKey(fromBase64(chave))))),

  decifrarSessaoDoBackup: (chave, efemera, mac, cifrado) =>
    guarded(() => {
      const shared = x25519.getSharedSecret(fromBase64(chave), fromBase64(efemera));
      const keys = hkdf(sha256, shared, new Uint8Array(32), EMPTY, 80);
      const [aesKey, macKey, iv] = [keys.slice(0, 32), keys.slice(32, 64), keys.slice(64)];
      // The standard has the MAC made of the empty text, not of the ciphertext.
      if (!equalBytes(hmac(sha256, macKey, EMPTY).slice(0, 8), fromBase64(mac))) throw new Error('the MAC is wrong');
      return bytesToUtf8(cbc(aesKey, iv).decrypt(fromBase64(cifrado)));
    }),
};
