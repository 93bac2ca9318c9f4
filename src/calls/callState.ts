import type { VideoTrack } from 'livekit-client';
import { clockLength } from '../base/dates';
import type { RoomEntry } from '../session/records';
import { type CallE2eeState, E2EE_OFF } from './mediaKeys';
import type { NetStats } from './netStats';
import type { CallPrefs } from './prefs';
import type { CallReaction } from './signals';

/** What the server allows this user in this call. */
export interface CallPolicy {
  videoOnly: boolean;
  noVideo: boolean;
  noMic: boolean;
}

export const QUALITIES = ['excellent', 'good', 'poor', 'lost'] as const;

/** One participant of a call. The record keeps its identity until a field changes, so only changed tiles redraw. */
export interface CallTile {
  /** The user id. */
  id: string;
  name: string;
  isLocal: boolean;
  speaking: boolean;
  micOn: boolean;
  camOn: boolean;
  camera?: VideoTrack;
  screen?: VideoTrack;
  quality: (typeof QUALITIES)[number] | 'unknown';
}

/** Nobody has come yet, the others have just left, or nobody has come for a while. */
export type AlonePhase = 'calling' | 'left' | 'waiting';

export interface CallState {
  status: 'idle' | 'connecting' | 'connected' | 'reconnecting' | 'ended' | 'error';
  roomId: string | null;
  /** The channel's voice session; undefined in a room's main call. It is kept after the end, until the next call. */
  session?: string;
  policy: CallPolicy;
  micOn: boolean;
  camOn: boolean;
  screenOn: boolean;
  pttHeld: boolean;
  /** The user's own tile first. */
  tiles: CallTile[];
  /** Number of participants besides the user. */
  remote: number;
  startedAt: number | null;
  /** Set while the user is alone in a call that ends by itself (`autoEndFor`). */
  alone: { phase: AlonePhase; since: number } | null;
  endedReason: string | null;
  /** The last failure. It doesn't end the call. */
  error: string | null;
  e2ee: CallE2eeState;
  hands: string[];
  reactions: CallReaction[];
  net: NetStats | null;
  prefs: CallPrefs;
}

export const BLANK_CALL: Omit<CallState, 'prefs' | 'session'> = {
  status: 'idle',
  roomId: null,
  policy: { videoOnly: false, noVideo: false, noMic: false },
  micOn: false,
  camOn: false,
  screenOn: false,
  pttHeld: false,
  tiles: [],
  remote: 0,
  startedAt: null,
  alone: null,
  endedReason: null,
  error: null,
  e2ee: E2EE_OFF,
  hands: [],
  reactions: [],
  net: null,
};

export const isLive = ({ status }: Pick<CallState, 'status'>): boolean =>
  status === 'connecting' || status === 'connected' || status === 'reconnecting';

/** The user is in the room's call, or in one of its voice sessions. */
export const isLiveIn = (state: CallState, roomId: string): boolean => isLive(state) && state.roomId === roomId;

export const mayBeHeard = ({ prefs, policy }: CallState): boolean => prefs.mic && !prefs.deaf && !policy.noMic;

/** Whether the microphone's button shows it as on: with push-to-talk, whether the others would hear a hold. */
export const micArmed = (state: CallState): boolean =>
  state.prefs.inputMode === 'ptt' ? mayBeHeard(state) : state.micOn;

export const ALONE_WAIT_MS = 30_000;
export const AUTO_END_MS = 180_000;
export const MOVED_TEXT = 'Você entrou nesta chamada em outro aparelho';
export const REMOVED_TEXT = 'Chamada encerrada: você não pode mais participar dela';
export const NO_MIC_TEXT = 'Você está sem microfone nas chamadas (restrição da equipe).';
export const ALONE_ENDED_TEXT = 'Chamada encerrada: ninguém entrou em 3 minutos';

/** Calls of direct conversations and groups time out when nobody joins; a channel's call stays open. */
export const autoEndFor = (kind: RoomEntry['kind'] | undefined, sessionName?: string): boolean =>
  !sessionName && (kind === 'dm' || kind === 'group');

export function aloneStep(
  remoteCount: number,
  aloneSince: number | null,
  now: number,
  everHadPeer: boolean,
): { phase: AlonePhase | null; end: boolean } {
  if (remoteCount > 0) return { phase: null, end: false };
  const ms = now - (aloneSince ?? now);
  if (ms < ALONE_WAIT_MS) return { phase: everHadPeer ? 'left' : 'calling', end: false };
  return { phase: 'waiting', end: ms >= AUTO_END_MS };
}

export function callDuration(startedAt: number | null, now: number): string {
  const seconds = startedAt ? Math.max(0, Math.floor((now - startedAt) / 1000)) : 0;
  return clockLength(seconds);
}

/** Dormant: a call's grid has two columns at most. */
export const gridColumns = (count: number): number => Math.min(4, Math.ceil(Math.sqrt(Math.max(1, count))));
