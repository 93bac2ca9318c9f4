import type { TrendItem } from '../social/feed';
import type { Attachment, PostAudience, PostKind, PostPoll, SocialPost } from '../social/posts';
import { del, field, form, get, getFor, list, nothing, path, post, put, request } from './operation';

/** The feed, posts, stories and lives; a live is a post of the kind "live". */
export const posts = {
  feed: (kind?: PostKind, { tab, tag }: { tab?: string; tag?: string } = {}) =>
    get(`/v1/feed${form({ kind, tab, tag })}`, list<SocialPost>('posts')),
  sugestoes: (interests: string[]) =>
    get(interests.length ? path`/v1/feed/sugestoes?interesses=${interests.slice(0, 12)}` : '/v1/feed/sugestoes'),
  saved: ({ before, limit }: { before?: string | number; limit?: number } = {}) =>
    get<SavedPage>(`/v1/saved${form({ before, limit })}`),
  trending: () => get('/v1/trending', list<TrendItem>('trends')),
  noticias: () => get('/v1/noticias', list<unknown>('noticias')),
  /** The current note of each person; absent or null for who has none. */
  notes: (users: string[]) =>
    getFor(
      users,
      path`/v1/notes?users=${users.slice(0, 200)}`,
      field<Record<string, SocialPost | null | undefined>>('notes', {}),
    ),
  searchPosts: (text: string) => get(path`/v1/posts/search?q=${text.trim()}`, list<SocialPost>('posts')),
  userPosts: (user: string) => get(path`/v1/users/${user}/posts`, list<SocialPost>('posts')),
  channelPosts: (room: string) => get(path`/v1/channels/${room}/posts`, list<SocialPost>('posts')),

  post: (id: string) => get<{ post: SocialPost; replies: SocialPost[] }>(path`/v1/posts/${id}`),
  createPost: (fields: NewPost) => post<SocialPost>('/v1/posts', fields),
  deletePost: (id: string) => del(path`/v1/posts/${id}`),
  savePost: (id: string, on: boolean) => request(on ? 'PUT' : 'DELETE', path`/v1/posts/${id}/save`, undefined, nothing),
  like: (id: string, on: boolean) => ({
    ...request<{ liked: boolean; likes: number }>(on ? 'POST' : 'DELETE', path`/v1/posts/${id}/like`),
    timeout: true,
  }),
  /** `option` is the index of the choice in the poll. */
  vote: (id: string, option: number) => ({ ...post<PostPoll>(path`/v1/posts/${id}/vote`, { option }), timeout: true }),
  closeFriends: () => get('/v1/me/close-friends', list<string>('users')),
  setCloseFriends: (users: string[]) => put('/v1/me/close-friends', { users }, list<string>('users')),

  answerStory: (id: string, overlay: string, text: string) =>
    post(path`/v1/posts/${id}/story/answer`, { overlay, text }),
  voteStorySlider: (id: string, overlay: string, value: number) =>
    post<SliderResult & { mine: number }>(path`/v1/posts/${id}/story/slider`, { overlay, value }),
  storyResults: (id: string) => get<StoryResults>(path`/v1/posts/${id}/story/results`),

  startLive: (id: string) => post(path`/v1/posts/${id}/start`),
  endLive: (id: string) => post(path`/v1/posts/${id}/end`),
  liveToken: (id: string) => post<LiveAccess>(path`/v1/posts/${id}/live`),
  requestStage: (id: string) => post<{ state: StageRequest['state'] }>(path`/v1/posts/${id}/live/requests`),
  stageRequests: (id: string) => get(path`/v1/posts/${id}/live/requests`, list<StageRequest>('requests')),
  answerStage: (id: string, user: string, accept: boolean) =>
    post(path`/v1/posts/${id}/live/requests/${user}`, { accept }),
};

/** A page with its cursor: `next` is the `before` of the following page, absent on the last. */
export interface SavedPage {
  items: { post: SocialPost; saved_at: number }[];
  next?: string | number;
}

/** Made by a person for an `audience`, or as a channel (`room_id`). */
export interface NewPost extends Partial<Attachment>, Pick<SocialPost, 'live_opts' | 'starts'> {
  kind: PostKind;
  body: string;
  audience?: PostAudience;
  room_id?: string;
  /** The post that it answers. */
  parent_id?: string;
  repost_of?: string;
  attachments?: Attachment[];
  poll?: { options: string[]; hours: number };
  story?: SocialPost['story'];
  note?: SocialPost['note'];
  /** How long a note stays. */
  hours?: number;
}

export interface SliderResult {
  avg: number;
  count: number;
}

export interface StoryResults {
  answers: { overlay: string; user: string; text: string }[];
  sliders: (SliderResult & { overlay: string })[];
}

/** The way into a live on the media server. */
export interface LiveAccess {
  token: string;
  host: boolean;
  /** May publish sound and picture. */
  stage: boolean;
  /** False when the live has no chat. */
  chat?: boolean;
  identity: string;
}

export interface StageRequest {
  user: string;
  state: 'pending' | 'accepted' | 'refused';
}
