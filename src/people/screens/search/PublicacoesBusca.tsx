/*
 * Searches posts of public channels by their text. One api.searchPosts call answers a query, so
 * there are no later steps for `isCurrent` to stop.
 */
import { useCallback } from 'react';
import type { AppContext } from '../../../app/context';
import type { SocialPost } from '../../../social/posts';
import { PostCard } from '../../../social/screens/PostCard';
import { openPost } from '../../../social/services/postMenuItems';
import { ContentSearch } from './ContentSearch';

export function PublicacoesBusca({ app }: { app: AppContext }) {
  // Stays the same function while `app` does; a card gets it both for opening and for its menu.
  const open = useCallback((post: SocialPost) => openPost(app, post), [app]);
  return (
    <ContentSearch
      label="Texto da publicação"
      hint="Procure publicações de canais públicos pelo texto."
      nothing="Nenhuma publicação de canal público com "
      find={(query) => app.api.searchPosts(query)}
      keyExtractor={({ id }) => id}
      initialNumToRender={6}
      renderItem={({ item }) => <PostCard app={app} post={item} onOpen={open} onMenu={open} />}
    />
  );
}
