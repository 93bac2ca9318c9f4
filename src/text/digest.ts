import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

/** Synchronous, unlike `crypto.subtle`: the rules of channel modes can't wait. */
export const sha256Hex = (text: string): string => bytesToHex(sha256(utf8ToBytes(text)));

/** The salted hash that is stored and sent in place of a channel's password. */
export const channelKeyProof = (roomId: string, key: string): string => sha256Hex(roomId + key);
