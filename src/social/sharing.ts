/*
 * Words a post as one line of text to send into a chat, and finds the conversations to offer for
 * it.
 */
import { cut, finds } from '../base/strings';
import type { RoomEntry } from '../session/records';
import type { SocialPost } from './posts';
import { contentWord } from './postView';

const SHARE_MAX = 4000;

/**
 * An empty body is replaced by the word for the post's content.
 */
export const postShareText = (authorName: string, post: SocialPost, channelName?: string): string => {
  const place = channelName ? ` em #${channelName}` : '';
  return cut(`Publicação de @${authorName}${place}: ${post.body || contentWord(post)}`, SHARE_MAX);
};

/** The joined conversations whose name matches the query. */
export const shareTargets = (rooms: readonly RoomEntry[], query: string, max = 40): RoomEntry[] =>
  rooms.filter(({ name, left }) => !left && finds(query, name)).slice(0, max);
