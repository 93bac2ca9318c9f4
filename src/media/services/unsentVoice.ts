/*
 * Holds voice recordings that did not go out, by chat session and room, outside React so that they
 * outlive the screen that made them. `keepUnsent` and `dropUnsent` both go through `write`, which
 * replaces the room's list and then calls the listeners. `useUnsent` subscribes to these and reads
 * the list again.
 */
import { useSyncExternalStore } from 'react';
import { addListener } from '../../base/listeners';
import type { ChatSession } from '../../session/ChatSession';
import type { VoiceRecording } from './useVoiceRecorder';

/**
 * One shared array: `useSyncExternalStore` compares snapshots by identity, so a new `[]` on each
 * read would look like a change every time.
 */
const NONE: readonly VoiceRecording[] = [];
const unsent = new WeakMap<ChatSession, Map<string, readonly VoiceRecording[]>>();
const listeners = new Set<() => void>();

const read = (session: ChatSession, roomId: string) => unsent.get(session)?.get(roomId) ?? NONE;

function write(session: ChatSession, roomId: string, recordings: readonly VoiceRecording[]): void {
  unsent.set(session, new Map(unsent.get(session)).set(roomId, recordings));
  for (const listener of listeners) listener();
}

/** Keeps a recording that did not go out, also while the user looks at something else. */
export const keepUnsent = (session: ChatSession, roomId: string, recording: VoiceRecording): void =>
  write(session, roomId, [...read(session, roomId), recording]);

/**
 * Compares by identity, so pass the very object that `useUnsent` gave; an equal copy removes
 * nothing.
 */
export const dropUnsent = (session: ChatSession, roomId: string, recording: VoiceRecording): void =>
  write(
    session,
    roomId,
    read(session, roomId).filter((one) => one !== recording),
  );

export const useUnsent = (session: ChatSession, roomId: string): readonly VoiceRecording[] =>
  useSyncExternalStore(
    (listener) => addListener(listeners, listener),
    () => read(session, roomId),
  );
