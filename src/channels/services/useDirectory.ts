import type { AppContext } from '../../app/context';
import { useAnswer } from '../../ui/useAnswer';
import { useSession } from '../../ui/useSession';
import type { DiscoverFilter } from '../discovery';
import { ownChannels, withOwn } from './findChannels';

/** The public channels, loaded once, or those that the user is in, and what the product API knows of them. */
export function useDirectory(
  { session, api }: Pick<AppContext, 'session' | 'api'>,
  tab: DiscoverFilter,
  isAdult: boolean,
) {
  const directory = useAnswer(() => session.publicChannels(), true, 'Não deu para buscar agora.');
  const own = useSession(session, ownChannels);
  const all = withOwn(directory.value ?? [], own ?? []);
  // Sorted, since each message changes the order of the own channels.
  const rooms = all.map(({ roomId }) => roomId).toSorted();
  // Not before the directory is there: details of the own channels alone would pass for those of all.
  const about = !!directory.value && rooms.join();
  const details = useAnswer(() => api.channelDiscovery(rooms), about);
  const covers = useAnswer(() => api.covers(rooms), about);
  // Reloaded when a retry brings the directory.
  const news = useAnswer(() => api.newsChannels(), !directory.error);
  const featured = useAnswer(() => api.featuredChannels(), !directory.error);
  const follows = useAnswer(() => api.follows(), !directory.error);

  const isOwn = tab === 'seus';
  // Only the details tell which channels are for adults.
  const isRated = isAdult || !rooms.length || !!details.value;
  const listed = isOwn ? own && all : isRated ? directory.value : undefined;
  const chosen = tab === 'novidades' ? [news] : tab === 'destaques' ? [featured] : [];
  const needed = [directory, ...chosen, ...(isOwn || isRated ? [] : [details])];
  const failed = needed.filter(({ error }) => error);
  return {
    channels: listed ?? [],
    /** Whether some are still on their way. */
    isWaiting: !failed.length && !(listed && needed.every(({ value }) => value)),
    error: failed[0]?.error ?? '',
    load: () => Promise.all(failed.map(({ load }) => load())),
    covers: covers.value ?? {},
    meta: details.value ?? {},
    news: news.value,
    featured: featured.value,
    following: follows.value?.following,
  };
}
