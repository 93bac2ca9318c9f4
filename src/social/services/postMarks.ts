import type { ProductApi } from '../../api/ProductApi';
import { type Cell, cell } from '../../base/cell';
import { keptWith } from '../../base/keptWith';
import { queue } from '../../base/promises';
import { share } from '../../base/share';
import { likePost, postThread, repostPost, savePost, toggleLike, toggleRepost } from '../postActions';
import type { SocialPost } from '../posts';

/** What a reader can change of a post. */
export type Marks = Pick<
  SocialPost,
  'liked' | 'likes' | 'reposted' | 'reposts' | 'saved' | 'poll' | 'replies' | 'repliers'
>;

const marksIn = ({ liked, likes, reposted, reposts, saved, poll, replies, repliers }: SocialPost): Marks => ({
  liked,
  likes,
  reposted,
  reposts,
  saved,
  poll,
  replies,
  repliers,
});

/**
 * The marks of one post, shared by all that show it. Updates are optimistic: a tap shows at once, and is rolled back
 * when the server refuses it. The requests are queued, so that the last tap is also the last that the server hears.
 */
export class PostMarks {
  readonly shown: Cell<Marks>;
  private api: ProductApi;
  private id: string;
  private confirmed: Marks;
  private waiting = new Set<Partial<Marks>>();
  private inTurn = queue();
  private changedAt = 0;
  private copies = new WeakSet<SocialPost>();

  constructor(api: ProductApi, post: SocialPost) {
    this.api = api;
    this.id = post.id;
    this.confirmed = marksIn(post);
    this.shown = cell(this.confirmed);
  }

  /** Takes the server's state, unless it may be stale: requested before the user's last change. */
  learn(post: SocialPost, askedAt = Number.POSITIVE_INFINITY): void {
    this.copies.add(post);
    if (this.waiting.size || askedAt <= this.changedAt) return;
    this.confirmed = marksIn(post);
    this.show();
  }

  /** Learns from a post that comes to the screen. One that was seen before is from a cache and tells nothing new. */
  meet(post: SocialPost): void {
    if (!this.copies.has(post)) this.learn(post);
  }

  like(): Promise<void> {
    const wanted = toggleLike(this.shown.get());
    return this.change(wanted, () => likePost(this.api, this.id, wanted.liked));
  }

  repost(): Promise<void> {
    const wanted = toggleRepost(this.shown.get());
    return this.change(wanted, async () => {
      // The request is a toggle, not idempotent, and the state may be stale: the last response may have been lost, or
      // the repost deleted or made elsewhere.
      const { reposted } = (await postThread(this.api, this.id)).post;
      if (wanted.reposted !== !!reposted) await repostPost(this.api, this.id);
      return wanted;
    });
  }

  save(saved = !this.shown.get().saved): Promise<void> {
    return this.change({ saved }, () => savePost(this.api, this.id, saved).then(() => ({ saved })));
  }

  vote(option: number): Promise<void> {
    return this.change({}, async () => ({ poll: await this.api.vote(this.id, option) }));
  }

  private async change(wanted: Partial<Marks>, send: () => Promise<Partial<Marks>>): Promise<void> {
    this.waiting.add(wanted);
    this.show();
    await this.inTurn(async () => {
      try {
        const answered = await send();
        this.confirmed = { ...this.confirmed, ...answered };
      } finally {
        this.waiting.delete(wanted);
        this.changedAt = Date.now();
        this.show();
      }
    });
  }

  private show(): void {
    this.shown.set(share(this.shown.get(), Object.assign({}, this.confirmed, ...this.waiting)));
  }
}

const known = keptWith((_: ProductApi) => new Map<string, PostMarks>());

export function marksOf(api: ProductApi, post: SocialPost): PostMarks {
  if (!known(api).has(post.id)) known(api).set(post.id, new PostMarks(api, post));
  return known(api).get(post.id)!;
}

/** Learns the marks in a response; `askedAt` is when its request was sent. */
export function learnMarks(api: ProductApi, posts: SocialPost[], askedAt: number): void {
  for (const post of posts.flatMap((one) => (one.quoted ? [one, one.quoted] : one))) {
    marksOf(api, post).learn(post, askedAt);
  }
}
