import { useMemo } from 'react';
import type { CallPerson } from '../../api/calls';
import type { AppContext } from '../../app/context';
import { useCallKey, useCallPeople, useIsInCall, useVoicePoll } from '../../calls/services/useRoomCall';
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

/**
 * Who talks in a room. A screen calls this once and passes the result down, so that no two of its parts disagree. The
 * user counts only while this device is in a voice there: the server lists them for seconds after they have left.
 */
export function useTalking(app: AppContext, room?: RoomEntry): Talking {
  const { userId } = app.session;
  const id = room && !room.partner && !room.left ? room.id : '';
  const key = useCallKey(app, id);
  const isHere = useIsInCall(app, id);
  const call = useCallPeople(app.api, id, key);
  const sessions = useVoiceSessions(app, id, key, !!id && room?.kind === 'channel');
  return useMemo(() => {
    const present = (people: CallPerson[] = []) => (isHere ? people : people.filter((one) => one.id !== userId));
    return {
      call: present(call),
      sessions: (sessions ?? [])
        .map((session) => ({ ...session, participants: present(session.participants) }))
        .filter(({ participants }) => participants.length),
      known: !!call && !!sessions,
    };
  }, [call, sessions, isHere, userId]);
}
