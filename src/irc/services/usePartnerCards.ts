/*
 * Turns the service's partner channels into cards for a search screen. The full list is sorted
 * again only when the provider or the networks change, while the search filters it at every
 * render. Each new provider also triggers a refresh of the head counts.
 */
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { NavActions } from '../../app/context';
import { ignore } from '../../base/ignore';
import { fullestFirst, type PartnerCard, type PartnerSearch, wantedCards } from '../partnerCards';
import { servicoOutrasRedes } from './ServicoOutrasRedes';
import { useOutrasRedes } from './useOutrasRedes';

/** The partner channels that a search finds, what opens one, and the refusals by room id. */
export function usePartnerCards(nav: NavActions, search: PartnerSearch) {
  const { provedor, redes } = useOutrasRedes();
  const [errors, setErrors] = useState<Record<string, string>>({});
  const all = useMemo(() => fullestFirst(provedor?.canaisParceiros() ?? [], redes), [provedor, redes]);
  useEffect(() => {
    if (provedor) ignore(servicoOutrasRedes.atualizaContagens());
  }, [provedor]);
  const open = useCallback(
    (card: PartnerCard) => {
      // Without a provider nothing happens. A refusal is kept under the card's id, so that one
      // card's error leaves the others as they are.
      const { id, erro } = provedor?.abrirCanal(card.redeId, card.canal) ?? {};
      if (erro) setErrors((before) => ({ ...before, [card.id]: erro }));
      if (id) nav.openRoom(id);
    },
    [provedor, nav],
  );
  return { cards: wantedCards(all, search), errors, open };
}
