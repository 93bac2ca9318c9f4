import { useEffect, useEffectEvent } from 'react';
import type { AppContext } from '../../app/context';
import { keptWith } from '../../base/keptWith';
import type { ChatSession } from '../../session/ChatSession';
import { type ChannelStatus, channelStatuses } from '../../social/posts';
import { useAnswer } from '../../ui/useAnswer';
import { useEvery } from '../../ui/useEvery';

const FEED_MS = 60_000;

/** When the posts of a channel were last looked at. */
const seenIn = keptWith((_: ChatSession) => new Map<string, number>());

export const markStatusSeen = (session: ChatSession, { roomId, latest }: ChannelStatus) =>
  seenIn(session).set(roomId, latest);

/** What is new in the channels, kept up to date with the feed. */
export function useChannelStatuses({ api, session }: AppContext, roomIds: string[]): ChannelStatus[] {
  const { value: posts = [], load } = useAnswer(() => api.feed(), false);
  useEvery(FEED_MS, load);
  const again = useEffectEvent(load);
  useEffect(() => session.onChannelPost(() => again()), [session]);
  return channelStatuses(posts, roomIds, Date.now(), (roomId) => seenIn(session).get(roomId) ?? 0);
}
