// Dormant: keeps the account's recovery key under a PIN. No screen offers one yet, so `E2ee.vault` stays unset.

import { fromBase64, toBase64 } from '../base/bytes';
import { type Json, record, text } from '../base/json';
import { VaultError } from './pin';

type Bytes = Uint8Array<ArrayBuffer>;

/**
 * The count is stored with each entry and `open` uses the stored one, so a new value here applies
 * to new entries and leaves old ones readable.
 */
export const PIN_ITERATIONS = 600_000;
export const PIN_KDF = 'PBKDF2-SHA256';

/**
 * `seal` puts the IV in front of the box and `unseal` cuts it off at this length. Another value
 * would make boxes that are already stored unreadable.
 */
const IV_LENGTH = 12;

export interface VaultInfo {
  exists: boolean;
  triesLeft?: number;
  salt?: Bytes;
  iterations?: number;
}

/** Keeps one secret of the account on the server, encrypted under a PIN that never leaves the device. */
export class PinVault {
  private readonly base: string;
  /**
   * A function, so that each request asks for the token anew and picks up a renewed one.
   */
  private readonly token: () => string | null | undefined;
  private readonly iterations: number;

  constructor(base: string, token: () => string | null | undefined, iterations = PIN_ITERATIONS) {
    this.base = base;
    this.token = token;
    this.iterations = iterations;
  }

  async info(): Promise<VaultInfo> {
    const answer = await this.request('GET', '');
    return {
      exists: answer.exists === true,
      triesLeft: optionalNumber(answer.tries_left),
      salt: text(answer.salt) ? fromBase64(text(answer.salt)) : undefined,
      iterations: optionalNumber(record(answer.kdf).iterations),
    };
  }

  /** Replacing an existing entry takes its current PIN. */
  async store(pin: string, secret: Uint8Array, currentPin?: string): Promise<void> {
    const before = currentPin === undefined ? undefined : await this.info();
    // The proof must use the salt and count of the existing entry, since the same PIN gives
    // another `auth` with the new ones. Without a current PIN it is undefined, and JSON leaves
    // `current_auth` out.
    const proof =
      before?.exists && before.salt ? await derivePin(currentPin!, before.salt, before.iterations) : undefined;
    // A new salt for each entry: storing the same PIN again gives different keys.
    const salt = crypto.getRandomValues(new Uint8Array(16));
    const { auth, key } = await derivePin(pin, salt, this.iterations);
    await this.request('PUT', '', {
      auth: toBase64(auth),
      salt: toBase64(salt),
      box: toBase64(await seal(key, secret)),
      kdf: { name: PIN_KDF, iterations: this.iterations },
      current_auth: proof && toBase64(proof.auth),
    });
  }

  async open(pin: string): Promise<Bytes> {
    const { exists, salt, iterations } = await this.info();
    if (!exists || !salt) throw new VaultError('sem_cofre');
    const { auth, key } = await derivePin(pin, salt, iterations);
    // The server is asked for the box with `auth` alone. A refused PIN throws here, outside the
    // try, and so keeps the server's code instead of being reported as a corrupt vault.
    const { box } = await this.request('POST', '/abrir', { auth: toBase64(auth) });
    try {
      return await unseal(key, fromBase64(text(box)));
    } catch {
      throw new VaultError('caixa', undefined, 'O cofre está corrompido. Confirme por outro aparelho seu.');
    }
  }

  /** Gives the e-mail address that the code went to. */
  async requestReset(): Promise<string> {
    return text((await this.request('POST', '/redefinir')).email);
  }

  async confirmReset(code: string): Promise<void> {
    await this.request('POST', '/redefinir/confirmar', { codigo: code.trim() });
  }

  private async request(method: string, path: string, body?: Json): Promise<Json> {
    // Without a token, the spread below adds nothing and the request goes out with no
    // authorization header.
    const token = this.token();
    const response = await fetch(`${this.base}/v1/cofre${path}`, {
      method,
      headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
      body: body && JSON.stringify(body),
    }).catch(() => {
      throw new VaultError('rede', undefined, 'Não foi possível falar com o servidor do cofre.');
    });
    // An answer that isn't JSON counts as empty. A 502 with an HTML page thus ends as the code
    // 'erro_502'.
    const answer = record(await response.json().catch(() => ({})));
    if (response.ok) return answer;
    // One number serves for tries and for seconds, and tries win. As `??` skips only null and
    // undefined, `tries_left` 0 is kept even beside a `retry_after` of 60.
    throw new VaultError(
      text(answer.error) || `erro_${response.status}`,
      optionalNumber(answer.tries_left) ?? optionalNumber(answer.retry_after),
    );
  }
}

const optionalNumber = (value: unknown) => (typeof value === 'number' ? value : undefined);

/** Derives two keys from a PIN: `auth`, which the server compares, and `key`, which never leaves the device. */
export async function derivePin(
  pin: string,
  salt: Bytes,
  iterations = PIN_ITERATIONS,
): Promise<{ auth: Bytes; key: Bytes }> {
  const secret = await subtle().importKey('raw', new TextEncoder().encode(pin), 'PBKDF2', false, ['deriveBits']);
  // Gives 512 bits, which are 64 bytes: the first 32 become `auth`, the last 32 `key`. Hash,
  // length and split must stay as they are, or existing entries no longer open.
  const bits = await subtle().deriveBits({ name: 'PBKDF2', hash: 'SHA-256', salt, iterations }, secret, 512);
  return { auth: new Uint8Array(bits.slice(0, 32)), key: new Uint8Array(bits.slice(32)) };
}

export async function seal(key: Bytes, bytes: Uint8Array): Promise<Bytes> {
  // AES-GCM must not use an IV twice with the same key, so each box gets a random one.
  const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH));
  const sealed = await subtle().encrypt({ name: 'AES-GCM', iv }, await aes(key), new Uint8Array(bytes));
  // The IV, then the ciphertext with its 16-byte tag: a secret of 32 bytes makes a box of 12 + 32
  // + 16 = 60 bytes.
  return new Uint8Array([...iv, ...new Uint8Array(sealed)]);
}

/** Rejects a box that was tampered with: AES-GCM authenticates it. */
export async function unseal(key: Bytes, box: Bytes): Promise<Bytes> {
  const iv = box.subarray(0, IV_LENGTH);
  return new Uint8Array(await subtle().decrypt({ name: 'AES-GCM', iv }, await aes(key), box.subarray(IV_LENGTH)));
}

const aes = (key: Bytes) => subtle().importKey('raw', key, 'AES-GCM', false, ['encrypt', 'decrypt']);

function subtle(): SubtleCrypto {
  // Browsers offer `crypto.subtle` only in secure contexts, such as HTTPS pages. This gives a
  // readable error instead of a TypeError.
  if (!crypto.subtle) throw new Error('este aparelho não tem crypto.subtle');
  return crypto.subtle;
}
