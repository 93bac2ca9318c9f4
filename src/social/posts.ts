import { DAY, daysAhead, HOUR, shortDate, weekday } from '../base/calendar';
import { hhmm } from '../base/dates';
import { record } from '../base/json';

export type PostKind = 'status' | 'story' | 'note' | 'live';

/** A sticker on a story. */
export interface StoryOverlay {
  id: string;
  type: 'mention' | 'hashtag' | 'music' | 'poll' | 'question' | 'countdown' | 'slider' | 'gif' | 'text';
  /** The centre, as fractions of the story's width and height. */
  x: number;
  y: number;
  /** Degrees. */
  rot: number;
  scale: number;
  /** What it says; a poll's question and two answers stand on three lines. */
  text: string;
  user?: string;
  tag?: string;
  /** The end of a countdown. */
  at?: number;
  emoji?: string;
  /** The address and pixel size of a GIF. */
  media?: string;
  w?: number;
  h?: number;
}

export interface Attachment {
  media: string;
  media_type: string;
}

export interface PostPoll {
  options: { text: string; votes: number }[];
  total: number;
  /** The user's own vote, -1 when there is none. */
  mine: number;
  closes: number;
}

/** One post of the product API: a publication ("status"), a story, a short note over the avatar or a live. */
export interface SocialPost {
  id: string;
  kind: PostKind;
  author: string;
  body: string;
  created: number;
  expires?: number;
  /** The channel that it was published as. */
  room_id?: string;
  media?: string;
  media_type?: string;
  /** Takes precedence over `media`, unless it is empty. */
  attachments?: Attachment[];
  poll?: PostPoll;
  liked: boolean;
  likes: number;
  reposted: boolean;
  reposts: number;
  replies: number;
  repliers: string[];
  saved: boolean;
  repost_of?: string;
  /** The post of `repost_of`, while it is available. */
  quoted?: SocialPost;
  parent_id?: string;
  /** A live is on the air; lives only, like `ended`. */
  live?: boolean;
  ended?: boolean;
  /** The start of a scheduled live. */
  starts?: number;
  live_opts?: { chat: boolean; requests: boolean; record: boolean; guests: string[]; cover?: string };
  story?: { overlays: StoryOverlay[]; replies: boolean; bg?: string; drawing?: unknown };
  note?: { activity?: string; music?: string };
}

export type PostAudience = 'public' | 'friends_followers' | 'friends' | 'close_friends';

/** The stories and lives of one author or channel, in playing order. */
export interface StoryGroup {
  /** "room:" and the room id, or "user:" and the author. */
  key: string;
  author: string;
  roomId?: string;
  posts: SocialPost[];
  live: boolean;
  latest: number;
  /** The user's own, not made as a channel. */
  mine: boolean;
}

/** What is new in one channel. */
export interface ChannelStatus {
  roomId: string;
  latest: number;
  live: boolean;
  count: number;
  unseen: boolean;
}

/** The kinds whose audience is chosen kind by kind. */
export const POST_KINDS = ['status', 'story', 'live'] as const;

export const POST_KIND_LABEL: Record<PostKind, string> = {
  status: 'Publicação',
  story: 'Story',
  live: 'Live',
  note: 'Status',
};

export const USER_AUDIENCES = [
  { id: 'friends', label: 'Somente amigos' },
  { id: 'friends_followers', label: 'Amigos e seguidores' },
  { id: 'public', label: 'Público' },
] as const;

export const POST_AUDIENCES: { id: PostAudience; label: string; hint: string }[] = [
  { id: 'public', label: 'Público', hint: 'qualquer pessoa' },
  { id: 'friends_followers', label: 'Amigos e seguidores', hint: 'seus amigos e quem segue você' },
  { id: 'friends', label: 'Amigos', hint: 'só seus amigos' },
  { id: 'close_friends', label: 'Amigos próximos', hint: 'só a sua lista de amigos próximos' },
];

export const FEED_TABS = [
  { id: 'for_you', label: 'Para você' },
  { id: 'following', label: 'Seguindo' },
  { id: 'channels', label: 'Canais' },
] as const;

export const ATTACH_MAX = 4;

/** When a story expires. */
export const storyEnd = ({ expires, created }: SocialPost): number => expires ?? created + DAY;

/** Whether a story or live is still on; other posts always are. */
export const postAlive = (post: SocialPost, now: number): boolean => {
  if (post.kind === 'live') return !post.ended;
  return post.kind !== 'story' || storyEnd(post) > now;
};

/** The grace period after its planned start, in which a live that hasn't begun is still expected. */
export const LATE_START_MS = 6 * HOUR;

export const liveScheduled = (
  { live, ended, starts }: Pick<SocialPost, 'live' | 'ended' | 'starts'>,
  now = Date.now(),
): boolean => !live && !ended && !!starts && starts > now - LATE_START_MS;

/** "hoje, 19:30", "amanhã, 19:30" or "sex. 07/03, 19:30" */
export function liveStartsLabel(starts: number, now = Date.now()): string {
  const day = ['hoje', 'amanhã'][daysAhead(starts, now)] ?? `${weekday(starts)}. ${shortDate(starts)}`;
  return `${day}, ${hhmm(starts)}`;
}

/** Lives before stories, and stories from the oldest. */
const inPlayingOrder = (a: SocialPost, b: SocialPost): number =>
  Number(b.kind === 'live') - Number(a.kind === 'live') || a.created - b.created;

export const storyGroups = (posts: SocialPost[], me: string, now: number): StoryGroup[] => {
  const groups = new Map<string, StoryGroup>();
  for (const post of posts) {
    if ((post.kind !== 'story' && post.kind !== 'live') || !postAlive(post, now)) continue;
    const { author, room_id: roomId } = post;
    const key = roomId ? `room:${roomId}` : `user:${author}`;
    const group = groups.get(key) ?? {
      key,
      author,
      ...(roomId && { roomId }),
      posts: [],
      live: false,
      latest: 0,
      mine: !roomId && author === me,
    };
    group.posts.push(post);
    group.live ||= !!post.live;
    group.latest = Math.max(group.latest, post.created);
    groups.set(key, group);
  }
  return [...groups.values()]
    .map((group) => ({ ...group, posts: group.posts.toSorted(inPlayingOrder) }))
    .toSorted((a, b) => Number(b.live) - Number(a.live) || Number(b.mine) - Number(a.mine) || b.latest - a.latest);
};

/** The channels with posts of the last day; `seen` tells when the user last looked at a channel's posts. */
export const channelStatuses = (
  posts: SocialPost[],
  channelIds: string[],
  now: number,
  seen: (roomId: string) => number = () => 0,
): ChannelStatus[] => {
  const channels = new Set(channelIds);
  const isNew = (post: SocialPost) =>
    post.kind === 'live' || post.kind === 'story' ? postAlive(post, now) : post.created + DAY > now;
  const statuses = new Map<string, ChannelStatus>();
  for (const post of posts) {
    const roomId = post.room_id;
    if (!roomId || !channels.has(roomId) || !isNew(post)) continue;
    const known = statuses.get(roomId);
    const latest = Math.max(known?.latest ?? 0, post.created);
    statuses.set(roomId, {
      roomId,
      latest,
      live: !!known?.live || (post.kind === 'live' && !!post.live),
      count: (known?.count ?? 0) + 1,
      unseen: latest > seen(roomId),
    });
  }
  return [...statuses.values()].toSorted(
    (a, b) => Number(b.live) - Number(a.live) || Number(b.unseen) - Number(a.unseen) || b.latest - a.latest,
  );
};

const FRIEND_ACTIONS = new Map([
  ['friends', { label: 'Amigos', action: 'remove' }],
  ['outgoing', { label: 'Pedido enviado', action: 'cancel' }],
  ['incoming', { label: 'Aceitar amizade', action: 'accept' }],
]);

export const friendAction = (state: string): { label: string; action: string } =>
  FRIEND_ACTIONS.get(state) ?? { label: 'Adicionar amigo', action: 'request' };

/**
 * Why a declined friend request can't be repeated yet (a rate limit); empty for every other error. Dormant, like all
 * that follows: the screens show the server's words, and nobody can limit who follows them yet.
 */
export const friendRetryText = (error: unknown): string => {
  const { status, retry_after: seconds } = record(error);
  if (status !== 429 || typeof seconds !== 'number' || !(seconds > 0)) return '';
  const hours = Math.ceil(seconds / 3600);
  const when = hours >= 2 ? `em cerca de ${hours} horas` : 'mais tarde';
  return `Esta pessoa recusou seu pedido há pouco. Tente de novo ${when}.`;
};

export const followButton = (profile: {
  following: boolean;
  can_follow: boolean;
}): { label: string; title: string; disabled?: true } => {
  if (profile.following) return { label: 'Seguindo', title: 'Deixar de seguir' };
  return profile.can_follow
    ? { label: 'Seguir', title: 'Seguir' }
    : { label: 'Seguir', title: 'Esta pessoa limitou quem pode segui-la', disabled: true };
};

export const FOLLOW_POLICIES = [
  { id: 'anyone', label: 'Todos', hint: 'Qualquer pessoa pode seguir você' },
  { id: 'friends', label: 'Só amigos', hint: 'Só quem é seu amigo pode seguir' },
  { id: 'nobody', label: 'Ninguém', hint: 'Ninguém novo segue você' },
] as const;

export const followPolicyOf = (value: unknown): (typeof FOLLOW_POLICIES)[number]['id'] =>
  value === 'friends' || value === 'nobody' ? value : 'anyone';
