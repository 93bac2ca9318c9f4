import { useEffect, useRef } from 'react';
import type { ChatSession } from '../../session/ChatSession';

const TYPING_IDLE_MS = 3000;
/** A typing notice times out on the homeserver, so it is repeated at this interval. */
const AGAIN_MS = 4000;

/** Sends typing notices, throttled to one in `AGAIN_MS`, and takes them back after a pause in typing. */
export function useTyping(session: ChatSession, roomId: string): { onText(text: string): void; stop(): void } {
  const idle = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** The time of the last notice; 0 while the user pauses. */
  const toldAt = useRef(0);

  const stop = () => {
    if (!toldAt.current) return;
    clearTimeout(idle.current);
    toldAt.current = 0;
    session.setTyping(roomId, false);
  };

  const onText = (text: string) => {
    // Commands send no typing notice.
    if (!text.trim() || text.startsWith('/')) return;
    const now = Date.now();
    if (Math.abs(now - toldAt.current) >= AGAIN_MS) {
      toldAt.current = now;
      session.setTyping(roomId, true);
    }
    clearTimeout(idle.current);
    idle.current = setTimeout(stop, TYPING_IDLE_MS);
  };

  useEffect(
    () => () => {
      clearTimeout(idle.current);
      toldAt.current = 0;
      session.setTyping(roomId, false);
    },
    [session, roomId],
  );

  return { onText, stop };
}
