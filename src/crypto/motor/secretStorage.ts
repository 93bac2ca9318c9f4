import { ctr } from '@noble/ciphers/aes.js';
import { bytesToHex, bytesToUtf8, equalBytes, utf8ToBytes } from '@noble/ciphers/utils.js';
import { hkdf } from '@noble/hashes/hkdf.js';
import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { decodeRecoveryKey, encodeRecoveryKey } from 'matrix-js-sdk/lib/crypto-api/recovery-key';
import { fromBase64, toBase64 } from '../../base/bytes';
import { parseJson, record, text } from '../../base/json';
import { guarded } from './erro';
import type { SegredosDaConta } from './motor';

const ALGORITHM = 'm.secret_storage.v1.aes-hmac-sha2';
/** A key's description holds a checksum of the key: the MAC of these zeros, encrypted under the empty name. */
const ZEROS = new Uint8Array(32);

const random = (length: number) => crypto.getRandomValues(new Uint8Array(length));

function keysFor(chave: string, nome: string) {
  const keys = hkdf(sha256, decodeRecoveryKey(chave), ZEROS, utf8ToBytes(nome), 64);
  return { aesKey: keys.slice(0, 32), macKey: keys.slice(32) };
}

/** Bit 63 is clear, so that the counter never overflows into the nonce in the first half. */
const newIv = () => random(16).map((byte, at) => (at === 8 ? byte & 0x7f : byte));

function seal(chave: string, nome: string, plain: Uint8Array, iv: Uint8Array = newIv()) {
  const { aesKey, macKey } = keysFor(chave, nome);
  const sealed = ctr(aesKey, iv).encrypt(plain);
  return { iv: toBase64(iv), ciphertext: toBase64(sealed), mac: toBase64(hmac(sha256, macKey, sealed)) };
}

function conferirChaveDeRecuperacao(chave: string, _idDaChave: string, descricao: string): boolean {
  const { algorithm, iv, mac } = record(parseJson(descricao));
  try {
    const made = seal(chave, '', ZEROS, fromBase64(text(iv)));
    return algorithm === ALGORITHM && equalBytes(fromBase64(made.mac), fromBase64(text(mac)));
  } catch {
    return false;
  }
}

/** The Matrix standard's secret storage in plain script: these functions are synchronous, which a page can't be. */
export const secretStorage: SegredosDaConta = {
  chaveDeRecuperacaoNova() {
    const chaveDeRecuperacao = encodeRecoveryKey(random(32))!;
    const { iv, mac } = seal(chaveDeRecuperacao, '', ZEROS);
    const descricao = JSON.stringify({ algorithm: ALGORITHM, iv, mac });
    return { chaveDeRecuperacao, idDaChave: bytesToHex(random(16)), descricao };
  },

  conferirChaveDeRecuperacao,

  guardarSegredo: (chave, idDaChave, descricao, nome, segredo) =>
    guarded(() => {
      // What is encrypted under a mistyped key, nobody could ever open again.
      if (!conferirChaveDeRecuperacao(chave, idDaChave, descricao)) throw new Error('the recovery key is wrong');
      return JSON.stringify({ encrypted: { [idDaChave]: seal(chave, nome, utf8ToBytes(segredo)) } });
    }),

  abrirSegredo: (chave, idDaChave, _descricao, nome, conteudo) =>
    guarded(() => {
      const { iv, ciphertext, mac } = record(record(record(parseJson(conteudo)).encrypted)[idDaChave]);
      const { aesKey, macKey } = keysFor(chave, nome);
      const sealed = fromBase64(text(ciphertext));
      if (!equalBytes(hmac(sha256, macKey, sealed), fromBase64(text(mac)))) throw new Error('not under this key');
      return bytesToUtf8(ctr(aesKey, fromBase64(text(iv))).decrypt(sealed));
    }),
};
