import { useEffect, useEffectEvent, useState } from 'react';
import { cell } from '../../base/cell';
import { keptWith } from '../../base/keptWith';
import type { StoryGroup } from '../posts';
import { placeAfter, placeBefore, STORY_MS, STORY_TICK_MS, type StoryPlace } from '../storyPlay';

/** What a showing leaves behind for the way back from a profile, a channel or a live; `left` by the group it began with. */
const showingOf = keptWith((_: StoryGroup[]): { deleted: string[]; left: Map<number, StoryPlace> } => ({
  deleted: [],
  left: new Map(),
}));

/** Where a showing of stories stands; `close` is called when nothing is left to show. */
export function useStoryPlayer(all: StoryGroup[], start: number, close: () => void) {
  const showing = showingOf(all);
  const [wanted, setPlace] = useState(showing.left.get(start) ?? { group: start, item: 0 });
  const [deleted, setDeleted] = useState(showing.deleted);
  /** Only the progress bars follow it. */
  const [elapsed] = useState(() => cell(0));
  useEffect(() => showing.left.clear(), [showing]);

  const groups = all.map((group) => ({ ...group, posts: group.posts.filter(({ id }) => !deleted.includes(id)) }));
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
    drop(postId: string) {
      showing.deleted = [...showing.deleted, postId];
      setDeleted(showing.deleted);
    },
    /** Before another screen opens over this one. */
    keepPlace: () => showing.left.set(start, place),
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
