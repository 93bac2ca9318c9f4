/*
 * Joins partner channels with their head counts and narrows them to what a search tab asks for.
 * Filtering keeps the order it is given, so the cards must be sorted beforehand.
 */
import { finds } from '../base/strings';
import type { DiscoverFilter } from '../channels/discovery';
import type { PartnerChannel, PartnerNetwork } from './partnerNetwork';

/**
 * `pessoas` is undefined when the network gives no count, which differs from 0 and sorts after it.
 */
export type PartnerCard = PartnerChannel & { pessoas?: number };

/** The channels with their people, the fullest first. */
export const fullestFirst = (channels: PartnerChannel[], networks: readonly PartnerNetwork[]): PartnerCard[] =>
  channels
    .map((channel) => ({
      ...channel,
      pessoas: networks.find(({ id }) => id === channel.redeId)?.contagens?.[channel.canal.toLowerCase()],
    }))
    .sort((a, b) => (b.pessoas ?? -1) - (a.pessoas ?? -1));

export interface PartnerSearch {
  tab: DiscoverFilter;
  q: string;
  /** The ids of the user's rooms. */
  joined: ReadonlySet<string>;
}

export function wantedCards(cards: PartnerCard[], { tab, q, joined }: PartnerSearch): PartnerCard[] {
  // A tab other than "tudo" and "seus" yields no cards.
  return cards
    .filter(({ id }) => tab === 'tudo' || (tab === 'seus' && joined.has(id)))
    .filter(({ canal, rede }) => finds(q, canal, rede));
}
