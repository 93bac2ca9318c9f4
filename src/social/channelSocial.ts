import { type Json, list, oneOf, record } from '../base/json';

export const CHANNEL_AUDIENCES = [
  { id: 'members', label: 'Somente membros' },
  { id: 'members_followers', label: 'Membros e seguidores' },
  { id: 'public', label: 'Público' },
] as const;

type ChannelAudience = (typeof CHANNEL_AUDIENCES)[number]['id'];

/** How a channel shows itself and who reads and writes its posts; part of its `net.brevantis.channel` state event. */
export interface ChannelSocialSettings {
  /** Only verified users join; members with a role always do. */
  verifiedOnly: boolean;
  followersVerified: boolean;
  privacy: Record<'status' | 'story' | 'live', ChannelAudience>;
  /** Who posts as the channel: role letters, or "r:" and the id of a custom role. */
  postRoles: string[];
  activityBar: boolean;
  voiceInPeople: boolean;
  nextEventOnJoin: boolean;
  forumInChat: boolean;
  voiceBelowRoles: boolean;
  eventsAbove: boolean;
  /** The people list shows every role as "@". */
  rolesAsOp: boolean;
}

/** A partial update of these settings, in their stored form. */
export interface ChannelSocialPatch {
  verified_only?: boolean;
  followers_verified?: boolean;
  posts?: { privacy?: Partial<ChannelSocialSettings['privacy']>; roles?: string[] };
  display?: Partial<
    Record<
      'activity_bar' | 'voice_in_people' | 'next_event_on_join' | 'voice_below_roles' | 'events_above' | 'roles_as_op',
      boolean
    >
  >;
  forum_in_chat?: boolean;
}

const isPostRole = (role: unknown): role is string => typeof role === 'string' && /^(?:[qaohv]|r:.{1,38})$/s.test(role);

const AUDIENCE_IDS = CHANNEL_AUDIENCES.map((audience) => audience.id);

export const channelSocialSettings = (content?: unknown): ChannelSocialSettings => {
  const stored = record(content);
  const posts = record(stored.posts);
  const privacy = record(posts.privacy);
  const display = record(stored.display);
  const audience = (value: unknown) => oneOf(AUDIENCE_IDS, value, 'public');
  return {
    verifiedOnly: stored.verified_only === true,
    followersVerified: stored.followers_verified === true,
    privacy: { status: audience(privacy.status), story: audience(privacy.story), live: audience(privacy.live) },
    postRoles: Array.isArray(posts.roles) ? list(posts.roles).filter(isPostRole) : ['q', 'a'],
    activityBar: display.activity_bar !== false,
    voiceInPeople: display.voice_in_people !== false,
    nextEventOnJoin: display.next_event_on_join === true,
    forumInChat: record(stored.forum).in_chat !== false,
    voiceBelowRoles: display.voice_below_roles === true,
    eventsAbove: display.events_above === true,
    rolesAsOp: display.roles_as_op === true,
  };
};

/** Merges the patch into the stored content: sending a state event replaces the whole content. */
export const applyChannelSocialPatch = (content: unknown, patch: ChannelSocialPatch): Json => {
  const stored = record(content);
  const posts = record(stored.posts);
  const { posts: newPosts, display, forum_in_chat: inChat, ...flags } = patch;
  return {
    ...stored,
    ...flags,
    ...(newPosts && {
      posts: {
        ...posts,
        ...newPosts,
        ...(newPosts.privacy && { privacy: { ...record(posts.privacy), ...newPosts.privacy } }),
      },
    }),
    ...(display && { display: { ...record(stored.display), ...display } }),
    ...(inChat !== undefined && { forum: { ...record(stored.forum), in_chat: inChat } }),
  };
};

const ROLE_LEVELS = [
  [50, 'o'],
  [25, 'h'],
  [10, 'v'],
] as const;

/** Admins and founders always may. */
export const canPostFromChannel = (level: number, postRoles: string[], myRoles: string[] = []): boolean => {
  const letter = ROLE_LEVELS.find(([least]) => level >= least)?.[1];
  return (
    level >= 100 || myRoles.some((id) => postRoles.includes(`r:${id}`)) || (!!letter && postRoles.includes(letter))
  );
};
