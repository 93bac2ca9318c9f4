import type { SanctionNotice } from '../api/safety';
import { untilPart } from './wording';

export const NOTICE_POLL_MS = 300_000;

/** What a sanction tells its account; nothing for a kind that this app doesn't know. */
export function noticeText(
  { kind, reason, until }: Pick<SanctionNotice, 'kind' | 'reason' | 'until'>,
  now = Date.now(),
): string | undefined {
  const end = untilPart(until);
  const is = until && until <= now ? 'esteve' : 'está';
  switch (kind) {
    case 'advertir':
      return `Você recebeu uma advertência da equipe: ${reason}`;
    case 'silenciar':
      return until && until > now ? `Você está silenciado pela equipe${end}: ${reason}` : 'Seu silêncio acabou.';
    case 'suspender':
      return `Sua conta ${is} suspensa${end}: ${reason}`;
    case 'banir':
      return `Sua conta foi banida da rede: ${reason}`;
    case 'sem_midia':
      return `Você ${is} sem enviar mídia${end}: ${reason}`;
    case 'sem_links':
      return `Você ${is} sem enviar links${end}: ${reason}`;
  }
}

/** Whether a sanction is in force. A silence without an end is over: only its notice is left. */
const holds = ({ kind, until }: SanctionNotice, now: number): boolean => (until ? until > now : kind !== 'silenciar');

/** A warning takes nothing away, and what has ended can't be lifted. */
export const canContest = (notice: SanctionNotice, now: number): boolean =>
  notice.kind !== 'advertir' && holds(notice, now);

/** The text of the sanction that silences the account; empty when there is none. */
export function silenceText(notices: SanctionNotice[], now: number): string {
  const silence = notices.find(
    (notice) => ['silenciar', 'suspender', 'banir'].includes(notice.kind) && holds(notice, now),
  );
  return (silence && noticeText(silence, now)) ?? '';
}
