import { useEffect, useRef } from 'react';
import type { ChatSession } from '../../session/ChatSession';

const TYPING_IDLE_MS = 3000;
/** The homeserver soon forgets that somebody is writing. */
const AGAIN_MS = 4000;

/** Tells the others for how long the user is writing. */
export function useTyping(session: ChatSession, roomId: string): { onText(text: string): void; stop(): void } {
  const idle = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** When they were last told; 0 while the user pauses. */
  const toldAt = useRef(0);

  const stop = () => {
    if (!toldAt.current) return;
    clearTimeout(idle.current);
    toldAt.current = 0;
    session.setTyping(roomId, false);
  };

  const onText = (text: string) => {
    // Nobody is told of a command.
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
