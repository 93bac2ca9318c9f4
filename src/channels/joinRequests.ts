import { DAY } from '../base/calendar';
import { isRecord, number, oneOf, text } from '../base/json';

export const PEDIDO_MAX_MENSAGEM = 200;

/** A request to join an invite-only channel. */
export interface JoinRequest {
  id: number;
  room: string;
  user?: string;
  mensagem: string;
  estado: 'pendente' | 'aprovado' | 'recusado' | 'cancelado';
  at: number;
  decidedAt?: number;
}

export const parsePedido = (raw: unknown): JoinRequest | null => {
  if (!isRecord(raw) || typeof raw.id !== 'number') return null;
  const user = text(raw.user);
  return {
    id: raw.id,
    room: text(raw.room),
    ...(user && { user }),
    mensagem: text(raw.mensagem),
    estado: oneOf(['aprovado', 'recusado', 'cancelado'], raw.estado, 'pendente'),
    at: number(raw.at),
    ...(typeof raw.decided_at === 'number' && { decidedAt: raw.decided_at }),
  };
};

/** The requests that wait for the staff, oldest first. */
export const filaPedidos = (requests: readonly JoinRequest[]): JoinRequest[] =>
  requests.filter(({ estado }) => estado === 'pendente').sort((a, b) => a.at - b.at || a.id - b.id);

export const resumoPedidos = (count: number): string => {
  if (count <= 0) return 'Nenhum pedido esperando.';
  return count === 1 ? '1 pedido esperando.' : `${count} pedidos esperando.`;
};

/** The ask-to-join button of a channel. */
export interface AskToJoinButton {
  label: string;
  /** Pressing the button sends a request. */
  ativo: boolean;
  /** The request was approved: the ordinary join button takes its place. */
  entrar: boolean;
}

/** The button's state after the user's latest request. After a refusal there is a cooldown of one day. */
export const botaoPedir = (myRequests: readonly JoinRequest[], roomId: string, now = Date.now()): AskToJoinButton => {
  const [latest] = myRequests
    .filter(({ room, estado }) => room === roomId && estado !== 'cancelado')
    .sort((a, b) => b.at - a.at);
  const button = (label: string, state: Partial<AskToJoinButton> = {}) => ({
    label,
    ativo: false,
    entrar: false,
    ...state,
  });
  if (latest?.estado === 'pendente') return button('Pedido enviado');
  if (latest?.estado === 'aprovado') return button('Entrar', { entrar: true });
  const refused = latest && (latest.decidedAt ?? latest.at) + DAY > now;
  return refused ? button('Recusado') : button('Pedir', { ativo: true });
};

export const mensagemPedido = (message: string): string => [...message.trim()].slice(0, PEDIDO_MAX_MENSAGEM).join('');
