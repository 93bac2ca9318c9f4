import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { squeeze } from '../base/strings';

/** Answers at once, unlike the platform's own digest: the rules of channel modes can't wait. */
export const sha256Hex = (text: string): string => bytesToHex(sha256(utf8ToBytes(text)));

/** What is stored and sent in place of a channel's password, however many blanks were typed in it. */
export const channelKeyProof = (roomId: string, key: string): string => sha256Hex(roomId + squeeze(key));
