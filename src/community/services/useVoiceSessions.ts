import type { AppContext } from '../../app/context';
import { useVoicePoll } from '../../calls/services/useRoomCall';
import type { VoiceSessionInfo } from '../activity';

const NONE: VoiceSessionInfo[] = [];

/** A channel's named voice sessions; another `refreshKey` asks again at once. */
export function useVoiceSessions({ api }: AppContext, roomId: string, refreshKey: string, enabled: boolean) {
  const sessions = useVoicePoll(() => api.callSessions(roomId).catch(() => NONE), enabled && `${roomId} ${refreshKey}`);
  return (enabled && sessions) || NONE;
}
