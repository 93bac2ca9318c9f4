/*
 * Computes SHA-256 through the platform's crypto module and wraps the digest as bytes.
 */
import { CryptoDigestAlgorithm, digest } from 'expo-crypto';
import type { FileHash } from '../../crypto/attachments';

export const fileHash: FileHash | undefined = async (bytes) =>
  new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, bytes as BufferSource));
