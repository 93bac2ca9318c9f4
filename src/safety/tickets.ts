/*
 * Holds the choices and texts of support tickets and the rules that check and order them. The `id`
 * in `TICKET_KINDS` is what a ticket carries as its `sanction`, and most functions here start from
 * it: it decides whether a channel is needed, which label is shown and which tickets count as
 * duplicates. The checks return a Portuguese message, or an empty string when there is nothing to
 * object to.
 */
import type { ContestableSanction, NewTicket, Ticket } from '../api/safety';
import { letters } from '../base/strings';
import { untilPart } from './wording';

export const TICKET_BODY_MAX = 2000;

/** The one without an id is a plain request for help. */
export const TICKET_KINDS = [
  { id: 'rede', label: 'Banimento ou suspensão da rede', hint: 'Não consigo entrar em nenhum canal', needsRoom: false },
  { id: 'silencio', label: 'Silêncio', hint: 'Não consigo mandar mensagem', needsRoom: false },
  { id: 'canal', label: 'Banimento de um canal', hint: 'Fui bloqueado de um canal', needsRoom: true },
  {
    id: 'bloqueio',
    label: 'Bloqueio do meu canal',
    hint: 'Sou o fundador e o canal foi bloqueado ou suspenso',
    needsRoom: true,
  },
  { id: '', label: 'Outra ajuda', hint: 'Uma dúvida ou um problema com a conta', needsRoom: false },
];

/** Dormant: no screen shows the staff the tickets yet. */
export const TICKET_FILTERS = [
  { id: 'abertos', label: 'Aguardando a equipe' },
  { id: 'respondidos', label: 'Respondidos' },
  { id: 'fechados', label: 'Encerrados' },
];

export const TICKET_DECISIONS = [
  { id: 'levantada', label: 'Levantar a sanção', needsSanction: true },
  { id: 'mantida', label: 'Manter a sanção', needsSanction: true },
  { id: 'resolvido', label: 'Encerrar como resolvido', needsSanction: false },
];

/**
 * A missing or unknown kind needs no room.
 */
export const ticketNeedsRoom = (kind?: string): boolean =>
  TICKET_KINDS.some(({ id, needsRoom }) => id === kind && needsRoom);

export function ticketSanctionLabel(kind?: string, room?: string): string {
  // A name that already starts with # or ! stays as it is; "geral" becomes " · #geral".
  const channel = room ? ` · ${/^[#!]/.test(room) ? '' : '#'}${room}` : '';
  if (kind === 'canal') return `Banimento de canal${channel}`;
  if (kind === 'bloqueio') return `Bloqueio do canal${channel}`;
  // The empty id is falsy and skips the lookup, so a plain request reads "Pedido de ajuda" and not
  // its label in the table. The channel is left out here.
  return (kind && TICKET_KINDS.find(({ id }) => id === kind)?.label) || 'Pedido de ajuda';
}

/**
 * Any status other than the first two is treated as closed, and only then does the decision
 * matter.
 */
export function ticketStatusLabel({ status, decision }: Pick<Ticket, 'status' | 'decision'>): string {
  if (status === 'aberto') return 'Aguardando a equipe';
  if (status === 'respondido') return 'A equipe respondeu';
  if (decision === 'levantada') return 'Sanção levantada';
  return decision === 'mantida' ? 'Sanção mantida' : 'Encerrado';
}

export function ticketBodyError(text: string): string {
  // Trimmed first, so a text of mere spaces counts as empty and outer spaces don't use up the
  // limit.
  const length = letters(text.trim());
  if (!length) return 'escreva o que aconteceu';
  return length > TICKET_BODY_MAX ? `a mensagem pode ter até ${TICKET_BODY_MAX} letras` : '';
}

/**
 * Reports only the first problem, in the order kind, channel, message.
 */
export function newTicketError({ sanction, room = '', message }: NewTicket): string {
  // The empty id is in the table, so a plain request passes; an undefined kind does not.
  if (!TICKET_KINDS.some(({ id }) => id === sanction)) return 'escolha o que aconteceu';
  // A lone "#" counts as no channel.
  if (ticketNeedsRoom(sanction) && !room.trim().replace(/^#/, '')) return 'diga qual é o canal';
  return ticketBodyError(message);
}

/**
 * For the network, an end date makes the difference between a suspension and a ban. With an end
 * and the reason "spam" it reads like "Suspensão da rede até 03/03/2026: spam".
 */
export function contestableText({ sanction, room_name, until, reason }: ContestableSanction): string {
  const network = until ? 'Suspensão da rede' : 'Banimento da rede';
  const name = sanction === 'rede' ? network : ticketSanctionLabel(sanction, room_name);
  return name + untilPart(until) + (reason ? `: ${reason}` : '');
}

/** The key to find duplicates by: tickets about the same sanction share it. */
export const ticketKey = (kind?: string, room = ''): string =>
  ticketNeedsRoom(kind) ? `${kind}:${room}` : kind || 'ajuda';

const isClosed = ({ status }: Ticket): boolean => status === 'fechado';

/**
 * Compares keys, not fields: for "rede" the room plays no part, while for "canal" it must equal
 * the ticket's `room_id`, so pass the id and not the name. Closed tickets don't count, which
 * allows a new one about the same sanction.
 */
export const openTicketFor = <T extends Ticket>(tickets: readonly T[], kind?: string, room = ''): T | undefined =>
  tickets.find((ticket) => !isClosed(ticket) && ticketKey(ticket.sanction, ticket.room_id) === ticketKey(kind, room));

/** The staff's order, for tickets of one status: who has waited longest first, but of the closed ones the last. */
export const sortTickets = <T extends Ticket>(tickets: readonly T[]): T[] =>
  tickets.toSorted((a, b) =>
    isClosed(a) && isClosed(b) ? (b.closed ?? b.updated) - (a.closed ?? a.updated) : a.updated - b.updated,
  );
