import { CALL_TONES } from '../notify/sounds';
import type { AlonePhase } from './callState';

/** The ring tone repeats no longer than this. */
export const RING_MAX_MS = 40_000;

/** The tone to loop: the ring of an incoming call, or the ringback or hold tone for somebody who is alone in a call. */
export function callLoopSound(ringing: boolean, live: boolean, alone?: { phase: AlonePhase } | null): string | null {
  if (!live) return ringing ? CALL_TONES.ring : null;
  if (!alone || alone.phase === 'left') return null;
  return alone.phase === 'calling' ? CALL_TONES.ringback : CALL_TONES.hold;
}
