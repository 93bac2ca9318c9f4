import { isNetworkError, refusalOf } from '../../base/failures';
import type { ChatLine } from '../records';

/** A line that the app itself writes into a conversation. */
export const serverLine = (id: string, body: string, ts: number): ChatLine => ({
  id,
  sender: 'Servidor',
  senderName: 'Servidor',
  ts,
  kind: 'service',
  body,
  pending: false,
  failed: false,
  mention: false,
});

export const sendFailureText = (error: unknown): string =>
  isNetworkError(error)
    ? 'sem conexão com o servidor. Quando a rede voltar, toque em tentar de novo.'
    : refusalOf(error, 'o servidor recusou');

/** What the room says of a message that was not sent. */
export const notSent = (error: unknown, failure = 'Sua mensagem não foi enviada'): string =>
  `${failure}: ${sendFailureText(error)}`;
