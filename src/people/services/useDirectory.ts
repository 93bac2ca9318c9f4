import { useMemo } from 'react';
import { type AppContext, useSession } from '../../app/context';
import type { DiscoverFilter } from '../../channels/discover';
import { useAnswer } from '../../ui/useAnswer';
import { CHANNEL_SEARCH_DEBOUNCE_MS, channelSearchTerm, withPeople } from '../channelSearch';
import { findChannels } from './findChannels';
import { useSearch } from './useSearch';

const explain = () => 'Não deu para buscar agora.';

/**
 * The largest public channels with those that a typed text finds, or the user's own, and what the product knows of
 * them; where that does not come they go without.
 */
export function useDirectory(app: Pick<AppContext, 'session' | 'api'>, typed: string, tab: DiscoverFilter) {
  const { session, api } = app;
  const isOwn = tab === 'seus';
  const term = channelSearchTerm(typed);
  const largest = useAnswer(() => findChannels(app, ''), true, explain());
  const find = (wanted: string) => findChannels(app, wanted);
  const search = useSearch(term || null, CHANNEL_SEARCH_DEBOUNCE_MS, find, explain);
  const found = term ? search.last : undefined;
  const own = useSession(session, (of) => of.ownChannels());

  const channels = useMemo(
    () => (isOwn ? own : [...(largest.value ?? []), ...(found ?? [])]),
    [isOwn, own, largest.value, found],
  );
  const rooms = [...new Set(channels.map(({ roomId }) => roomId))];
  const meta = useAnswer(() => api.channelDiscovery(rooms), rooms.join()).value;
  // These are asked for again when another try brings the directory.
  const news = useAnswer(() => api.newsChannels(), !largest.error);
  const featured = useAnswer(() => api.featuredChannels(), !largest.error);
  const lists: Partial<Record<DiscoverFilter, typeof news>> = { novidades: news, destaques: featured };
  const chosen = lists[tab];
  const isWaiting = !largest.value || (!!term && !search.value) || (chosen && !chosen.value);
  const error = largest.error || (term && search.error) || chosen?.error;
  return {
    channels: useMemo(() => withPeople(channels, meta), [channels, meta]),
    /** Whether some are still on their way. */
    isWaiting: !isOwn && !!isWaiting && !error,
    error: isOwn ? '' : error,
    load: () => Promise.all([largest.load(), search.load(), news.load(), featured.load()]),
    covers: useAnswer(() => api.covers(rooms), rooms.join()).value ?? {},
    meta: meta ?? {},
    news: news.value,
    featured: featured.value,
    following: useAnswer(() => api.follows(), !largest.error).value?.following,
  };
}
