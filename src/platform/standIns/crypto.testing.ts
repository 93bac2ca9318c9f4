/*
 * Hashes and draws random bytes with Node; copying the digest into a new array makes `buffer`
 * exactly its size.
 */
import { createHash, randomFillSync } from 'node:crypto';
import { vi } from 'vitest';

vi.mock('expo-crypto', () => ({
  CryptoDigestAlgorithm: { SHA256: 'SHA-256' },
  getRandomValues: randomFillSync,
  digest: async (algorithm: string, data: Uint8Array) =>
    new Uint8Array(createHash(algorithm).update(data).digest()).buffer,
}));
