import type { AppContext } from '../../app/context';
import { DAY } from '../../base/calendar';
import { cell } from '../../base/cell';
import { refusalOf } from '../../base/failures';
import { keptWith } from '../../base/keptWith';
import { questions } from '../../base/promises';
import { share } from '../../base/share';
import type { ChatSession } from '../../session/ChatSession';
import { liveScheduled, postAlive, type SocialPost } from '../posts';
import { clockTexts, withoutPost } from '../postView';
import { learnMarks } from './postMarks';

type Account = Pick<AppContext, 'session' | 'api'>;
type Filter = { tab?: string; tag?: string };

export interface FeedState {
  posts: SocialPost[];
  /** The first request has settled, with a list or with an error. */
  loaded: boolean;
  /** Why there is no list yet. */
  error: string;
  /** The server's time at the last response that changed what shows; relative times count from it. */
  now: number;
}

/** Everything about a post that depends on the clock, as a key to compare. */
const at = (post: SocialPost, now: number): string =>
  [clockTexts(post, now), postAlive(post, now), liveScheduled(post, now), post.created + DAY > now].join();

/** The cached posts of one tab and tag. A post that did not change keeps its identity, which spares a redraw. */
export class Feed {
  readonly state = cell<FeedState>({ posts: [], loaded: false, error: '', now: 0 });
  private questions = questions();
  private account: Account;
  private filter: Filter;

  constructor(account: Account, filter: Filter) {
    this.account = account;
    this.filter = filter;
  }

  /**
   * Resolves to false when it fails, and never rejects. A stale response, which comes after that to a later request, is
   * dropped.
   */
  readonly reload = async (): Promise<boolean> => {
    const { api, session } = this.account;
    const [isNewest, askedAt] = [this.questions.ask(), Date.now()];
    try {
      const answer = await api.feed(undefined, this.filter);
      if (!isNewest()) return true;
      const posts = share(this.state.get().posts, answer);
      learnMarks(api, posts, askedAt);
      const [before, now] = [this.state.get(), session.serverNow()];
      const isNews =
        !before.now || posts !== before.posts || posts.some((post) => at(post, now) !== at(post, before.now));
      if (isNews) this.state.set({ posts, loaded: true, error: '', now });
      return true;
    } catch (failure) {
      const error = refusalOf(failure, 'não deu para carregar');
      if (!this.state.get().now) this.state.set({ ...this.state.get(), loaded: true, error });
      return false;
    }
  };

  /** Takes out what these people published, also where others quote it. */
  dropAuthors(userIds: string[]): void {
    for (const post of this.state.get().posts.flatMap((listed) => [listed, listed.quoted]))
      if (post && userIds.includes(post.author)) this.drop(post.id);
  }

  /** Removes a post, and invalidates the requests in flight: their responses may still hold it. */
  drop(postId: string): void {
    const state = this.state.get();
    if (!state.now) return;
    this.questions.void();
    const posts = share(state.posts, withoutPost(state.posts, postId));
    // A post that quoted it is a new object now, but its marks are no fresher: a timestamp of 0 keeps them from
    // counting as news.
    learnMarks(this.account.api, posts, 0);
    this.state.set({ ...state, posts });
  }
}

const feedsOf = keptWith((_: ChatSession) => new Map<string, Feed>());

/** Without a tab, the main feed. */
export function feedOf({ session, api }: Account, tab = '', tag = ''): Feed {
  const [feeds, key] = [feedsOf(session), `${tab}:${tag}`];
  if (!feeds.has(key)) feeds.set(key, new Feed({ session, api }, { tab: tab || undefined, tag: tag || undefined }));
  return feeds.get(key)!;
}

const shownIn = keptWith((_: ChatSession) => new Set<Feed>());

/** Marks a feed as visible, and reloads it when the user or a channel publishes. Returns what unsubscribes it. */
export function showFeed(session: ChatSession, feed: Feed): () => void {
  const stop = session.onChannelPost(feed.reload);
  shownIn(session).add(feed);
  return () => {
    stop();
    shownIn(session).delete(feed);
  };
}

/**
 * Reloads the feeds that are visible by now, wherever the user was when the change began. The others load when they
 * show again.
 */
export const reloadFeeds = (session: ChatSession) => Promise.all([...shownIn(session)].map((feed) => feed.reload()));

/** Removes a deleted post from every cached feed. */
export function forgetPost(session: ChatSession, postId: string): void {
  for (const feed of feedsOf(session).values()) feed.drop(postId);
}
