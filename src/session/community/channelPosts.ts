import { addListener } from '../../base/listeners';
import { members } from '../members';

type PostListener = (roomId: string, postId: string) => void;

export const channelPostsState = () => ({
  channelPostListeners: new Set<PostListener>(),
});

export const channelPosts = members({
  /** Subscribes to the posts that channels publish while the app runs; the returned function unsubscribes. */
  onChannelPost(listener: PostListener): () => void {
    return addListener(this.channelPostListeners, listener);
  },

  announceChannelPost(roomId: string, postId: string): void {
    for (const listener of this.channelPostListeners) listener(roomId, postId);
  },
});
