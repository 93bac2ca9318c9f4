// What the screens of a room know of its calls, and how they join one.

import { useEffect, useEffectEvent } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import type { AppContext } from '../../app/context';
import { capital } from '../../base/strings';
import { isBotDm } from '../../session/people/accounts';
import type { RoomEntry } from '../../session/records';
import { ask } from '../../ui/ask';
import { usePolled } from '../../ui/usePolled';
import { useSession } from '../../ui/useSession';
import { isLiveIn } from '../callState';
import { phoneOf } from './Phone';
import { useCall } from './useCall';

const VOICES_MS = 15_000;
/** Delay of a second poll after a change: the server lists somebody who joined a moment later. */
const SECOND_LOOK_MS = 2500;

const NOBODY: never[] = [];

/**
 * Polls who is in a voice: undefined until the first answer, and empty after a failure. Another `about` polls again at
 * once; false polls nothing.
 */
export function useVoicePoll<T>(look: () => Promise<T[]>, about: string | false): T[] | undefined {
  const { value, error, load } = usePolled(look, VOICES_MS, undefined, about);
  const lookAgain = useEffectEvent(load);
  useEffect(() => {
    if (!about) return;
    const timer = setTimeout(() => lookAgain(), SECOND_LOOK_MS);
    return () => clearTimeout(timer);
  }, [about]);
  return about && !error ? value : NOBODY;
}

/** Who is in a room's main call. */
export const useCallPeople = (api: ProductApi, roomId: string, refreshKey: string) =>
  useVoicePoll(() => api.callParticipants(roomId), !!roomId && `${roomId} ${refreshKey}`);

export const useIsInCall = (app: AppContext, roomId: string): boolean =>
  useCall(phoneOf(app).call, (state) => isLiveIn(state, roomId));

/**
 * A `refreshKey` that changes when somebody starts a call in the room, when the user joins or leaves one, and when the
 * others have left them alone in it.
 */
export function useCallKey(app: AppContext, roomId: string): string {
  const { call } = phoneOf(app);
  const line = useSession(app.session, (of) => of.timeline(roomId).findLast(({ kind }) => kind === 'call')?.id);
  const isAlone = useCall(call, (state) => isLiveIn(state, roomId) && !state.remote);
  return [line, useIsInCall(app, roomId), isAlone, useCall(call, (state) => state.session)].join(':');
}

/** What the user can do with the voices of a channel. A voice is named by its session; the main call has no name. */
export interface VoiceActions {
  isIn(session?: string): boolean;
  /** The user is in one of the channel's voices. */
  isHere: boolean;
  /** Goes back to the user's own voice, or joins another. */
  open(session?: string): void;
}

export function useVoices(app: AppContext, roomId: string): VoiceActions {
  const isHere = useIsInCall(app, roomId);
  const own = useCall(phoneOf(app).call, (state) => state.session);
  return {
    isHere,
    isIn: (name) => isHere && name === own,
    open: (name) => phoneOf(app).startCall(roomId, false, name),
  };
}

/** Starts a call, or tells why the partner doesn't take the user's calls. */
export function callIn(app: AppContext, room: RoomEntry, video: boolean): void {
  const { session } = app;
  const isPrivate = room.kind === 'dm' && !isBotDm(room, session.userId, session.bots);
  const check = isPrivate ? session.callCheck(room.id) : undefined;
  if (!check || check.ok) phoneOf(app).startCall(room.id, video);
  else ask({ title: 'Chamada privada', text: `${capital(check.reason)}.`, confirm: 'OK', cancel: null });
}
