import { useEffect, useReducer } from 'react';
import type { AppContext } from '../../app/context';
import type { PublicChannel } from '../../session/rooms/joining';
import { refusalText } from '../../ui/useAction';
import type { ChannelMeta } from '../discovery';

interface Directory {
  /** Undefined until the directory has answered. */
  channels?: PublicChannel[];
  error: string;
  /** By room id, like `meta`. */
  covers: Record<string, string>;
  meta: Record<string, ChannelMeta>;
  news: string[];
  featured: string[];
}

const UNKNOWN: Directory = { error: '', covers: {}, meta: {}, news: [], featured: [] };

/** The public channels, read once, and what the product knows of them; where that does not come they go without. */
export function useDirectory({ session, api }: Pick<AppContext, 'session' | 'api'>): Directory {
  const [directory, learn] = useReducer(
    (known: Directory, more: Partial<Directory>) => ({ ...known, ...more }),
    UNKNOWN,
  );
  useEffect(() => {
    let isShown = true;
    const keep = (more: Partial<Directory>) => isShown && learn(more);
    const ignored = () => {};
    session.publicChannels().then(
      (channels) => {
        keep({ channels, error: '' });
        const rooms = channels.map(({ roomId }) => roomId);
        api.covers(rooms).then((covers) => keep({ covers }), ignored);
        api.channelDiscovery(rooms).then((meta) => keep({ meta }), ignored);
      },
      (failure) => keep({ error: refusalText(failure) || 'Não deu para buscar agora.' }),
    );
    api.newsChannels().then((news) => keep({ news }), ignored);
    api.featuredChannels().then((featured) => keep({ featured }), ignored);
    return () => {
      isShown = false;
    };
  }, [session, api]);
  return directory;
}
