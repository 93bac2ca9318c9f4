// Dormant: checks and texts for developers who register an OAuth client, which no screen offers yet.

import { toBase64Url } from '../base/bytes';
import { letters, parseUrl, squeeze } from '../base/strings';
import { sha256Hex } from '../text/digest';
import { expandScopes, SCOPE_SEND_AS_BOT } from './oauthScopes';

export const OAUTH_MAX_CLIENTS = 20;
export const OAUTH_MAX_REDIRECTS = 5;

/** An OAuth client, as a developer registers it. */
export interface OAuthClientInput {
  name: string;
  description?: string;
  homepage?: string;
  redirect_uris: string[];
  /** Scope ids or aliases. */
  scopes: string[];
  /** The developer's own app whose bot sends the messages. */
  app_id?: string;
}

/** Loopback addresses, the only ones that plain http may redirect to: it never leaves the machine. */
const LOCAL_HOST = /^(localhost|\[::1\]|127(\.\d+){3})$/;
const PRIVATE_SCHEME = /^[a-z][a-z\d+-]*(\.[a-z\d+-]+)+:$/;

/** Validates a redirect URI: why it is refused, or null. */
export function redirectUriError(uri: string): string | null {
  const address = uri.trim();
  if (!address) return 'Informe o endereço de volta.';
  if (address.length > 512) return 'Endereço de volta grande demais (até 512 letras).';
  if (address.includes('#')) return 'O endereço de volta não pode ter # (fragmento).';
  const url = parseUrl(address);
  // Checked before any error that quotes the address, which may hold a password.
  if (url ? url.username || url.password : address.includes('@')) {
    return 'O endereço de volta não pode ter usuário ou senha.';
  }
  if (!url) return `Endereço de volta inválido: ${address}`;
  if (url.protocol === 'https:') return null;
  if (url.protocol === 'http:') {
    return LOCAL_HOST.test(url.hostname) ? null : `http só em 127.0.0.1 ou localhost; use https: ${address}`;
  }
  return PRIVATE_SCHEME.test(url.protocol)
    ? null
    : `Use https, http://127.0.0.1 ou um esquema próprio com ponto (com.exemplo.app:/volta): ${address}`;
}

export function clientInputError(input: OAuthClientInput): string | null {
  const name = squeeze(input.name);
  const homepage = input.homepage?.trim();
  const redirects = input.redirect_uris.map((uri) => uri.trim()).filter(Boolean);
  const scopes = expandScopes(input.scopes);
  if (letters(name) < 2 || letters(name) > 60) return 'Dê um nome de 2 a 60 letras.';
  if (/vorla/i.test(name)) return 'O nome não pode usar "Vorla" (a pessoa acharia que o app é nosso).';
  if ((input.description?.trim() ?? '').length > 300) return 'Descrição de até 300 letras.';
  if (homepage && !/^https:\/\/[^/]/.test(homepage)) return 'A página do app precisa ser https.';
  if (!redirects.length || redirects.length > OAUTH_MAX_REDIRECTS) return 'Cadastre de 1 a 5 endereços de volta.';
  const refused = redirects.map(redirectUriError).find(Boolean);
  if (refused) return refused;
  if (!scopes.length) return 'Escolha pelo menos um escopo.';
  if (scopes.includes(SCOPE_SEND_AS_BOT) && !input.app_id) {
    return 'Para mandar mensagens, ligue o cliente a um app seu com bot.';
  }
  return null;
}

/** Parses the redirect URIs of a text area, one a line. */
export const redirectLines = (text: string): string[] => [
  ...new Set(
    text
      .split(/\r?\n/)
      .map((line) => line.trim())
      .filter(Boolean),
  ),
];

/** An example of an authorization request; the values in capitals are placeholders. */
export const authorizeUrlExample = (
  origin: string,
  client: { client_id: string; redirect_uris: string[]; scopes: string[] },
): string =>
  `${origin.replace(/\/$/, '')}/oauth/authorize?${new URLSearchParams({
    response_type: 'code',
    client_id: client.client_id,
    redirect_uri: client.redirect_uris[0] ?? '',
    scope: client.scopes.join(' '),
    state: 'ESTADO_ALEATORIO',
    code_challenge: 'DESAFIO_S256',
    code_challenge_method: 'S256',
  })}`;

/** The S256 code challenge of PKCE (RFC 7636). */
export const pkceChallenge = (verifier: string): string => {
  const digest = sha256Hex(verifier).match(/../g) ?? [];
  return toBase64Url(Uint8Array.from(digest, (pair) => Number.parseInt(pair, 16)));
};

const AUDIT_LABELS = new Map([
  ['autorizou', 'autorizou'],
  ['negou', 'negou o acesso'],
  ['token', 'trocou o código por token'],
  ['pessoa_revogou', 'tirou o acesso'],
  ['revogou_token', 'o app revogou um token'],
  ['codigo_repetido', 'código usado duas vezes (tokens derrubados)'],
  ['renovacao_repetida', 'renovação repetida (tokens derrubados)'],
  ['escopo_negado', 'chamada sem o escopo'],
  ['limite_de_taxa', 'passou do limite de pedidos'],
  ['bloqueado_familia', 'esperando o responsável'],
  ['mensagem_pelo_bot', 'mensagem pelo bot'],
  ['lembrete_criado', 'lembrete criado'],
  ['cliente_criado', 'cliente cadastrado'],
  ['cliente_alterado', 'cliente alterado'],
  ['segredo_trocado', 'segredo trocado'],
  ['cliente_apagado', 'cliente apagado'],
  ['revisado', 'revisão da equipe'],
  ['voltou_para_revisao', 'voltou para a revisão da equipe'],
  ['canal_negado', 'o bot tentou um canal não liberado'],
]);

export interface OAuthAuditEntry {
  action: string;
  user?: string;
  detail?: string;
}

/** The detail of a "token" entry says nothing to a person. */
export const oauthAuditText = ({ action, user, detail }: OAuthAuditEntry): string =>
  (user ? `${user} ` : '') +
  (AUDIT_LABELS.get(action) ?? action) +
  (detail && action !== 'token' ? ` · ${detail}` : '');
