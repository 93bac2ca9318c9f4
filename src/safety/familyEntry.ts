import type { FamilyHome, UsageLock } from '../api/family';
import { counted } from '../base/strings';

// The entry points of the family center. They are apart from its other texts for code splitting: every account loads
// these, and the rest only comes with the center.

/** What a guardian reads as the name of a device. */
export const beatLabel = (platform: string): string =>
  platform === 'ios' ? 'iPhone' : platform === 'android' ? 'Celular Android' : 'Celular (navegador)';

export const lockText = ({ msg, reason }: UsageLock): string =>
  msg || (reason === 'rest' ? 'Horário de descanso.' : 'O tempo de hoje acabou.');

export function familyRowDetail(home?: FamilyHome): string | undefined {
  if (home?.role === 'dependent') return home.guardians.length ? 'Com responsável' : 'Pedir responsável';
  if (home?.role !== 'guardian' || !home.dependents.length) return;
  const pending = home.dependents.reduce((sum, dependent) => sum + dependent.pending, 0);
  return pending ? counted(pending, 'pedido') : counted(home.dependents.length, 'conta');
}

/** Dormant: the family center shows the code alone. */
export const familyInviteLink = (base: string, code: string): string =>
  `${base.replace(/\/$/, '')}/?familia=${encodeURIComponent(code)}`;

/** The invite code in an address; empty when it holds none. */
export function familyCodeFromUrl(url?: string | null): string {
  try {
    return decodeURIComponent(/[?&]familia=([^&#]+)/.exec(url ?? '')?.[1] ?? '');
  } catch {
    return '';
  }
}

export const fmtFamilyCode = (code: string): string =>
  code.length === 8 ? `${code.slice(0, 4)}-${code.slice(4)}` : code;
