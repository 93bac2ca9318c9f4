import { DAY } from '../base/calendar';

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
/** The grace period, in days, between the acceptance and the deletion. Dormant: the server gives the date. */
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
