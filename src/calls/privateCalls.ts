import { oneOf, record } from '../base/json';

/** Account data: who may call the user in private, as `allow`. */
export const CALL_PREFS_EVENT = 'app.quindaro.call_prefs';
/** Message event that tells friends the same in their direct conversations. */
export const CALL_PREF_ROOM_EVENT = 'app.quindaro.call_pref';

export type CallPref = 'everyone' | 'friends' | 'nobody';

export const DEFAULT_CALL_PREF: CallPref = 'friends';

export const callPref = (content: unknown): CallPref =>
  oneOf(['everyone', 'friends', 'nobody'] as const, record(content).allow, DEFAULT_CALL_PREF);

interface Caller {
  friend: boolean;
  /** The preference of the person who is called. */
  pref?: CallPref;
}

export const canCallPrivately = ({ friend, pref = DEFAULT_CALL_PREF }: Caller): boolean =>
  pref === 'everyone' || (pref === 'friends' && friend);

export function callBlockedReason(caller: Caller): string | null {
  if (canCallPrivately(caller)) return null;
  return caller.pref === 'nobody' ? 'esta pessoa não recebe chamadas privadas' : 'só amigos podem ligar em privado';
}
