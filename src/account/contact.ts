import type { ContactKind } from '../api/account';
import { refusalOf } from '../base/failures';
import { record, text } from '../base/json';
import { triesLeft } from '../base/strings';

export const CONTACT_CODE_LENGTH = 6;

export const CONTACT_LABEL: Record<ContactKind, string> = { email: 'E-mail', telefone: 'Telefone' };

/**
 * Normalizes a phone number, so that two spellings can be compared: only digits, with Brazil's country code where none
 * was typed.
 */
export const phoneKey = (typed: string): string =>
  typed
    .replace(/[^\d+]/g, '')
    .replace(/^0?(?=[1-9]{2}(9\d{8}|[2-5]\d{7})$)/, '55')
    .replace('+', '');

/** The digits of what was typed or pasted, as many as a code has. */
export const normalizeContactCode = (typed: string): string => typed.replace(/\D/g, '').slice(0, CONTACT_CODE_LENGTH);

export const isContactCode = (typed: string): boolean => /^\d{6}$/.test(typed.trim());

/** The seconds to wait after a rate limit; 0 when the error names none. */
export const retryAfterSeconds = (error: unknown): number => {
  const { retry_after } = record(error);
  return typeof retry_after === 'number' && retry_after > 0 ? Math.ceil(retry_after) : 0;
};

const wrongCode = (left: unknown): string => {
  if (typeof left !== 'number') return 'Código errado.';
  if (left <= 0) return 'Código errado. Peça um novo código.';
  return `Código errado. ${triesLeft(left)}.`;
};

const REFUSALS = new Map([
  ['email_em_uso', 'Este e-mail já está em uso por outra conta.'],
  ['telefone_em_uso', 'Este telefone já está em uso por outra conta.'],
  ['em_uso', 'Este contato já foi confirmado por outra conta.'],
  ['codigo_expirado', 'O código expirou. Peça um novo.'],
  ['sem_codigo', 'Não há código pendente. Envie um novo.'],
]);

/** What to tell somebody whose contact or birthday was not taken. */
export const contactErrorText = (error: unknown): string => {
  const { status, message: given, tries_left } = record(error);
  const message = text(given);
  const known = message === 'codigo_errado' ? wrongCode(tries_left) : REFUSALS.get(message);
  if (known) return known;
  const wait = retryAfterSeconds(error);
  if (status === 429)
    return wait ? `Espere ${wait} s para pedir outro código.` : 'Muitas tentativas. Espere um pouco e tente de novo.';
  if (status === 503) return 'O envio de códigos está desligado neste servidor.';
  if (status === 409 && message && !message.startsWith('erro'))
    return 'A data não bate com a faixa de idade já registrada.';
  return refusalOf(error, 'Não foi possível concluir. Tente de novo.');
};
