import { get, list, path, post } from './operation';

/** The user's side of safety: reports, notices of sanctions, tickets and the legal texts. */
export const safety = {
  report: (report: ReportRequest) => post<{ duplicate?: boolean }>('/v1/reports', report),
  myReports: () => get('/v1/reports/mine', list<MyReport>('reports')),

  myNotices: () => get('/v1/me/notices', list<SanctionNotice>('notices')),
  ackNotice: (notice: number) => post(path`/v1/me/notices/${notice}/ack`),

  myTickets: () => get<TicketOverview>('/v1/tickets/mine'),
  openTicket: (ticket: NewTicket) => post<{ id: number }>('/v1/tickets', ticket),
  ticket: (ticket: number) => get<Ticket>(path`/v1/tickets/${ticket}`),
  ticketReply: (ticket: number, body: string) => post<Ticket>(path`/v1/tickets/${ticket}/messages`, { body }),

  legal: (doc: LegalDocId) => get<LegalReply>(path`/v1/legal/${doc}`),
};

export type ReportKind = 'message' | 'user' | 'channel';

/** One line around a reported message; `offset` is its distance from it, below 0 for earlier lines. */
export interface ContextLine {
  event_id: string;
  sender: string;
  ts: number;
  body: string;
  offset: number;
}

export interface ReportRequest {
  reason: string;
  details?: string;
  kind: ReportKind;
  room_id?: string;
  event_id?: string;
  user_id?: string;
  /** What this device shows of an encrypted room, which the staff can't read. */
  context?: ContextLine[];
  signed_context?: SignedContext;
}

export interface SignedContext {
  device_id: string;
  /** The exact text that was signed. */
  signed: string;
  signature: string;
}

export interface MyReport {
  id: string | number;
  kind: ReportKind;
  /** A channel's name, else a user id. */
  target: string;
  reason: string;
  status: string;
  created: number;
  /** What the staff say on closing it. */
  outcome?: string;
}

export interface SanctionNotice {
  id: number;
  kind: string;
  reason: string;
  until?: number;
  acked: boolean;
}

export interface TicketMessage {
  id: string | number;
  staff: boolean;
  created: number;
  body: string;
}

export interface Ticket {
  id: number;
  /** What it contests; empty or absent in a plain request for help. */
  sanction?: string;
  room_id?: string;
  room_name?: string;
  status: 'aberto' | 'respondido' | 'fechado';
  decision?: string;
  created: number;
  updated: number;
  closed?: number;
  last?: string;
  /** Only in answers about this one ticket. */
  messages?: TicketMessage[];
}

/** A sanction in force that the user may contest. */
export interface ContestableSanction {
  sanction: string;
  room_id?: string;
  room_name?: string;
  until?: number;
  reason?: string;
  ticket_id?: number;
}

export interface TicketOverview {
  tickets: Ticket[];
  sanctions: ContestableSanction[];
}

export interface NewTicket {
  sanction: string;
  /** As the user typed it. */
  room?: string;
  message: string;
}

export type LegalDocId = 'privacidade' | 'termos';

export interface LegalReply {
  markdown: string;
  versao?: string;
  atualizado_em?: string | number;
}
