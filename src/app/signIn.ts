import { HOMESERVER, HOMESERVERS, PRODUCT_API } from '../api/endpoints';
import { SegundoFatorApi } from '../api/secondFactor';
import { isNetworkError, refusalOf } from '../base/failures';
import { ignore } from '../base/ignore';
import { record, text } from '../base/json';
import { loadOrRenew } from '../platform/browser/loadOrRenew';
import { DEVICE_NAME } from '../platform/deviceName';
import { escolherEntrada } from '../session/connection/entradas';
import type { Credentials } from '../session/records';
import { localpart, nickError } from '../text/nick';

export type SignInMode = 'login' | 'register';

/** The two-step verification of the account whose sign-in has just begun. */
export const secondFactorOf = ({ accessToken }: Credentials): SegundoFatorApi =>
  new SegundoFatorApi(PRODUCT_API, () => accessToken);

/** Revokes the access token of an abandoned sign-in. */
export const endSignIn = ({ baseUrl, accessToken }: Credentials): void =>
  ignore(
    fetch(`${baseUrl}/_matrix/client/v3/logout`, {
      method: 'POST',
      headers: { authorization: `Bearer ${accessToken}` },
    }),
  );

const loadLogin = () => loadOrRenew(() => import('../session/connection/login'));

export async function register(typed: string, password: string): Promise<Credentials> {
  const nick = typed.trim().toLowerCase();
  const refusal = nickError(nick);
  if (refusal) throw new Error(refusal);
  const [entry, session] = await Promise.all([escolherEntrada(HOMESERVERS), loadLogin()]);
  return session.register(entry, nick, password, DEVICE_NAME);
}

/** Signs in with the password; `needsCode` tells that the account wants its two-step code before anything else. */
export async function signIn(nick: string, password: string): Promise<{ creds: Credentials; needsCode: boolean }> {
  const [entry, session] = await Promise.all([escolherEntrada(HOMESERVERS), loadLogin()]);
  const creds = await session.login(entry, nick.trim().toLowerCase(), password, DEVICE_NAME);
  try {
    return { creds, needsCode: await secondFactorOf(creds).exigido(localpart(creds.userId)) };
  } catch (failure) {
    endSignIn(creds);
    throw failure;
  }
}

/** What M_FORBIDDEN means for each way to sign in. */
const FORBIDDEN = {
  login: 'Apelido ou senha não conferem.',
  register: 'Este servidor não está aceitando contas novas.',
  provider: 'O acesso pelo provedor venceu. Tente entrar de novo.',
};

const REFUSALS = new Map([
  ['M_USER_IN_USE', 'Esse apelido já tem dono.'],
  ['M_EXCLUSIVE', 'Esse apelido é reservado.'],
  ['M_INVALID_USERNAME', 'Use letras minúsculas, números, ponto, hífen ou _.'],
  ['M_WEAK_PASSWORD', 'Senha fraca: use pelo menos 8 caracteres.'],
  ['M_LIMIT_EXCEEDED', 'Muitas tentativas. Espere um pouco.'],
  ['M_USER_DEACTIVATED', 'Esta conta foi desativada.'],
  ['M_USER_LOCKED', 'Esta conta está bloqueada.'],
]);

/** The error message for a failed sign-in or registration. */
export function explain(error: unknown, way: keyof typeof FORBIDDEN = 'login'): string {
  const code = text(record(error).errcode) || text(record(record(error).data).errcode);
  const known = code === 'M_FORBIDDEN' ? FORBIDDEN[way] : REFUSALS.get(code);
  if (known) return known;
  return isNetworkError(error) ? `Sem conexão com ${HOMESERVER}.` : refusalOf(error, 'Não deu certo.');
}

/** The same for a sign-in through a provider. */
export const explainSso = (error: unknown): string => explain(error, 'provider');
