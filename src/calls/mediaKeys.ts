// The rules of encrypted calls and lives. No screen turns that encryption on.

import type { Participant, Track } from 'livekit-client';
import { record, text } from '../base/json';
import * as base64 from '../crypto/base64';

export const CALL_KEY_EVENT = 'net.brevantis.call_key';
export const KEY_BYTES = 32;
export const KEYRING_SIZE = 16;
/** Between sending a new key and using it. */
export const USE_KEY_DELAY_MS = 1000;
/** How long somebody may stay without a key before the room goes plain. */
export const KEY_WAIT_MS = 6000;

export interface CallE2eeState {
  status: 'off' | 'waiting' | 'on' | 'plain';
  /** Who made it "plain". */
  missing: string[];
}

export const E2EE_OFF: CallE2eeState = { status: 'off', missing: [] };

export interface MediaKey {
  key: Uint8Array;
  /** Its slot in its sender's ring. */
  index: number;
}

export interface KeyTransport {
  ready(): boolean;
  send(userIds: string[], content: object): Promise<void>;
  /** Gives back what ends the listening. */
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

/** `since` is when somebody was first seen. */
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

/** A viewer sends nothing: what the first person on stage sends decides. */
export function viewerState(remote: Iterable<Pick<Participant, 'identity' | 'getTrackPublication'>>): CallE2eeState {
  for (const person of remote) {
    const shown = SOURCES.map((source) => person.getTrackPublication(source)).find(Boolean);
    if (shown)
      return shown.isEncrypted ? { status: 'on', missing: [] } : { status: 'plain', missing: [person.identity] };
  }
  return { status: 'waiting', missing: [] };
}
