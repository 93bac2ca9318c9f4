import { useSyncExternalStore } from 'react';
import type { ChatSession } from '../session/ChatSession';

/**
 * Subscribes to the chat session. The component renders again after every change or, with `read` (a selector), only
 * when `read` returns another value by identity.
 */
export function useSession(session: ChatSession): number;
export function useSession<T>(session: ChatSession, read: (session: ChatSession) => T): T;
export function useSession<T>(session: ChatSession, read?: (session: ChatSession) => T): T | number {
  return useSyncExternalStore(session.subscribe, () => (read ? read(session) : session.getVersion()));
}
