// Dormant: a list of servers that the user keeps, and the windows of one of them.

import { isText, list, parseJson, record, texts } from '../base/json';
import type { IrcSecrets } from './client';
import type { IrcClientState } from './clientState';
import { canalValido, nickValido } from './codec';
import { type IrcServerEntry, isChannel } from './partnerNetwork';

/**
 * Entries are judged one by one: a missing or mistyped field drops that server, and the others
 * stay.
 */
export const parseServidores = (stored?: string | null): IrcServerEntry[] =>
  list(parseJson(stored ?? '')).flatMap((entry) => {
    const { id, redeId, nome, host, porta, tls, nick, autoJoin } = record(entry);
    if (!isText(id) || !isText(redeId) || !isText(nome) || !isText(host) || !isText(nick)) return [];
    if (typeof porta !== 'number' || typeof tls !== 'boolean' || !nickValido(nick)) return [];
    // More lenient than the checks above: a bad channel name is dropped alone, and its server is
    // kept.
    return { id, redeId, nome, host, porta, tls, nick, autoJoin: texts(autoJoin).filter(canalValido) };
  });

/**
 * The array is the list of keys that `JSON.stringify` writes, so any other field of an entry is
 * not stored. A new field must be added here and in `parseServidores`.
 */
export const serializaServidores = (servers: readonly IrcServerEntry[]): string =>
  JSON.stringify(servers, ['id', 'redeId', 'nome', 'host', 'porta', 'tls', 'nick', 'autoJoin']);

/**
 * The padding keeps six characters when the random fraction is short: 0.5 is "0.i" in base 36,
 * which gives "i00000".
 */
export const novoIdServidor = (): string =>
  `s${Date.now().toString(36)}${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;

export function parseSegredos(stored?: string | null): IrcSecrets {
  const { senha, sasl } = record(parseJson(stored ?? ''));
  const { usuario, senha: saslPassword } = record(sasl);
  // Spreading a falsy value adds no key, so an unusable secret is absent rather than `undefined`.
  // SASL needs both of its parts.
  return {
    ...(isText(senha) && senha && { senha }),
    ...(isText(usuario) && isText(saslPassword) && { sasl: { usuario, senha: saslPassword } }),
  };
}

const group = (name: string): number => (name ? (isChannel(name) ? 1 : 2) : 0);

/** In order: the server, the channels, the private talks. */
export const janelasOrdenadas = ({ janelas }: IrcClientState): { nome: string; titulo: string; naoLidas: number }[] =>
  [...janelas.values()]
    .map(({ nome, naoLidas }) => ({ nome, titulo: nome || 'Servidor', naoLidas }))
    .sort((a, b) => group(a.nome) - group(b.nome) || a.nome.localeCompare(b.nome, 'pt-BR'));
