import { useEffect } from 'react';
import type { AppContext } from '../../app/context';
import { useCell } from '../../ui/useCell';
import { useEvery } from '../../ui/useEvery';
import { useSession } from '../../ui/useSession';
import { type Feed, type FeedState, feedOf, showFeed } from './feeds';

export const FEED_REFRESH_MS = 60_000;

type FreshFeed = FeedState & Pick<Feed, 'reload'>;

/** The posts of one tab, with a tag or without: the cached list at once, then polled for as long as it shows. */
export function useTabFeed(app: AppContext, tab: string, tag: string): FreshFeed {
  const { session } = app;
  const feed = feedOf(app, tab, tag);
  const blocked = useSession(session, (of) => of.blockedUsers());
  // Before the first request: dropping posts invalidates the requests in flight.
  useEffect(() => feed.dropAuthors(blocked), [feed, blocked]);
  useEvery(FEED_REFRESH_MS, feed.reload, feed);
  useEffect(() => showFeed(session, feed), [session, feed]);
  return { ...useCell(feed.state), reload: feed.reload };
}

/** What the user's people and channels published. */
export const useFeed = (app: AppContext): FreshFeed => useTabFeed(app, '', '');
