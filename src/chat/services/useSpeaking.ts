import { useEffect } from 'react';
import { isRecording } from '../../platform/sound/voiceMessages';
import { speak } from '../../platform/speak';
import type { ChatSession } from '../../session/ChatSession';
import { lineOf } from '../../session/messages/messageActions';
import { isSeen } from '../../ui/screenHidden';

/** How long a text is left to be read out, at least and for each letter. */
const HELD_MS = 3000;
const LETTER_MS = 60;
/** In a busy channel only so many of the newest lines wait for their turn. */
const MOST = 5;

/** Has a screen reader say what is new in an open conversation, or in one of its threads. */
export function useSpeaking(session: ChatSession, roomId: string, threadId?: string): void {
  useEffect(() => {
    let waiting: { text: string; lineId?: string }[] = [];
    let timer: ReturnType<typeof setTimeout> | undefined;
    // A message may have been deleted while it waited, or its author blocked.
    const stillShows = ({ lineId }: (typeof waiting)[number]) =>
      !lineId || session.timeline(roomId).some(({ id, removed }) => id === lineId && !removed);
    const next = () => {
      // A voice message would record the screen reader.
      if (isRecording()) {
        timer = setTimeout(next, HELD_MS);
        return;
      }
      const shown = isSeen() ? waiting.filter(stillShows) : [];
      const text = shown.map((one) => one.text).join('\n');
      waiting = [];
      speak(text);
      timer = text ? setTimeout(next, Math.max(HELD_MS, text.length * LETTER_MS)) : undefined;
    };
    const stop = session.onSpoken(roomId, (text, lineId) => {
      if (threadId && lineId && lineOf(session, roomId, lineId)?.replyTo?.id !== threadId) return;
      waiting = [...waiting, { text, lineId }].slice(-MOST);
      // The app's own words answer the user: in a busy channel they would wait long, and get lost.
      if (timer && lineId) return;
      clearTimeout(timer);
      timer = setTimeout(next);
    });
    return () => {
      stop();
      clearTimeout(timer);
      speak('');
    };
  }, [session, roomId, threadId]);
}
