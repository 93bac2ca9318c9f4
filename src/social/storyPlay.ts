import { storyLeft } from './feed';
import { type SocialPost, type StoryGroup, type StoryOverlay, storyEnd } from './posts';
import { isOnAir, liveTag } from './postView';
import { cleanOverlays } from './stories';

export const STORY_MS = 5000;
export const STORY_TICK_MS = 100;
export const QUICK_REACTIONS = ['🔥', '😂', '❤️'];
export const SLIDER_CHOICES = [0, 25, 50, 75, 100];

/** Which item of which group shows. */
export interface StoryPlace {
  group: number;
  item: number;
}

/** Null after the last item of all. Groups that have nothing left are passed over. */
export function placeAfter(groups: StoryGroup[], { group, item }: StoryPlace): StoryPlace | null {
  if (item + 1 < groups[group]!.posts.length) return { group, item: item + 1 };
  const next = groups.findIndex(({ posts }, place) => place > group && posts.length);
  return next < 0 ? null : { group: next, item: 0 };
}

/** Before a group's first item comes the first of the group before it. */
export function placeBefore(groups: StoryGroup[], { group, item }: StoryPlace): StoryPlace {
  if (item > 0) return { group, item: item - 1 };
  const previous = groups.findLastIndex(({ posts }, place) => place < group && posts.length);
  return { group: previous < 0 ? group : previous, item: 0 };
}

/** The line under the owner's name. */
export function storyLine({ roomId, posts }: StoryGroup, post: SocialPost, now: number): string {
  if (roomId) return `destaques · ${posts.indexOf(post) + 1} de ${posts.length}`;
  if (post.kind === 'live') return isOnAir(post) ? 'ao vivo agora' : liveTag(post, now).toLowerCase();
  return `some em ${storyLeft(storyEnd(post), now)}`;
}

const INTERACTIVE = ['question', 'countdown', 'slider'];

/**
 * A story's stickers by the way they show. They are sanitized first: other people's clients may place one off the
 * screen.
 */
export function stickersOf({ story }: SocialPost): Record<'gifs' | 'interactive' | 'labels', StoryOverlay[]> {
  const all = cleanOverlays(story?.overlays ?? []);
  return {
    gifs: all.filter(({ type }) => type === 'gif'),
    interactive: all.filter(({ type }) => INTERACTIVE.includes(type)),
    labels: all.filter(({ type }) => type !== 'gif' && !INTERACTIVE.includes(type)),
  };
}
