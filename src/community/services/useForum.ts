import { useEffect, useEffectEvent, useState } from 'react';
import type { AppContext } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import { type ForumTopic, forumUnread } from '../forum';
import { markRoomSeen, roomSinceOf, syncForumVisto, topicSeenOf } from './forumSeen';
import { useCommunity } from './useCommunity';

const POLL_MS = 15_000;

/** A channel's topics, polled; after a failed load the last ones stay. */
export const useForum = (session: ChatSession, roomId: string) =>
  useCommunity((depth) => session.forum(roomId, depth), POLL_MS, 'não deu para carregar o fórum', roomId);

/**
 * Returns a function that tells whether a topic is unread. Leaving the screen marks the whole forum as seen, if
 * `wasSeen` agrees.
 */
export function useUnread({ session, api }: AppContext, roomId: string, wasSeen: () => boolean) {
  // The topics' own marks are no React state: a new object after each sync renders the screen again with them.
  const [{ since }, setSeen] = useState(() => ({ since: roomSinceOf(roomId, session.serverNow()) }));
  const leave = useEffectEvent(() => wasSeen() && markRoomSeen(roomId, session.serverNow(), api));
  useEffect(() => {
    syncForumVisto(api, roomId).then(
      (stored) => stored && setSeen((seen) => ({ since: Math.max(seen.since, stored.since) })),
    );
    return () => void leave();
  }, [api, roomId]);
  return (topic: ForumTopic): boolean => forumUnread(topic, since, topicSeenOf(topic.id), session.userId);
}
