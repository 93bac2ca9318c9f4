import { useEffectEvent, useLayoutEffect, useMemo } from 'react';
import type { CallPerson } from '../../api/calls';
import type { AppContext } from '../../app/context';
import { useCallKey, useCallPeople, useIsInCall, useVoicePoll } from '../../calls/services/useRoomCall';
import type { RoomEntry } from '../../session/records';
import { useBriefly } from '../../ui/useBriefly';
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

/** For some seconds the server still lists somebody who has left. */
const LISTED_MS = 5000;

/**
 * Who talks in a room, in its named voice sessions too if `inSessions`. A screen calls this once and passes the result
 * down, so that no two of its parts disagree.
 */
export function useTalking(app: AppContext, room?: RoomEntry, inSessions = room?.kind === 'channel'): Talking {
  const { userId } = app.session;
  const id = room && !room.partner && !room.left ? room.id : '';
  const key = useCallKey(app, id);
  const isHere = useIsInCall(app, id);
  const [hasLeft, tellLeft] = useBriefly<boolean>(LISTED_MS);
  const leave = useEffectEvent(() => tellLeft(true));
  useLayoutEffect(() => {
    if (isHere) return () => leave();
  }, [isHere]);
  const isGone = !!hasLeft && !isHere;
  const call = useCallPeople(app.api, id, key);
  const sessions = useVoiceSessions(app, id, key, !!id && inSessions);
  return useMemo(() => {
    const present = (people: CallPerson[] = []) => (isGone ? people.filter((one) => one.id !== userId) : people);
    return {
      call: present(call),
      sessions: (sessions ?? [])
        .map((session) => ({ ...session, participants: present(session.participants) }))
        .filter(({ participants }) => participants.length),
      known: !!call && !!sessions,
    };
  }, [call, sessions, isGone, userId]);
}
