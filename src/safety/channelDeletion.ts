// Dormant: the deletion of a channel, and its record of people. No screen shows either yet.

import { HOUR, MINUTE } from '../base/calendar';
import { fullDate, twoDigits } from '../base/dates';
import { counted } from '../base/strings';

/** A channel in deletion mode is closed, and after 72 hours the staff delete it for good. */
export interface ChannelDeletionState {
  pending: boolean;
  deadline?: number;
  requested_at?: number;
}

export const DELETION_WINDOW_MS = 72 * HOUR;

export const deletionRemainingMs = ({ deadline, requested_at }: ChannelDeletionState, now: number): number => {
  const end = deadline ?? (requested_at === undefined ? now : requested_at + DELETION_WINDOW_MS);
  return Number.isFinite(end) ? Math.max(0, end - now) : 0;
};

export const deletionCountdown = (ms: number): string => {
  const minutes = Math.floor(ms / MINUTE);
  const hours = Math.floor(minutes / 60);
  if (ms <= 0) return 'prazo encerrado';
  if (minutes === 0) return 'menos de 1 min';
  return hours > 0 ? `${hours} h ${twoDigits(minutes % 60)} min` : `${minutes} min`;
};

export const deletionStatusLine = (state: ChannelDeletionState | null | undefined, now: number): string => {
  if (!state?.pending) return '';
  const left = deletionRemainingMs(state, now);
  return left > 0
    ? `Canal em modo de exclusão: fechado, só a equipe apaga de vez. Faltam ${deletionCountdown(left)}.`
    : 'Canal em modo de exclusão: o prazo de 72 h acabou e a equipe pode apagar a qualquer momento.';
};

export const deletionConfirmMatches = (typed: string, name: string): boolean => {
  const plain = (text: string) => text.trim().replace(/^#/, '').toLowerCase();
  return plain(typed) !== '' && plain(typed) === plain(name);
};

/** The most people that a channel held at once. */
export const peakText = (count?: number, at?: number): string => {
  if (!count) return 'Ainda sem registro';
  return `${counted(count, 'pessoa')} ao mesmo tempo${at ? ` em ${fullDate(at)}` : ''}`;
};
