import type { StageRequest } from '../../../src/api/posts';
import type { PostAudience, SocialPost } from '../../../src/social/posts';
import { saved } from '../../saved';
import type { Account, Product } from '../product';

/** Fields that are computed for each reader. */
type Derived = 'poll' | 'liked' | 'likes' | 'reposted' | 'reposts' | 'replies' | 'repliers' | 'saved' | 'quoted';

/** What a post says. */
export interface Content extends Omit<SocialPost, Derived | 'id' | 'author' | 'created'> {
  /** None for a channel's post and for a reply. */
  audience?: PostAudience;
  poll?: { options: string[]; closes: number };
}

export interface Post extends Content, Pick<SocialPost, 'id' | 'author' | 'created'> {
  /** What people did with it, by user id. Never sent to clients as it is. */
  marks: {
    likes: Set<string>;
    /** User id to the time of saving. */
    saves: Map<string, number>;
    /** User id to the index of the option. */
    votes: Map<string, number>;
    /** A story has one question and one slider at most. */
    answers: { overlay: string; user: string; text: string }[];
    slider: Map<string, number>;
    /** Who asked to appear in a live. */
    stage: Map<string, StageRequest['state']>;
    /** For the timeout of a live: when its host was last there. */
    hostSeenAt?: number;
  };
}

/** By id, in the order in which they were made. */
export const postsOf = saved('posts', (_: Product) => new Map<string, Post>());

export const closeFriendsOf = saved('closeFriends', (_: Account) => new Set<string>());

export const newestFirst = (product: Product): Post[] =>
  [...postsOf(product).values()].reverse().sort((a, b) => b.created - a.created);

/** A repost that adds nothing of its own. */
export const isBareRepost = (post: Content): boolean => !!post.repost_of && !post.body && !post.media && !post.poll;

export function addPost(product: Product, author: string, content: Content, created = product.clock.now()): Post {
  const marks = {
    likes: new Set<string>(),
    saves: new Map(),
    votes: new Map(),
    answers: [],
    slider: new Map(),
    stage: new Map(),
  };
  const post = { ...content, id: crypto.randomUUID(), author, created, marks };
  postsOf(product).set(post.id, post);
  return post;
}

/** Deletes a post, and with it its replies and bare reposts. */
export function removePost(product: Product, { id }: Post): void {
  const posts = postsOf(product);
  posts.delete(id);
  for (const post of posts.values()) {
    const needed = isBareRepost(post) ? post.repost_of : post.parent_id;
    if (needed && !posts.has(needed)) posts.delete(post.id);
  }
}

/** For the data export: what somebody wrote, without what others did with it. */
export const postsBy = (product: Product, author: string) =>
  newestFirst(product).flatMap(({ marks, ...post }) => (post.author === author ? post : []));
