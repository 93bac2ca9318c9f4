import { useEffect, useEffectEvent } from 'react';
import type { AppContext } from '../../app/context';
import type { VoiceSessionInfo } from '../activity';
import { usePolled } from './usePolled';

export const VOICES_MS = 15_000;
/** Who has just joined a voice is listed a moment later. */
const SECOND_LOOK_MS = 2500;

const NONE: VoiceSessionInfo[] = [];

/** What the user can do with the voices of a channel. A voice is named by its session; the main call has no name. */
export interface VoiceActions {
  isIn(session?: string): boolean;
  /** The user is in one of them. */
  isHere: boolean;
  /** Goes back to the user's own voice, or joins another. */
  open(session?: string): void;
}

/** A channel's named voice sessions; another `refreshKey` asks again at once. */
export function useVoiceSessions({ api }: AppContext, roomId: string, refreshKey: string, enabled: boolean) {
  const about = enabled && `${roomId} ${refreshKey}`;
  const { data = NONE, reload } = usePolled(() => api.callSessions(roomId).catch(() => NONE), VOICES_MS, '', about);
  const lookAgain = useEffectEvent(reload);
  useEffect(() => {
    if (!about) return;
    const timer = setTimeout(() => lookAgain(), SECOND_LOOK_MS);
    return () => clearTimeout(timer);
  }, [about]);
  return enabled ? data : NONE;
}
