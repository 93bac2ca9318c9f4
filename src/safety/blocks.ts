import { dayAndMonth, sameYear } from '../base/dates';

export const ROTULO_MOTIVO_BLOQUEIO = {
  denunciado: 'denunciado',
  spam: 'spam',
  assedio: 'assédio',
  incomodo: 'incômodo',
  outro: 'outro motivo',
};

export type BlockReason = keyof typeof ROTULO_MOTIVO_BLOQUEIO;

/** What the product API keeps of a block. */
export interface BlockRecord {
  user: string;
  motivo: BlockReason;
  at?: number;
}

/** A row of the list of blocked users. */
export interface BlockedEntry {
  userId: string;
  motivo?: BlockReason;
  at?: number;
}

export const motivoBloqueio = (value: unknown): BlockReason =>
  typeof value === 'string' && Object.hasOwn(ROTULO_MOTIVO_BLOQUEIO, value) ? (value as BlockReason) : 'outro';

/** One row for each ignored user, the newest block first and those without a date last. */
export const linhasBloqueados = (ignoredIds: string[], records: BlockRecord[]): BlockedEntry[] => {
  const byUser = new Map(records.map((one) => [one.user, one]));
  return ignoredIds
    .map((userId): BlockedEntry => {
      const known = byUser.get(userId);
      return known ? { userId, motivo: known.motivo, ...(known.at !== undefined && { at: known.at }) } : { userId };
    })
    .toSorted((a, b) => (b.at ?? -1) - (a.at ?? -1) || a.userId.localeCompare(b.userId));
};

export const descreverBloqueio = ({ at, motivo }: BlockedEntry, now = Date.now()): string => {
  if (!at) return '';
  const year = sameYear(at, now) ? '' : ` de ${new Date(at).getFullYear()}`;
  return `bloqueado em ${dayAndMonth(at)}${year}${motivo ? ` · ${ROTULO_MOTIVO_BLOQUEIO[motivo]}` : ''}`;
};
