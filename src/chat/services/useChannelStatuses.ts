import type { AppContext } from '../../app/context';
import { keptWith } from '../../base/keptWith';
import type { ChatSession } from '../../session/ChatSession';
import { type ChannelStatus, channelStatuses } from '../../social/posts';
import { useFeed } from '../../social/services/useFeed';

/** By channel, the time of the latest post that the user has looked at. */
const statusSeen = keptWith((_: ChatSession) => new Map<string, number>());

export const markStatusSeen = (session: ChatSession, { roomId, latest }: ChannelStatus) =>
  statusSeen(session).set(roomId, latest);

/** The new posts of the channels, kept up to date with the feed. */
export function useChannelStatuses(app: AppContext, roomIds: string[]): ChannelStatus[] {
  const { posts, now } = useFeed(app);
  return channelStatuses(posts, roomIds, now, (roomId) => statusSeen(app.session).get(roomId) ?? 0);
}
