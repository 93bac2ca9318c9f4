/*
 * Builds one list of channels from independent answers: the directory, the debounced search, the
 * user's own channels and two lists that belong to tabs. The tab and the typed text choose which
 * of them go in. The ids of that list then key the requests for details and covers, and the
 * details are joined on last.
 */
import { useMemo } from 'react';
import type { AppContext } from '../../app/context';
import type { DiscoverFilter } from '../../channels/discover';
import { useAnswer } from '../../ui/useAnswer';
import { useSession } from '../../ui/useSession';
import { CHANNEL_SEARCH_DEBOUNCE_MS, channelSearchTerm, isBeyondDirectory, withPeople } from '../channelSearch';
import { findChannels, listChannels, MOST_ADDED, ownChannels } from './findChannels';
import { useSearch } from './useSearch';

const explain = () => 'Não deu para buscar agora.';

/**
 * The largest public channels with those that a typed text finds, or the user's own, and what the product API knows of
 * them. If the latter fails, the channels show without it.
 */
export function useDirectory(app: Pick<AppContext, 'session' | 'api'>, typed: string, tab: DiscoverFilter) {
  const { session, api } = app;
  const isOwn = tab === 'seus';
  const term = channelSearchTerm(typed);
  const listed = useAnswer(() => listChannels(app), true, explain());
  const find = (wanted: string) => findChannels(app, wanted);
  // An empty term becomes null, for which `useSearch` asks nothing; an empty string would be asked
  // without delay.
  const search = useSearch(term || null, CHANNEL_SEARCH_DEBOUNCE_MS, find, explain);
  // `last` may still answer the previous term, so the list doesn't empty between two searches.
  const found = term ? search.last : undefined;
  const own = useSession(session, ownChannels);

  // Reloaded when a retry brings the directory.
  const news = useAnswer(() => api.newsChannels(), !listed.error);
  const featured = useAnswer(() => api.featuredChannels(), !listed.error);
  const lists: Partial<Record<DiscoverFilter, typeof news>> = { novidades: news, destaques: featured };
  const chosen = lists[tab];

  const channels = useMemo(() => {
    if (isOwn) return own ?? [];
    // A tab without a list of its own gives an empty set, which leaves out each channel beyond the
    // directory.
    const wanted = new Set(chosen?.value?.slice(0, MOST_ADDED));
    const shown = listed.value?.filter((channel) => !isBeyondDirectory(channel) || wanted.has(channel.roomId));
    return [...(shown ?? []), ...(found ?? [])];
  }, [isOwn, own, listed.value, chosen?.value, found]);
  // A channel can be both listed and found, so its id is taken once; the joined ids stay equal
  // when only the array is new.
  const rooms = [...new Set(channels.map(({ roomId }) => roomId))];
  const meta = useAnswer(() => api.channelDiscovery(rooms), rooms.join()).value;
  // After a failed search `value` stays undefined too, so `isWaiting` below also needs `error` to
  // be empty.
  const isWaiting = !listed.value || (!!term && !search.value) || (chosen && !chosen.value);
  const error = listed.error || (term && search.error) || chosen?.error;
  return {
    channels: useMemo(() => withPeople(channels, meta), [channels, meta]),
    /** Whether some are still on their way. */
    isWaiting: isOwn ? !own : !!isWaiting && !error,
    error: isOwn ? '' : error,
    load: () => Promise.all([listed.load(), search.load(), news.load(), featured.load()]),
    covers: useAnswer(() => api.covers(rooms), rooms.join()).value ?? {},
    meta: meta ?? {},
    news: news.value,
    featured: featured.value,
    following: useAnswer(() => api.follows(), !listed.error).value?.following,
  };
}
