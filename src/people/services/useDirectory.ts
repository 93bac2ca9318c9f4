import type { AppContext } from '../../app/context';
import { useAnswer } from '../../ui/useAnswer';

/** The public channels, read once, and what the product knows of them; where that does not come they go without. */
export function useDirectory({ session, api }: Pick<AppContext, 'session' | 'api'>) {
  const directory = useAnswer(() => session.publicChannels(), true, 'Não deu para buscar agora.');
  const { value: channels, error, load } = directory;
  const rooms = channels?.map(({ roomId }) => roomId) ?? [];
  return {
    channels,
    error,
    load,
    covers: useAnswer(() => api.covers(rooms), rooms.length > 0).value ?? {},
    meta: useAnswer(() => api.channelDiscovery(rooms), rooms.length > 0).value ?? {},
    // These are asked for again when another try brings the directory.
    news: useAnswer(() => api.newsChannels(), !error).value,
    featured: useAnswer(() => api.featuredChannels(), !error).value,
    following: useAnswer(() => api.follows(), !error).value?.following,
  };
}
