import { createPublicKey, verify } from 'node:crypto';
import { isRecord, type Json, record, text } from '../../src/base/json';

/** Canonical JSON, the form that is signed: sorted keys and no white space. */
const canonical = (value: unknown): string =>
  Array.isArray(value)
    ? `[${value.map(canonical).join(',')}]`
    : isRecord(value)
      ? `{${Object.keys(value)
          .sort()
          .map((key) => `${JSON.stringify(key)}:${canonical(value[key])}`)
          .join(',')}}`
      : JSON.stringify(value);

/** Whether `object` carries a valid signature of the user's key, given as unpadded base64. */
export function isSignedBy(object: Json, userId: string, keyId: string, publicKey: string): boolean {
  const { signatures, unsigned: _, ...signed } = object;
  const signature = Buffer.from(text(record(record(signatures)[userId])[keyId]), 'base64');
  const x = Buffer.from(publicKey, 'base64');
  if (x.length !== 32 || signature.length !== 64) return false;
  const key = createPublicKey({ key: { kty: 'OKP', crv: 'Ed25519', x: x.toString('base64url') }, format: 'jwk' });
  return verify(null, Buffer.from(canonical(signed)), key, signature);
}
