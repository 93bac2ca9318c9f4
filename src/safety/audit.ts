// Dormant: the staff's audit log and sanctions, which no screen shows yet. The local server checks sanctions by it.

import { AUDIT_ACTION_LABELS } from './auditLabels';

/** Local midnight, `extraDays` after the day typed as "2026-03-01". */
const midnightOf = (typed: string, extraDays = 0): number | null => {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(typed) ?? [];
  return day ? new Date(Number(year), Number(month) - 1, Number(day) + extraDays).getTime() : null;
};

/** The period between two typed days, both included; an empty text leaves its end open. */
export const auditPeriod = (from: string, to: string): { since?: number; until?: number } | { error: string } => {
  const since = from.trim() ? midnightOf(from.trim()) : undefined;
  const until = to.trim() ? midnightOf(to.trim(), 1) : undefined;
  if (since === null) return { error: 'data inicial inválida' };
  if (until === null) return { error: 'data final inválida' };
  if (since !== undefined && until !== undefined && until <= since)
    return { error: 'o fim do período vem antes do começo' };
  return { ...(since !== undefined && { since }), ...(until !== undefined && { until }) };
};

export const auditActionLabel = (action: string): string => AUDIT_ACTION_LABELS.get(action) ?? action;

/** Whether an entry of the audit log records a mere look, which changed nothing. */
export const auditIsRead = (action: string): boolean =>
  action.startsWith('ver-') || action === 'oper.ip.view' || action === 'assistir-invisivel';

export interface DirectSanction {
  id: string;
  label: string;
  withDays: boolean;
  danger?: true;
  /** What it does to the person. */
  text: string;
}

/** What the staff may apply to an account without a report. */
export const DIRECT_SANCTIONS: DirectSanction[] = [
  { id: 'advertir', label: 'Advertir', withDays: false, text: 'A pessoa vê um aviso no app até dar ciência.' },
  {
    id: 'silenciar',
    label: 'Silenciar',
    withDays: true,
    text: 'A pessoa fica sem mandar mensagem em sala nenhuma pelo prazo. Ela vê o aviso.',
  },
  {
    id: 'suspender',
    label: 'Suspender',
    withDays: true,
    danger: true,
    text: 'A conta sai dos aparelhos e não entra nem manda mensagem até o fim do prazo.',
  },
  {
    id: 'sem_midia',
    label: 'Sem mídia',
    withDays: true,
    text: 'A pessoa continua conversando, mas não envia foto, vídeo, áudio, documento nem voz pelo prazo. Ela vê o aviso.',
  },
  {
    id: 'sem_links',
    label: 'Sem links',
    withDays: true,
    text: 'A pessoa continua conversando, mas não envia links (endereços) no texto pelo prazo. Ela vê o aviso.',
  },
];

const REASON_MAX = 500;
const DAYS_MAX = 365;

const lasts = (kind: string): boolean => DIRECT_SANCTIONS.some((sanction) => sanction.id === kind && sanction.withDays);

/** Why a sanction can't be applied; empty when it can. */
export const directSanctionError = (kind: string, reason: string, days?: number): string => {
  const { length } = reason.trim();
  if (length === 0) return 'diga o motivo';
  if (length > REASON_MAX) return 'motivo com até 500 caracteres';
  const fits = days === undefined || (Number.isInteger(days) && days >= 1 && days <= DAYS_MAX);
  return lasts(kind) && !fits ? 'de 1 a 365 dias' : '';
};

export interface SanctionEntry {
  kind: string;
  until?: number;
  lifted?: boolean;
}

export const canLift = ({ kind, until, lifted }: SanctionEntry, now = Date.now()): boolean =>
  lasts(kind) && !lifted && !!until && until > now;
