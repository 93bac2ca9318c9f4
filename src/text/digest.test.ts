/*
 * Checks the synchronous hash against Node's own, and that a proof depends on its room.
 */
import { createHash } from 'node:crypto';
import { expect, it } from 'vitest';
import { channelKeyProof, sha256Hex } from './digest';

// With its padding, 55 bytes fill one block; 56 need a second.
it.each(['', 'a'.repeat(55), 'a'.repeat(56), 'ação 🔑'])('digests %j', (text) => {
  expect(sha256Hex(text)).toBe(createHash('sha256').update(text, 'utf8').digest('hex'));
});

it('proves a password for one room only', () => {
  expect(channelKeyProof('!a:s', ' uma  senha')).toBe(sha256Hex('!a:s uma  senha'));
  expect(channelKeyProof('!b:s', 'senha')).not.toBe(channelKeyProof('!a:s', 'senha'));
});
