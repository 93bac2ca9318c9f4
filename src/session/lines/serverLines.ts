import { OFFLINE_ERROR } from '../../api/client';
import { record, text } from '../../text/json';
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

const isOffline = (error: unknown): boolean => {
  const { name, message } = record(error);
  return name === 'ConnectionError' || /fetch failed|failed to fetch|networkerror|load failed/i.test(text(message));
};

/** The homeserver's own words for a refusal, else those of the error. */
export const refusalOf = (error: unknown, fallback: string): string => {
  const { data, message } = record(error);
  return isOffline(error) ? OFFLINE_ERROR : text(record(data).error) || text(message) || fallback;
};

/** Why a message was not sent. */
export const sendFailureText = (error: unknown): string =>
  isOffline(error)
    ? 'sem conexão com o servidor. Quando a rede voltar, toque em tentar de novo.'
    : refusalOf(error, 'o servidor recusou');

/** What the room says of a message that was not sent. */
export const notSent = (error: unknown, failure = 'Sua mensagem não foi enviada'): string =>
  `${failure}: ${sendFailureText(error)}`;
