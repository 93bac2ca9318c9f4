import { useEffect, useEffectEvent, useState } from 'react';
import { cell } from '../../base/cell';
import { useVisitState } from '../../ui/useKept';
import type { SocialPost, StoryGroup } from '../posts';
import { placeAfter, placeBefore, STORY_MS, STORY_TICK_MS, type StoryPlace } from '../storyPlay';

/** Where a showing of stories stands; `close` is called when nothing is left to show. */
export function useStoryPlayer(all: StoryGroup[], start: number, close: () => void) {
  const [wanted, setPlace] = useVisitState<StoryPlace>('place', { group: start, item: 0 });
  /** What became of items since the showing began; null for one that was deleted. */
  const [changed, setChanged] = useVisitState<Record<string, SocialPost | null>>('changed', {});
  /** Only the progress bars follow it. */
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

/** Counts an item's time while it `plays`, and moves on when it is over. */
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
