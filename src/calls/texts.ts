// What the screens around a call say and offer.

import { counted, shorten, squeeze } from '../base/strings';
import type { CallDeclined } from '../session/notify/ringing';
import type { RoomEntry } from '../session/records';
import { type AlonePhase, type CallState, callDuration } from './callState';

export const CALL_EFFECTS = ['👏', '🎉', '❤️', '😂', '👍', '🔥'];

/** Dormant: the effects are picked from a list. */
export const isCallEffect = (text: string): boolean => CALL_EFFECTS.includes(text);

export function callNotice({ status, tiles, camOn }: CallState): { tone: 'bad' | 'warn'; text: string } | null {
  if (status === 'reconnecting') return { tone: 'bad', text: 'A conexão caiu. Reconectando…' };
  const quality = status === 'connected' && tiles.find(({ isLocal }) => isLocal)?.quality;
  if (quality === 'lost') {
    return { tone: 'bad', text: 'Sua internet parou de responder. A chamada volta sozinha quando ela voltar.' };
  }
  if (quality !== 'poor') return null;
  const text = camOn
    ? 'Sua conexão está fraca: desligar a câmera ajuda o som.'
    : 'Sua conexão está fraca: o som pode falhar.';
  return { tone: 'warn', text };
}

/** Which calls a channel offers, by its modes and the user's own. */
export function callButtons(flags?: { C?: boolean; V?: boolean; N?: boolean }, userModes = '') {
  const isAllowed = !flags?.N && !userModes.includes('n');
  return { voice: isAllowed && !flags?.C, video: isAllowed && !flags?.V };
}

export interface CallChatLine {
  who: string;
  text: string;
}

export function callChatLine(
  room?: Partial<Pick<RoomEntry, 'lastBody' | 'lastSender'>>,
  max = 90,
): CallChatLine | null {
  const text = squeeze(room?.lastBody ?? '');
  if (!text) return null;
  return { who: room?.lastSender?.trim() ?? '', text: shorten(text, max) };
}

export const callMembersOnly = (room?: Pick<RoomEntry, 'kind'>): boolean => room?.kind === 'channel';

/** In a conversation's call, which starts its clock with the first other person. */
function aloneText({ phase }: { phase: AlonePhase }, startedAt: number | null): string {
  if (startedAt) return 'Só você ficou na chamada';
  return phase === 'calling' ? 'Chamando…' : 'Aguardando…';
}

export const barClock = ({ alone, startedAt }: CallState, now: number): string =>
  alone ? aloneText(alone, startedAt) : callDuration(startedAt, now);

export function callStatusText(state: CallState, count: number, now: number): string {
  if (state.status === 'connecting') return 'Conectando…';
  if (state.status === 'reconnecting') return 'Reconectando…';
  return barClock(state, now) + (state.alone ? '' : ` · ${counted(count, 'pessoa')}`);
}

/** Only the partner of a direct conversation ends a call by declining it. */
export const declinedText = (declined: Pick<CallDeclined, 'dm' | 'roomId' | 'byName'>, roomId?: string | null) =>
  declined.dm && declined.roomId === roomId ? `${declined.byName || 'A pessoa'} recusou` : null;
