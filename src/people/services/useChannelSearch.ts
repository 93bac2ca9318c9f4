/*
 * Merges the channels that the session and the product API find for a text, and filters them by
 * the chips. Details of the found channels are fetched once the list is there, and the filter then
 * runs again with them. The user's age limit is asked for only when a chip or a shown channel
 * calls for it.
 */
import { useEffect } from 'react';
import { MIN_AGE } from '../../app/age';
import { type AppContext, useSession } from '../../app/context';
import { ignore } from '../../base/ignore';
import { refusalText } from '../../ui/useAction';
import { useVisitState } from '../../ui/useKept';
import {
  CHANNEL_SEARCH_DEBOUNCE_MS,
  type ChannelChips,
  channelSearchTerm,
  merge,
  shownChannels,
} from '../channelSearch';
import { type ChannelMeta, maxChannelAge } from '../discovery';
import { useSearch } from './useSearch';

/** The channels for a text and the chips; while a new text is asked for, those of the last one stay. */
export function useChannelSearch({ session, api }: AppContext, typed: string, chips: ChannelChips) {
  // A failing product API counts as no channels; a failing session search rejects the whole and
  // ends in `explain`.
  const find = async (term: string) =>
    merge(...(await Promise.all([session.publicChannels(term), api.channels(term).catch(() => [])])));
  const { last, error, load } = useSearch(channelSearchTerm(typed), CHANNEL_SEARCH_DEBOUNCE_MS, find, explain);

  const [meta, setMeta] = useVisitState<Record<string, ChannelMeta>>('meta', {});
  useEffect(() => {
    if (!last?.length) return;
    // `setMeta` replaces the whole record, so a late answer about an earlier list must not land on
    // a newer one.
    let isCurrent = true;
    ignore(api.channelDiscovery(last.map(({ roomId }) => roomId)).then((known) => isCurrent && setMeta(known)));
    return () => {
      isCurrent = false;
    };
  }, [api, last, setMeta]);

  const [ageLimit, setAgeLimit] = useVisitState<number | undefined>('age limit', undefined);
  const joined = new Set(useSession(session, (of) => of.rooms()).map(({ id }) => id));
  const channels = last && shownChannels(last, chips, { meta, joined, ageLimit });
  // The 0 keeps an empty list from giving -Infinity, and a channel's own `minAge` goes before the
  // one in `meta`.
  const highestAge = Math.max(0, ...(channels ?? []).map(({ roomId, minAge }) => minAge ?? meta[roomId]?.minAge ?? 0));
  const lacksLimit = ageLimit === undefined && (chips.myAge || highestAge > MIN_AGE);
  useEffect(() => {
    if (lacksLimit)
      api
        .myAge()
        .then(maxChannelAge, () => maxChannelAge())
        .then(setAgeLimit);
  }, [api, lacksLimit, setAgeLimit]);

  return { channels, allSuit: ageLimit === undefined || highestAge <= ageLimit, meta, joined, error, load };
}

const explain = (failure: unknown): string => refusalText(failure) || 'Não deu para buscar agora.';
