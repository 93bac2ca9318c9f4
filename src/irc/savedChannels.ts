/*
 * Reads the saved partner channels, merges them with the account's and groups them by network for
 * the account's preferences. A channel is identified by its network id and name together, and
 * entries that don't fit are dropped rather than reported.
 */
import type { PartnerPrefs } from '../api/partnerNetworks';
import { asText, list, parseJson, record } from '../base/json';
import { isChannel, type SavedPartnerChannel } from './partnerNetwork';

export const sameChannel = (a: SavedPartnerChannel, b: SavedPartnerChannel): boolean =>
  a.redeId === b.redeId && a.nome === b.nome;

export const parseGuardadas = (stored?: string | null): SavedPartnerChannel[] =>
  list(parseJson(stored ?? '')).flatMap((entry) => {
    // An entry that lacks either string is left out: flatMap flattens the empty array away.
    const { redeId, nome } = record(entry);
    return typeof redeId === 'string' && typeof nome === 'string' ? { redeId, nome } : [];
  });

/** Merges the device's channels with those that only the account knows. */
export function mesclaGuardadas(saved: readonly SavedPartnerChannel[], byNetwork?: unknown): SavedPartnerChannel[] {
  // A copy, as saved is read-only; its entries stay first.
  const merged = [...saved];
  for (const [redeId, names] of Object.entries(record(byNetwork))) {
    for (const name of list(names)) {
      // Lower case comes before the comparison, so "#Jogos" from the account adds nothing if
      // "#jogos" is saved.
      const entry = { redeId, nome: asText(name).toLowerCase() };
      if (isChannel(entry.nome) && !merged.some((one) => sameChannel(one, entry))) merged.push(entry);
    }
  }
  return merged;
}

export function canaisDe(saved: readonly SavedPartnerChannel[]): PartnerPrefs['canais'] {
  const byNetwork = new Map<string, string[]>();
  for (const { redeId, nome } of saved)
    if (isChannel(nome)) byNetwork.set(redeId, [...(byNetwork.get(redeId) ?? []), nome]);
  return Object.fromEntries(byNetwork);
}
