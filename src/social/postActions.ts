/*
 * Carries out what somebody does to a post: requests to like, reply, repost, save or load a
 * thread, checks of whether the API offers them, and the state a toggle leads to. The toggles send
 * nothing; they only compute the next mark and count from the current ones, so the caller has to
 * make the request itself.
 */
import type { ProductApi } from '../api/ProductApi';
import { record } from '../base/json';
import type { SocialPost } from './posts';

export const SAVE_ERROR = 'Não deu para salvar agora. Tente de novo.';
export const PUBLISH_ERROR = 'Não deu para publicar.';
export const REPLY_ERROR = 'Não deu para responder.';

export const REPLY_MAX = 2000;

const QUOTED_MAX = 60;

export const canLike = (api: Partial<ProductApi>): boolean => !!api.like;
export const canThread = (api: Partial<ProductApi>): boolean => !!api.post;
export const canSave = (api: Partial<ProductApi>): boolean => !!api.savePost && !!api.saved;

/** Whether a request failed because the post was deleted, or is no longer the user's to see. */
export const isGone = (failure: unknown): boolean => record(failure).status === 404;

export const likePost = (api: ProductApi, id: string, on: boolean) => api.like(id, on);

export const postThread = (api: ProductApi, id: string) => api.post(id);

export const replyPost = (api: ProductApi, parentId: string, body: string) =>
  api.createPost({ kind: 'status', body, parent_id: parentId });

/** A toggle: the same request undoes a repost. */
export const repostPost = (api: ProductApi, id: string) => api.createPost({ kind: 'status', body: '', repost_of: id });

/**
 * Without the API method it returns a rejected promise instead of throwing, so callers can handle
 * it like a failed request.
 */
export const savePost = (api: Partial<ProductApi>, id: string, on: boolean): Promise<unknown> =>
  api.savePost?.(id, on) ?? Promise.reject(new Error('Salvar não está disponível.'));

type Likes = Pick<SocialPost, 'liked' | 'likes'>;
type Reposts = Pick<SocialPost, 'reposted' | 'reposts'>;

/**
 * `wasOn` is the state before the toggle: a missing mark and count give 1, while taking back a
 * mark at count 0 stays at 0.
 */
const countAfter = (wasOn = false, count = 0): number => Math.max(0, count + (wasOn ? -1 : 1));

export const toggleLike = ({ liked, likes }: Partial<Likes>): Likes => ({
  liked: !liked,
  likes: countAfter(liked, likes),
});

export const toggleRepost = ({ reposted, reposts }: Partial<Reposts>): Reposts => ({
  reposted: !reposted,
  reposts: countAfter(reposted, reposts),
});

/** A reply that goes into a private conversation; `label` names what it answers, such as "story". */
export function postReplyText(label: string, body: string, reply: string): string {
  // Spreading splits by code points, so the cut can't halve a surrogate pair.
  const letters = [...body.trim()];
  const quoted = letters.slice(0, QUOTED_MAX).join('') + (letters.length > QUOTED_MAX ? '…' : '');
  // An empty body leaves out the quotation marks too: "↩ story: oi".
  return `↩ ${label}${quoted && ` "${quoted}"`}: ${reply.trim()}`;
}
