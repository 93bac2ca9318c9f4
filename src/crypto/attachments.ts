import { ctr } from '@noble/ciphers/aes.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { fromBase64, toBase64, toBase64Url, unpadded } from '../base/bytes';
import { pause } from '../base/promises';
import type { EncryptedFile } from '../session/records';

/** The encrypted-file object of the Matrix standard, without the address that the upload gives. */
export type EncryptedFileInfo = Omit<EncryptedFile, 'url'>;

export interface EncryptedAttachment {
  data: Uint8Array<ArrayBuffer>;
  info: EncryptedFileInfo;
}

const BLOCK = 16;
/** The chunk size. Between two chunks the work yields to the event loop: a phone needs seconds for a large file. */
const SLICE = 2 ** 18;

export async function encryptAttachment(bytes: Uint8Array): Promise<EncryptedAttachment> {
  const key = crypto.getRandomValues(new Uint8Array(32));
  const iv = new Uint8Array(BLOCK);
  crypto.getRandomValues(iv.subarray(0, 8));
  const data = await applyKey(bytes, key, iv);
  const k = toBase64Url(key);
  return {
    data,
    info: {
      key: { kty: 'oct', key_ops: ['encrypt', 'decrypt'], alg: 'A256CTR', k, ext: true },
      iv: unpadded(toBase64(iv)),
      hashes: { sha256: await hashOf(data) },
      v: 'v2',
    },
  };
}

/** Verifies the checksum first: refuses a file that is not, byte for byte, the one that the message describes. */
export async function decryptAttachment(
  bytes: Uint8Array,
  { key, iv, hashes }: EncryptedFileInfo,
): Promise<Uint8Array<ArrayBuffer>> {
  if ((await hashOf(bytes)) !== unpadded(hashes.sha256)) {
    throw new Error('arquivo cifrado não confere (hash diferente)');
  }
  return applyKey(bytes, fromBase64(key.k), fromBase64(iv));
}

/** Gives the SHA-256 of a whole file. */
export type FileHash = (bytes: Uint8Array) => Promise<Uint8Array>;

let hashFile: FileHash = async (bytes) => {
  const hash = sha256.create();
  await inSlices(bytes, (slice) => hash.update(slice));
  return hash.digest();
};

/** Installs the device's native hash in place of the script's, which takes a phone a hundred times as long. */
export function setFileHash(installed: FileHash): void {
  hashFile = installed;
}

const hashOf = async (bytes: Uint8Array): Promise<string> => unpadded(toBase64(await hashFile(bytes)));

/** AES-CTR, which encrypts and decrypts alike. */
async function applyKey(bytes: Uint8Array, key: Uint8Array, iv: Uint8Array): Promise<Uint8Array<ArrayBuffer>> {
  const result = new Uint8Array(bytes.length);
  await inSlices(bytes, (slice, start) =>
    ctr(key, counterAt(iv, start / BLOCK)).encrypt(slice, result.subarray(start, start + slice.length)),
  );
  return result;
}

/** The counter after that many blocks: the last 8 bytes count blocks, the first 8 are the nonce. */
function counterAt(iv: Uint8Array, blocks: number): Uint8Array {
  const counter = iv.slice();
  const count = new DataView(counter.buffer);
  count.setBigUint64(8, count.getBigUint64(8) + BigInt(blocks));
  return counter;
}

async function inSlices(bytes: Uint8Array, work: (slice: Uint8Array, start: number) => unknown): Promise<void> {
  for (let start = 0; start < bytes.length; start += SLICE) {
    if (start > 0) await pause();
    work(bytes.subarray(start, start + SLICE), start);
  }
}
