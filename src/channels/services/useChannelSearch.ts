/*
 * Turns typed text and the chips into the channel list to show. The text becomes a search term;
 * the debounced search or the user's own channels give the results, which shownChannels then
 * narrows. Details and the age limit are fetched by effects that depend on those results and come
 * back as state, so a list can appear first without them and is then worked out again.
 */
import { useEffect, useMemo } from 'react';
import { MIN_AGE, maxChannelAge } from '../../account/age';
import type { AppContext } from '../../app/context';
import { refusalOf } from '../../base/failures';
import { ignore } from '../../base/ignore';
import { useSearch } from '../../people/services/useSearch';
import type { PublicChannel } from '../../session/rooms/joining';
import { useVisitState } from '../../ui/useKept';
import { useSession } from '../../ui/useSession';
import { CHANNEL_SEARCH_DEBOUNCE_MS, type ChannelChips, channelSearchTerm, shownChannels } from '../channelSearch';
import { type ChannelMeta, channelListMatch } from '../discovery';
import { findChannels, ownChannels, withOwn } from './findChannels';
import { useJoinedRooms } from './useJoinedRooms';

/** The channels for a text and the chips; while a new text is searched for, the results of the last one stay. */
export function useChannelSearch({ session, api }: AppContext, typed: string, chips: ChannelChips) {
  const term = channelSearchTerm(typed);
  const find = (wanted: string) => findChannels({ session, api }, wanted);
  const { value, last, error, load } = useSearch(term, CHANNEL_SEARCH_DEBOUNCE_MS, find, explain);
  const own = useSession(session, ownChannels);
  const joined = useJoinedRooms(session);
  const { mine } = chips;

  const [meta, setMeta] = useVisitState<Record<string, ChannelMeta>>('meta', {});
  const results = useMemo(() => {
    if (!mine) return last;
    const described = (one: PublicChannel) => ({ ...one, invite: false, minAge: meta[one.roomId]?.minAge });
    // Before the first sync `own` is undefined, and so are the results: the list counts as not
    // known yet, not as empty.
    const matching = own?.filter((one) => channelListMatch(term, one)).map(described);
    // The own channels show at once, but that there are none is known only after the search.
    return matching && (value || matching.length) ? withOwn(value ?? [], matching) : undefined;
  }, [own, mine, term, value, last, meta]);
  // Sorted, since each message changes the order of the own channels.
  const rooms = results
    ?.map(({ roomId }) => roomId)
    .toSorted()
    .join();
  // The ids are one joined string, so a new array with the same ids starts no request. The cleanup
  // keeps a late answer for a former list from replacing newer details.
  useEffect(() => {
    if (!rooms) return;
    let isCurrent = true;
    ignore(api.channelDiscovery(rooms.split(',')).then((known) => isCurrent && setMeta(known)));
    return () => {
      isCurrent = false;
    };
  }, [api, rooms, setMeta]);

  const [ageLimit, setAgeLimit] = useVisitState<number | undefined>('age limit', undefined);
  const channels = results && shownChannels(results, chips, { meta, joined, ageLimit });
  // The 0 keeps an empty list from giving -Infinity. An age in the channel itself wins over the
  // one in the details.
  const highestAge = Math.max(0, ...(channels ?? []).map(({ roomId, minAge }) => minAge ?? meta[roomId]?.minAge ?? 0));
  const lacksLimit = ageLimit === undefined && (chips.myAge || highestAge > MIN_AGE);
  // A failed request still sets a limit, the one for an unknown age; left undefined, it would stay
  // lacking.
  useEffect(() => {
    if (lacksLimit)
      api
        .myAge()
        .then(maxChannelAge, () => maxChannelAge())
        .then(setAgeLimit);
  }, [api, lacksLimit, setAgeLimit]);

  const allSuit = ageLimit === undefined || highestAge <= ageLimit;
  // A failed search is reported only when there is no channel to show.
  return { channels, allSuit, meta, joined, error: channels?.length ? '' : error, load };
}

const explain = (failure: unknown): string => refusalOf(failure, 'Não deu para buscar agora.');
