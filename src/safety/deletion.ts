import { DAY, HOUR, MINUTE } from '../base/calendar';
import { fullDate, twoDigits } from '../base/dates';
import { counted } from '../base/strings';

export const PEDIDO_EXCLUSAO_ESTADO_TEXTO = {
  aberto: 'Aberto',
  em_analise: 'Em análise',
  agendado: 'Agendado',
  executado: 'Executado',
  executado_parcial: 'Executado (parcial)',
  recusado: 'Recusado',
  cancelado: 'Cancelado pela pessoa',
};

/** A request to delete the account with its data, or the data alone. */
export interface DeletionRequest {
  tipo: 'conta' | 'dados';
  estado: keyof typeof PEDIDO_EXCLUSAO_ESTADO_TEXTO;
  /** It is pending: the person can still withdraw it. */
  ativo: boolean;
  criado_em: number;
  /** When the staff's answer is due. */
  vence_em: number;
  /** How close that is, in the server's view: "vencido", "vencendo" or anything else. */
  prazo?: string;
  agendado_para?: number;
  executado_em?: number;
  /** What the staff say on refusing it. */
  resposta?: string;
  /** The scheduled deletion may be carried out now. */
  pode_executar?: boolean;
}

/** The staff answer within this many days. */
export const EXCLUSAO_PRAZO_DIAS = 15;
/** The grace period, in days, between the acceptance and the deletion. */
export const EXCLUSAO_CARENCIA_DIAS = 7;

export type DeletionAction = 'analisar' | 'agendar' | 'recusar' | 'executar';

/** What the staff may do with a request. Dormant, like the two below: no screen shows them the requests yet. */
export const pedidoExclusaoAcoes = (request: DeletionRequest, mayExecute: boolean): DeletionAction[] => {
  const { estado } = request;
  const open = estado === 'aberto' || estado === 'em_analise';
  const offered: [DeletionAction, boolean][] = [
    ['analisar', estado === 'aberto'],
    ['agendar', open],
    ['recusar', open || estado === 'agendado'],
    ['executar', mayExecute && estado === 'agendado' && request.pode_executar === true],
  ];
  return offered.filter(([, holds]) => holds).map(([action]) => action);
};

export const pedidoExclusaoDiasParaVencer = (deadline: number, now: number): number =>
  Math.ceil((deadline - now) / DAY);

export const pedidoExclusaoPrazoTexto = (request: DeletionRequest, now: number): string => {
  if (!['aberto', 'em_analise', 'agendado'].includes(request.estado)) return '';
  const days = pedidoExclusaoDiasParaVencer(request.vence_em, now);
  if (request.prazo === 'vencido') return days === 0 ? 'vence hoje' : `vencido há ${Math.max(1, -days)} d`;
  if (request.prazo === 'vencendo') return days <= 0 ? 'vence hoje' : `vence em ${days} d`;
  return `${days} d para responder`;
};

const lastRequestLine = (request: DeletionRequest, formatDate: (time: number) => string): string | null => {
  if (request.estado === 'recusado')
    return `Seu último pedido foi recusado${request.resposta ? `: ${request.resposta}` : '.'}`;
  return request.estado.startsWith('executado')
    ? `Seu último pedido foi executado em ${formatDate(request.executado_em ?? request.criado_em)}.`
    : null;
};

/** What the user reads of the running request, or of the last one. */
export const meuPedidoExclusaoResumo = (
  request: DeletionRequest | null | undefined,
  formatDate: (time: number) => string,
): { ativo: boolean; linhas: string[] } => {
  if (!request?.ativo) {
    const line = request && lastRequestLine(request, formatDate);
    return { ativo: false, linhas: line ? [line] : [] };
  }
  const state = (PEDIDO_EXCLUSAO_ESTADO_TEXTO[request.estado] ?? request.estado).toLowerCase();
  const linhas = [
    `Pedido de exclusão ${request.tipo === 'conta' ? 'da conta' : 'dos dados'}: ${state}. Feito em ${formatDate(request.criado_em)}; resposta da equipe até ${formatDate(request.vence_em)}.`,
  ];
  if (request.estado === 'agendado' && request.agendado_para)
    linhas.push(
      `Exclusão agendada para ${formatDate(request.agendado_para)}. Você pode desistir até lá, e depois disso até a equipe executar.`,
    );
  return { ativo: true, linhas };
};

/**
 * A channel in deletion mode is closed, and after 72 hours the staff delete it for good. Dormant, like all that
 * follows: no screen starts or shows that yet.
 */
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
