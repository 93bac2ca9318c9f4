import { capital } from '../../base/strings';
import type { PresenceState } from '../records';

/** Busy, by MSC3026. */
export const BUSY_WIRE = 'org.matrix.msc3026.busy';

export const PRESENCE_TEXT: Record<PresenceState, string> = {
  online: 'disponível',
  unavailable: 'ausente',
  busy: 'ocupado',
  offline: 'invisível',
};

/** The same with a capital, for menus and lists of choices. */
export const presenceLabel = (state: PresenceState): string => capital(PRESENCE_TEXT[state]);

const RANK: Record<PresenceState, number> = { online: 0, busy: 1, unavailable: 2, offline: 3 };

/** Comparator that puts those who are around first. */
export const byPresence = (a: { presence: PresenceState }, b: { presence: PresenceState }): number =>
  RANK[a.presence] - RANK[b.presence];

const STATES = new Map<unknown, PresenceState>([
  ['online', 'online'],
  ['unavailable', 'unavailable'],
  ['busy', 'busy'],
  [BUSY_WIRE, 'busy'],
]);

export const asPresence = (wire: unknown): PresenceState => STATES.get(wire) ?? 'offline';

export const presenceToWire = (state: PresenceState): string => (state === 'busy' ? BUSY_WIRE : state);
