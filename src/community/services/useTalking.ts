import { useMemo } from 'react';
import type { CallPerson } from '../../api/calls';
import type { AppContext } from '../../app/context';
import { useCallKey, useCallPeople, useVoicePoll } from '../../calls/services/useRoomCall';
import type { RoomEntry } from '../../session/records';
import type { VoiceSessionInfo } from '../activity';

export interface Talking {
  /** The people in the main call. */
  call: CallPerson[];
  sessions: VoiceSessionInfo[];
  /** Both lists have loaded. */
  known: boolean;
}

/** A channel's named voice sessions, polled; a change of `refreshKey` asks at once. */
export const useVoiceSessions = ({ api }: AppContext, roomId: string, refreshKey: string, enabled: boolean) =>
  useVoicePoll(() => api.callSessions(roomId), enabled && `${roomId} ${refreshKey}`);

/** Who talks in a room. A screen calls this once and passes the result down, so that no two of its parts disagree. */
export function useTalking(app: AppContext, room?: RoomEntry): Talking {
  const id = room && !room.partner && !room.left ? room.id : '';
  const key = useCallKey(app, id);
  const call = useCallPeople(app.api, id, key);
  const sessions = useVoiceSessions(app, id, key, !!id && room?.kind === 'channel');
  return useMemo(() => ({ call: call ?? [], sessions: sessions ?? [], known: !!call && !!sessions }), [call, sessions]);
}
