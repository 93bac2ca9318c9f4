import { useEffect, useEffectEvent, useState } from 'react';
import { cell } from '../../base/cell';
import { useVisitState } from '../../ui/useKept';
import type { SocialPost, StoryGroup } from '../posts';
import { placeAfter, placeBefore, STORY_MS, STORY_TICK_MS, type StoryPlace } from '../storyPlay';

/** The playback position in a list of stories; `close` is called when nothing is left to show. */
export function useStoryPlayer(all: StoryGroup[], start: number, close: () => void) {
  const [wanted, setPlace] = useVisitState<StoryPlace>('place', { group: start, item: 0 });
  /** Newer versions of single posts since the player was opened, by id; null for one that was deleted. */
  const [changed, setChanged] = useVisitState<Record<string, SocialPost | null>>('changed', {});
  /** A cell and no state, so that a tick redraws only the progress bars. */
  const [elapsed] = useState(() => cell(0));

  const current = (post: SocialPost) => (changed[post.id] === undefined ? post : (changed[post.id] ?? []));
  const groups = all.map((group) => ({ ...group, posts: group.posts.flatMap(current) }));
  const group = groups[wanted.group];
  const place = { ...wanted, item: Math.min(wanted.item, (group?.posts.length ?? 0) - 1) };
  const post = group?.posts[place.item];
  useEffect(() => {
    if (!post) close();
  }, [post, close]);

  const go = (to: StoryPlace | null) => {
    elapsed.set(0);
    if (to) setPlace(to);
    else close();
  };
  return {
    group,
    post,
    elapsed,
    next: () => go(placeAfter(groups, place)),
    previous: () => go(placeBefore(groups, place)),
    replace: (postId: string, by: SocialPost | null) => setChanged((before) => ({ ...before, [postId]: by })),
  };
}

export type StoryPlayer = ReturnType<typeof useStoryPlayer>;

/** Advances to the next item when the time of this one is over; the clock only runs while it `plays`. */
export function useStoryClock({ elapsed, next, post }: StoryPlayer, plays: boolean): void {
  const tick = useEffectEvent(() => {
    elapsed.set(elapsed.get() + STORY_TICK_MS);
    if (elapsed.get() >= STORY_MS) next();
  });
  useEffect(() => {
    if (!plays || post?.kind !== 'story') return;
    const timer = setInterval(tick, STORY_TICK_MS);
    return () => clearInterval(timer);
  }, [plays, post]);
}
