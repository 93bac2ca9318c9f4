import type { PresenceState } from '../records';

/** Busy, by MSC3026. */
export const BUSY_WIRE = 'org.matrix.msc3026.busy';

export const PRESENCE_TEXT: Record<PresenceState, string> = {
  online: 'disponível',
  unavailable: 'ausente',
  busy: 'ocupado',
  offline: 'invisível',
};

/** The same as people choose it from a list. */
export const presenceLabel = (state: PresenceState): string =>
  PRESENCE_TEXT[state].replace(/^./, (first) => first.toUpperCase());

const STATES = new Map<unknown, PresenceState>([
  ['online', 'online'],
  ['unavailable', 'unavailable'],
  ['busy', 'busy'],
  [BUSY_WIRE, 'busy'],
]);

export const asPresence = (wire: unknown): PresenceState => STATES.get(wire) ?? 'offline';

export const presenceToWire = (state: PresenceState): string => (state === 'busy' ? BUSY_WIRE : state);
