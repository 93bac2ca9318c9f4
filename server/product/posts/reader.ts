import type { Context } from 'hono';
import { canEnterMinAge } from '../../../src/account/age';
import { number } from '../../../src/base/json';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { channelSocialSettings } from '../../../src/social/channelSocial';
import type { PostPoll, SocialPost } from '../../../src/social/posts';
import { MODES_EVENT } from '../../../src/text/modesState';
import { ageOf } from '../account/age';
import { isBanned } from '../channels/admission';
import { channelState } from '../channels/channelRooms';
import { isBlockBetween, mayKnow } from '../people/people';
import type { Account, Product } from '../product';
import { type Env, Refusal } from '../request';
import { closeFriendsOf, isBareRepost, newestFirst, type Post, postsOf } from './store';

const REPLIERS_NAMED = 3;

async function standingIn(product: Product, room: string, me: Account) {
  const [settings, { membership }, modes] = await Promise.all([
    channelState(product, room, CHANNEL_EVENT),
    channelState(product, room, 'm.room.member', me.userId),
    channelState(product, room, MODES_EVENT),
  ]);
  const { band, age } = ageOf(me, product.clock.now());
  return {
    member: membership === 'join',
    // A channel whose settings can't be read is closed.
    open:
      Object.keys(settings).length > 0 &&
      canEnterMinAge(band, age, number(settings.min_age)) &&
      !isBanned(membership, modes, me.userId),
    privacy: channelSocialSettings(settings).privacy,
  };
}

export const pollFor = ({ poll, marks: { votes } }: Post, user: string): PostPoll | undefined =>
  poll && {
    options: poll.options.map((text, place) => ({
      text,
      votes: [...votes.values()].filter((v) => v === place).length,
    })),
    total: votes.size,
    mine: votes.get(user) ?? -1,
    closes: poll.closes,
  };

/** The posts as one person may see them. It caches their standing in each channel, so it serves one request only. */
export class Reader {
  private readonly product: Product;
  private readonly me: Account;
  private readonly standings = new Map<string, ReturnType<typeof standingIn>>();
  private attached?: Map<string | undefined, Post[]>;

  constructor(product: Product, me: Account) {
    this.product = product;
    this.me = me;
  }

  /** The one rule of who sees a post; every read and every action asks it. */
  async sees(post: Post | undefined): Promise<boolean> {
    const { product, me } = this;
    if (!post || (post.expires ?? Number.POSITIVE_INFINITY) <= product.clock.now()) return false;
    if (this.shuns(post.author)) return false;
    if (post.parent_id) return this.sees(postsOf(product).get(post.parent_id));
    if (isBareRepost(post) && !(await this.sees(postsOf(product).get(post.repost_of!)))) return false;
    if (post.author === me.userId) return true;
    // Until its host gets in, a live that was not announced for later is nothing to see.
    if (post.ended === false && !post.live && !post.starts) return false;

    if (post.room_id) {
      const { member, open, privacy } = await this.standing(post.room_id);
      const audience = privacy[post.kind === 'note' ? 'status' : post.kind];
      const follows = audience === 'members_followers' && me.following.has(post.room_id);
      return open && (audience === 'public' || member || follows);
    }
    const author = product.account(post.author);
    if (!mayKnow(product, me, author)) return false;
    const friend = me.friends.has(post.author);
    return {
      public: true,
      friends_followers: friend || me.following.has(post.author),
      friends: friend,
      close_friends: friend && closeFriendsOf(author).has(me.userId),
    }[post.audience ?? 'friends'];
  }

  /** Who may not see a post doesn't learn that it exists. */
  async find(id: string): Promise<Post> {
    const post = postsOf(this.product).get(id);
    if (!post || !(await this.sees(post))) throw new Refusal(404, 'esta publicação não está disponível');
    return post;
  }

  /** The wanted posts that are visible to this person, newest first, replies included. */
  async seen(wanted: (post: Post) => unknown): Promise<Post[]> {
    const posts = newestFirst(this.product);
    const kept = await Promise.all(posts.map(async (post) => (await wanted(post)) && this.sees(post)));
    return posts.filter((_, place) => kept[place]);
  }

  /** The posts of `seen` in the form that the app gets. */
  async list(wanted: (post: Post) => unknown, limit?: number): Promise<SocialPost[]> {
    return Promise.all((await this.seen(wanted)).slice(0, limit).map((post) => this.shown(post)));
  }

  /** A visible post in the form that the app gets. */
  async shown(post: Post, withQuoted = true): Promise<SocialPost> {
    const { userId } = this.me;
    const { marks, audience, poll, ...fields } = post;
    this.attached ??= Map.groupBy(postsOf(this.product).values(), (one) => one.parent_id ?? one.repost_of);
    const attached = this.attached.get(post.id) ?? [];
    const replies = attached.filter(({ parent_id, author }) => parent_id && !this.shuns(author));
    const reposts = attached.filter(({ repost_of }) => repost_of);
    const quoted = withQuoted ? postsOf(this.product).get(post.repost_of ?? '') : undefined;
    return {
      ...fields,
      poll: pollFor(post, userId),
      liked: marks.likes.has(userId),
      likes: marks.likes.size,
      reposted: reposts.some((repost) => repost.author === userId && isBareRepost(repost)),
      reposts: reposts.length,
      replies: replies.length,
      repliers: [...new Set(replies.map(({ author }) => author))].slice(0, REPLIERS_NAMED),
      saved: marks.saves.has(userId),
      quoted: quoted && (await this.sees(quoted)) ? await this.shown(quoted, isBareRepost(post)) : undefined,
    };
  }

  standing(room: string): ReturnType<typeof standingIn> {
    const standing = this.standings.get(room) ?? standingIn(this.product, room, this.me);
    this.standings.set(room, standing);
    return standing;
  }

  /** One of the two has blocked the other. */
  shuns(user: string): boolean {
    return isBlockBetween(this.me, this.product.account(user));
  }
}

/** The post in the path, if the requester may see it. */
export const seenPost = (product: Product, c: Context<Env>): Promise<Post> =>
  new Reader(product, c.var.me).find(c.req.param('post') ?? '');

/** The post in the path, for its author only. */
export async function ownPost(product: Product, c: Context<Env>): Promise<Post> {
  const post = await seenPost(product, c);
  if (post.author !== c.var.me.userId) throw new Refusal(403, 'só quem publicou pode fazer isso');
  return post;
}
