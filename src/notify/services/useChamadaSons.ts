import { useEffect } from 'react';
import { ignore } from '../../base/ignore';
import type { CallState } from '../../calls/callState';
import { callLoopSound, RING_MAX_MS } from '../../calls/tones';
import type { ChatSession } from '../../session/ChatSession';
import type { IncomingRing } from '../../session/notify/ringing';
import { callNotification } from '../notifications';
import { inDnd } from '../prefs';
import { CALL_TONES, callLoopMs } from '../sounds';
import { pararSom, tocarSom } from './player';
import { closeCallNotice, showCallNotice } from './push';

/**
 * Loops the ring, or the tone for somebody who is alone in a call. The settings of sounds don't apply: only
 * do-not-disturb and quiet hours silence a ring.
 */
export function useChamadaSons(
  session: ChatSession,
  ring: IncomingRing | null,
  live: boolean,
  alone: CallState['alone'],
): void {
  const unanswered = live ? null : ring;
  const sound = callLoopSound(!!unanswered, live, alone);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new ring restarts the loop
  useEffect(() => {
    if (!sound) return;
    const isRing = sound === CALL_TONES.ring;
    const play = () => {
      if (!isRing || !inDnd(session.notifyPrefs(), new Date())) ignore(tocarSom(sound, 1, session));
    };
    play();
    const loop = setInterval(play, callLoopMs(sound));
    const limit = isRing ? setTimeout(() => clearInterval(loop), RING_MAX_MS) : undefined;
    return () => {
      clearInterval(loop);
      clearTimeout(limit);
      pararSom(sound);
    };
  }, [session, sound, unanswered]);

  useEffect(() => {
    // Also clears the notification of an earlier run that was killed while it rang.
    if (!unanswered) return closeCallNotice();
    const notification = callNotification(unanswered, session.notifyPrefs());
    if (notification) ignore(showCallNotice(notification));
    return closeCallNotice;
  }, [session, unanswered]);
}
