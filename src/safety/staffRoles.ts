// Dormant: who of the staff may do what. No screen manages them yet; the local server checks rights by it.

import { REPORT_ACTIONS } from './reports';

/** In rising order. */
export const STAFF_ROLES = ['moderador', 'operador', 'super'] as const;

/**
 * Follows the array above, whose order sets the ranks: a role inserted there shifts those after
 * it.
 */
export type StaffRole = (typeof STAFF_ROLES)[number];

/**
 * The `Record` makes a new role fail to compile until it has a label here.
 */
export const STAFF_ROLE_LABEL: Record<StaffRole, string> = {
  moderador: 'Moderador',
  operador: 'Operador',
  super: 'Super operador',
};

/** The lowest role that holds each permission. */
export const STAFF_PERM_MIN = {
  fila: 'moderador',
  invisivel: 'moderador',
  silenciar: 'moderador',
  expulsar: 'moderador',
  suspender: 'operador',
  banir: 'operador',
  gline: 'operador',
  'ver-ip': 'operador',
  canais: 'operador',
  pedidos: 'operador',
  equipe: 'super',
  auditoria: 'super',
} as const satisfies Record<string, StaffRole>;

export type StaffPermission = keyof typeof STAFF_PERM_MIN;

/** The permissions as the staff read them. */
export const STAFF_MATRIX: readonly { label: string; perm: StaffPermission }[] = [
  { label: 'Ver fila de denúncias e a conversa denunciada (10 antes + 10 depois)', perm: 'fila' },
  { label: 'Entrar invisível em canais', perm: 'invisivel' },
  { label: 'Advertir, silenciar e tirar do canal', perm: 'silenciar' },
  { label: 'Suspender e banir contas', perm: 'banir' },
  { label: 'Bloquear IP ou faixa (G-line) e ver IP', perm: 'gline' },
  { label: 'Ações de canal (bloquear, trancar, renomear, fundador) e pedidos de ajuda', perm: 'canais' },
  { label: 'Gerir equipe e cargos', perm: 'equipe' },
  { label: 'Ler a auditoria completa', perm: 'auditoria' },
];

export interface StaffMember {
  user_id: string;
  /**
   * A plain string, since a member may hold a role that isn't listed; it then ranks 0.
   */
  role: string;
}

/** 0 for whatever is no role. */
export const staffRank = (role?: string): number => STAFF_ROLES.indexOf(role as StaffRole) + 1;

/**
 * The first test keeps out whoever has no role, even where `min` is unknown and ranks 0 too. Such
 * a `min` is met by every listed role.
 */
export const staffAtLeast = (role: string | undefined, min: string): boolean =>
  staffRank(role) > 0 && staffRank(role) >= staffRank(min);

/**
 * Without `hasOwn`, 'constructor' would find an inherited function, which ranks 0 as a minimum and
 * so would pass for any role. Unknown permissions are refused even to 'super'.
 */
export const staffCan = (role: string | undefined, perm: string): boolean =>
  Object.hasOwn(STAFF_PERM_MIN, perm) && staffAtLeast(role, STAFF_PERM_MIN[perm as StaffPermission]);

/**
 * An action marked as `danger` takes an 'operador'; the others, and ids that match none, a
 * 'moderador'.
 */
export const staffCanReportAction = (role: string | undefined, action: string): boolean =>
  staffAtLeast(role, REPORT_ACTIONS.some(({ id, danger }) => id === action && danger) ? 'operador' : 'moderador');

/** The user id that a typed name means. */
export function staffAddress(typed: string, server: string): string {
  const name = typed.trim();
  return name && `${name.startsWith('@') ? '' : '@'}${name}${name.includes(':') ? '' : `:${server}`}`;
}

/**
 * Highest rank first, unlisted roles last, equal ranks by user id. `toSorted` leaves the caller's
 * array as it was.
 */
export const sortStaff = <T extends StaffMember>(members: readonly T[]): T[] =>
  members.toSorted((a, b) => staffRank(b.role) - staffRank(a.role) || a.user_id.localeCompare(b.user_id, 'pt-BR'));
