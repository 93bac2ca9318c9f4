import { DAY, MINUTE } from '../base/calendar';
import { dayAndMonth } from '../base/dates';
import { keptWith } from '../base/keptWith';
import type { ChatSession } from '../session/ChatSession';
import type { RoomEntry } from '../session/records';
import { nickOf } from '../text/nick';
import { pollLeft } from './feed';
import { type Attachment, liveScheduled, liveStartsLabel, type SocialPost } from './posts';

export const POST_GONE = 'Publicação indisponível.';

const partnersIn = keptWith(
  (rooms: readonly RoomEntry[]) =>
    new Map(rooms.flatMap(({ kind, dmUserId, name }) => (kind === 'dm' ? [[dmUserId, name] as const] : [])).reverse()),
);

/** What a person is called on the social screens: the name of the private conversation with them comes first. */
export function nameOf(session: ChatSession, userId: string): string {
  if (userId === session.userId) return session.myName();
  return partnersIn(session.rooms()).get(userId) || nickOf(userId, session.client.getUser(userId)?.rawDisplayName);
}

export function ago(time: number, now = Date.now()): string {
  const minutes = Math.floor((now - time) / MINUTE);
  if (minutes < 1) return 'agora';
  if (minutes < 60) return `${minutes} min`;
  return minutes < 1440 ? `${Math.floor(minutes / 60)} h` : `${Math.floor(minutes / 1440)} d`;
}

/** Relative time within a week, then the date. Dormant: posts show `ago`. */
export const feedWhen = (time: number, now: number): string =>
  now - time < 7 * DAY ? ago(time, now) : dayAndMonth(time);

export function mediaOf({ attachments, media, media_type = '' }: SocialPost): Attachment[] {
  if (attachments?.length) return attachments;
  return media ? [{ media, media_type }] : [];
}

export const isVideo = ({ media_type }: Partial<Attachment>): boolean => !!media_type?.startsWith('video/');

/** The placeholder for a post without text: what it holds instead. */
export const contentWord = (post: SocialPost): string => {
  const [first] = mediaOf(post);
  if (first) return isVideo(first) ? '🎬 vídeo' : '📷 foto';
  if (post.poll) return '📊 enquete';
  return post.story ? '✨ story' : '';
};

/** The post that a card shows: for a repost without text of its own, the original. */
export const shownPost = (post: SocialPost): SocialPost =>
  post.repost_of && post.quoted && !post.body.trim() ? post.quoted : post;

export const isOnAir = ({ kind, live, ended }: SocialPost): boolean => kind === 'live' && !!live && !ended;

export function liveTag(post: SocialPost, now: number): string {
  if (isOnAir(post)) return 'AO VIVO';
  return liveScheduled(post, now) ? `AGENDADA · ${liveStartsLabel(post.starts!, now)}` : 'ENCERRADA';
}

/** Every text of a card that depends on the clock: when none of them changed, the card needs no redraw. */
export function clockTexts(listed: SocialPost, now = Date.now()): string {
  const post = shownPost(listed);
  return [ago(post.created, now), post.poll && pollLeft(post.poll, now), liveTag(post, now)].join();
}

/** Removes a post from a list together with its plain reposts; a quote stays, with only its own text. */
export const withoutPost = (posts: SocialPost[], id: string): SocialPost[] =>
  posts
    .filter((post) => post.id !== id && shownPost(post).id !== id)
    .map((post) => (post.quoted?.id === id ? { ...post, quoted: undefined } : post));
