// Dormant: the consent page of an outside app that asks for access to the account. No screen shows it yet.

import type { ConsentInfo } from '../api/oauth';

export const CONSENT_NEVER = [
  'Entrar na sua conta ou escrever como você',
  'Ler as suas conversas, diretas ou de canal',
  'Ver a sua idade, e-mail, telefone ou senha',
];

export const consentTitle = ({ client }: ConsentInfo): string => `${client.name} quer acessar a sua conta do Vorla`;

export const consentMadeBy = ({ client }: ConsentInfo): string =>
  `Feito por @${client.owner.replace(/^@/, '').replace(/:.*$/s, '')} (${
    client.verified_owner ? 'conta verificada' : 'conta não verificada pelo Vorla'
  })`;

const REQUEST_KEYS = [
  'response_type',
  'client_id',
  'redirect_uri',
  'scope',
  'state',
  'code_challenge',
  'code_challenge_method',
];

/** The OAuth authorization request in the query of the page's address; null when there is none. */
export const oauthRequestFromSearch = (search: string): string | null => {
  const given = new URLSearchParams(search);
  if (given.get('oauth') !== 'authorize' || !given.get('client_id')) return null;
  const asked = REQUEST_KEYS.flatMap((key) => {
    const value = given.get(key);
    return value === null ? [] : [[key, value]];
  });
  return new URLSearchParams(asked).toString();
};

export const searchWithoutOAuth = (search: string): string => {
  const rest = new URLSearchParams(search);
  for (const key of ['oauth', ...REQUEST_KEYS]) rest.delete(key);
  return String(rest) && `?${rest}`;
};
