import { useEffect, useRef } from 'react';
import type { ChatSession } from '../session/ChatSession';

const TYPING_IDLE_MS = 3000;

/** Tells the others that the user is writing: once when they begin, and when they pause or stop. */
export function useTyping(session: ChatSession, roomId: string): { onText(text: string): void; stop(): void } {
  const idle = useRef<ReturnType<typeof setTimeout>>(undefined);

  const stop = () => {
    if (!idle.current) return;
    clearTimeout(idle.current);
    idle.current = undefined;
    session.setTyping(roomId, false);
  };

  const onText = (text: string) => {
    // Nobody is told of a command.
    if (!text.trim() || text.startsWith('/')) return;
    if (!idle.current) session.setTyping(roomId, true);
    clearTimeout(idle.current);
    idle.current = setTimeout(stop, TYPING_IDLE_MS);
  };

  useEffect(
    () => () => {
      clearTimeout(idle.current);
      idle.current = undefined;
      session.setTyping(roomId, false);
    },
    [session, roomId],
  );

  return { onText, stop };
}
