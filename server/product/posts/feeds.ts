/*
 * Answers the requests for lists of posts, and a few for lists of users. Handlers that list posts
 * make a `Reader` for the account that asks and give it a test for the posts they want.
 * `reader.list` yields posts ready for the reply, while `reader.seen` yields stored ones, for
 * handlers that still have to count, sort or cut them. Those that reply with such posts pass the
 * remaining ones through `reader.shown`.
 */
import { Hono } from 'hono';
import type { SavedPage } from '../../../src/api/posts';
import { DAY } from '../../../src/base/calendar';
import { texts } from '../../../src/base/json';
import { bodyParts, type TrendItem } from '../../../src/social/feed';
import type { Account, Product } from '../product';
import { body, type Env } from '../request';
import { Reader } from './reader';
import { closeFriendsOf, type Post } from './store';

const FEED_MAX = 200;
const SAVED_PAGE_MAX = 100;
const TRENDS_MAX = 12;

/** The hashtags that the app shows as such: none from inside code. */
const tagsOf = ({ body }: Post) => new Set(bodyParts(body).flatMap((part) => (part.t === 'tag' ? part.tag : [])));

/**
 * `following` holds both channels and people. A channel post needs the reader to follow or belong
 * to the channel, and stays out of the 'following' tab; a profile post needs a friend, somebody
 * followed or the reader, and stays out of 'channels'. Without a tab both sorts pass by these
 * rules.
 */
async function isInTab(reader: Reader, me: Account, { author, room_id }: Post, tab?: string): Promise<boolean> {
  if (tab === 'for_you') return true;
  if (room_id) return tab !== 'following' && (me.following.has(room_id) || (await reader.standing(room_id)).member);
  return tab !== 'channels' && (author === me.userId || me.friends.has(author) || me.following.has(author));
}

/** Trending hashtags: those of the last day, compared with the day before. */
function trends(posts: Post[], now: number): TrendItem[] {
  // `tagsOf` gives a set, so a tag repeated within one post counts once.
  const uses = posts.flatMap((post) => [...tagsOf(post)].map((tag) => ({ tag, recent: post.created > now - DAY })));
  return Array.from(
    Map.groupBy(uses, ({ tag }) => tag),
    ([tag, all]) => {
      const count = all.filter(({ recent }) => recent).length;
      // The posts passed in reach back two days, so what isn't recent belongs to the day before.
      // With 6 uses, 4 of them recent, `before` is 2 and growth is 100 percent. With nothing
      // before, growth is null, which avoids dividing by zero.
      const before = all.length - count;
      return { tag, count, growth: before ? ((count - before) / before) * 100 : null };
    },
  )
    .filter(({ count }) => count)
    .sort((a, b) => b.count - a.count)
    .slice(0, TRENDS_MAX);
}

/** Feeds and other lists of posts, and who is verified or a close friend. */
export const feeds = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .get('/v1/feed', async (c) => {
      const { me } = c.var;
      const { kind, tab, tag } = c.req.query();
      const reader = new Reader(product, me);
      const posts = await reader.seen(
        (post) =>
          !post.parent_id &&
          (!kind || post.kind === kind) &&
          (!tag || tagsOf(post).has(tag.toLowerCase())) &&
          isInTab(reader, me, post, tab),
      );
      // Stories, notes and running lives don't count towards the limit, and are never dropped.
      let left = FEED_MAX;
      // `left` goes down only when the first two tests fail, so the 201st ordinary post is dropped
      // while a story after it stays. A live that is announced but not begun also has `ended`
      // false.
      const kept = posts.filter(({ expires, ended }) => expires || ended === false || left-- > 0);
      return c.json({ posts: await Promise.all(kept.map((post) => reader.shown(post))) });
    })
    .get('/v1/users/:user/posts', async (c) => {
      const wanted = (post: Post) => post.author === c.req.param('user') && !post.room_id && !post.parent_id;
      // Without a limit, since a profile has no pagination.
      return c.json({ posts: await new Reader(product, c.var.me).list(wanted) });
    })
    .get('/v1/channels/:room/posts', async (c) => {
      const wanted = (post: Post) => post.room_id === c.req.param('room');
      return c.json({ posts: await new Reader(product, c.var.me).list(wanted, FEED_MAX) });
    })
    .get('/v1/trending', async (c) => {
      const now = product.clock.now();
      const reader = new Reader(product, c.var.me);
      // In a channel its privacy for that kind of post decides, elsewhere the post's own audience.
      // Tags from posts for friends or members thus stay out of the trends, even for a reader who
      // may see those posts.
      const isPublic = async ({ kind, room_id, audience }: Post) =>
        (kind === 'status' || kind === 'live') &&
        (room_id ? (await reader.standing(room_id)).privacy[kind] : audience) === 'public';
      return c.json({
        trends: trends(await reader.seen((post) => post.created > now - 2 * DAY && isPublic(post)), now),
      });
    })
    .get('/v1/notes', async (c) => {
      // Without `users` the set is empty, and no notes are returned.
      const users = new Set(c.req.query('users')?.split(','));
      const notes = await new Reader(product, c.var.me).list(
        ({ kind, author }) => kind === 'note' && users.has(author),
      );
      return c.json({ notes: Object.fromEntries(notes.map((note) => [note.author, note])) });
    })
    .get('/v1/saved', async (c) => {
      const { me } = c.var;
      const reader = new Reader(product, me);
      // A missing, zero or unreadable `before` asks for the first page.
      const before = Number(c.req.query('before')) || Number.POSITIVE_INFINITY;
      // Missing or 0 gives 30, -5 gives 1 and 500 gives 100.
      const limit = Math.max(1, Math.min(Number(c.req.query('limit')) || 30, SAVED_PAGE_MAX));
      const all = (await reader.seen(({ marks }) => marks.saves.has(me.userId)))
        .map((post) => ({ post, saved_at: post.marks.saves.get(me.userId)! }))
        .filter(({ saved_at }) => saved_at < before)
        .sort((a, b) => b.saved_at - a.saved_at);
      const items = await Promise.all(
        all.slice(0, limit).map(async ({ post, saved_at }) => ({ post: await reader.shown(post), saved_at })),
      );
      // `next` is the time of the last item and serves as `before` of the following request. It is
      // left out once nothing older remains.
      return c.json({
        items,
        next: all.length > items.length ? items.at(-1)?.saved_at : undefined,
      } satisfies SavedPage);
    })

    .get('/v1/users/verified', (c) =>
      c.json({ verified: (c.req.query('ids') ?? '').split(',').filter((id) => product.accounts.get(id)?.verified) }),
    )
    .get('/v1/me/close-friends', (c) =>
      c.json({ users: [...closeFriendsOf(c.var.me)].filter((user) => c.var.me.friends.has(user)) }),
    )
    .put('/v1/me/close-friends', async (c) => {
      const { me } = c.var;
      // The body is read and filtered before the old list is cleared, so a request that fails here
      // changes nothing. Users who aren't friends are dropped without an error.
      const users = texts((await body(c)).users).filter((user) => me.friends.has(user));
      const close = closeFriendsOf(me);
      close.clear();
      // The set is refilled in place, so the request replaces the whole list rather than adding to
      // it.
      for (const user of users) close.add(user);
      return c.json({ users: [...close] });
    });
