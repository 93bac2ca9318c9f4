// End-to-end encryption of calls and lives: key messages, and whether everybody has a key. Dormant: no screen uses it.

import type { Participant, Track } from 'livekit-client';
import * as base64 from '../base/bytes';
import { record, text } from '../base/json';

export const CALL_KEY_EVENT = 'net.brevantis.call_key';
export const KEY_BYTES = 32;
export const KEYRING_SIZE = 16;
/** Delay between sending a new key and encrypting with it, so that everybody has it by then. */
export const USE_KEY_DELAY_MS = 1000;
/** Timeout for somebody's key. After it, the whole room falls back to unencrypted media. */
export const KEY_WAIT_MS = 6000;

export interface CallE2eeState {
  status: 'off' | 'waiting' | 'on' | 'plain';
  /** The people without a key, because of whom the room is "plain". */
  missing: string[];
}

export const E2EE_OFF: CallE2eeState = { status: 'off', missing: [] };

export interface MediaKey {
  key: Uint8Array;
  /** The key's slot in its sender's key ring. */
  index: number;
}

export interface KeyTransport {
  ready(): boolean;
  send(userIds: string[], content: object): Promise<void>;
  /** Returns a function that removes the listener. */
  onKey(handler: (sender: string, content: unknown) => void): () => void;
}

export interface CallE2eeDeps {
  transport: KeyTransport;
  worker(): Worker;
}

export const { toBase64 } = base64;

export function fromBase64(written: string): Uint8Array | null {
  try {
    return base64.fromBase64(written);
  } catch {
    return null;
  }
}

export function parseKeyPayload(callId: string, content: unknown): MediaKey | null {
  const { call, key: written, index } = record(content);
  const key = fromBase64(text(written));
  const isSlot = typeof index === 'number' && Number.isInteger(index) && index >= 0 && index < KEYRING_SIZE;
  return call === callId && key?.length === KEY_BYTES && isSlot ? { key, index } : null;
}

/** `since` is when a participant was first seen: the timeout for their key begins there. */
export function e2eeDecision(
  participants: { id: string; since: number }[],
  hasKey: (id: string) => boolean,
  now: number,
  waitMs = KEY_WAIT_MS,
): { encrypt: boolean; state: CallE2eeState } {
  const without = participants.filter(({ id }) => !hasKey(id));
  const missing = without.filter(({ since }) => now - since >= waitMs).map(({ id }) => id);
  if (missing.length) return { encrypt: false, state: { status: 'plain', missing } };
  return { encrypt: true, state: { status: without.length ? 'waiting' : 'on', missing } };
}

const SOURCES = ['camera', 'screen_share', 'microphone'] as Track.Source[];

/** A viewer publishes nothing, so the state follows the first person who does. */
export function viewerState(remote: Iterable<Pick<Participant, 'identity' | 'getTrackPublication'>>): CallE2eeState {
  for (const person of remote) {
    const shown = SOURCES.map((source) => person.getTrackPublication(source)).find(Boolean);
    if (shown)
      return shown.isEncrypted ? { status: 'on', missing: [] } : { status: 'plain', missing: [person.identity] };
  }
  return { status: 'waiting', missing: [] };
}
