import { SegundoFatorApi } from '../api/secondFactor';
import { isOffline, refusalOf } from '../base/failures';
import { ignore } from '../base/ignore';
import { record, text } from '../base/json';
import { DEVICE_NAME } from '../platform/deviceName';
import { escolherEntrada } from '../session/connection/entradas';
import type { Credentials } from '../session/records';
import { localpart, nickError } from '../text/nick';
import { HOMESERVER, HOMESERVERS, PRODUCT_API } from './endpoints';

export type SignInMode = 'login' | 'register';

/** The two-step verification of the account whose sign-in has just begun. */
export const secondFactorOf = ({ accessToken }: Credentials): SegundoFatorApi =>
  new SegundoFatorApi(PRODUCT_API, () => accessToken);

/** Ends a sign-in that went no further, so that its token opens nothing. */
export const endSignIn = ({ baseUrl, accessToken }: Credentials): void =>
  ignore(
    fetch(`${baseUrl}/_matrix/client/v3/logout`, {
      method: 'POST',
      headers: { authorization: `Bearer ${accessToken}` },
    }),
  );

export async function register(typed: string, password: string): Promise<Credentials> {
  const nick = typed.trim().toLowerCase();
  const refusal = nickError(nick);
  if (refusal) throw new Error(refusal);
  const [entry, session] = await Promise.all([escolherEntrada(HOMESERVERS), import('../session/connection/login')]);
  return session.register(entry, nick, password, DEVICE_NAME);
}

/** Signs in with the password; `needsCode` tells that the account wants its two-step code before anything else. */
export async function signIn(nick: string, password: string): Promise<{ creds: Credentials; needsCode: boolean }> {
  const [entry, session] = await Promise.all([escolherEntrada(HOMESERVERS), import('../session/connection/login')]);
  const creds = await session.login(entry, nick.trim().toLowerCase(), password, DEVICE_NAME);
  try {
    return { creds, needsCode: await secondFactorOf(creds).exigido(localpart(creds.userId)) };
  } catch (failure) {
    endSignIn(creds);
    throw failure;
  }
}

const REFUSALS = new Map([
  ['M_FORBIDDEN', 'Apelido ou senha não conferem.'],
  ['M_USER_IN_USE', 'Esse apelido já tem dono.'],
  ['M_EXCLUSIVE', 'Esse apelido é reservado.'],
  ['M_INVALID_USERNAME', 'Use letras minúsculas, números, ponto, hífen ou _.'],
  ['M_WEAK_PASSWORD', 'Senha fraca: use pelo menos 8 caracteres.'],
  ['M_LIMIT_EXCEEDED', 'Muitas tentativas. Espere um pouco.'],
]);

const codeOf = (error: unknown): string => text(record(error).errcode) || text(record(record(error).data).errcode);

/** What to tell somebody whose sign-in or registration failed. */
export function explain(error: unknown): string {
  const known = REFUSALS.get(codeOf(error));
  if (known) return known;
  return isOffline(error) ? `Sem conexão com ${HOMESERVER}.` : refusalOf(error, 'Não deu certo.');
}

/** The same for a sign-in through a provider. */
export const explainSso = (error: unknown): string =>
  codeOf(error) === 'M_FORBIDDEN' ? 'O acesso pelo provedor venceu. Tente entrar de novo.' : explain(error);
