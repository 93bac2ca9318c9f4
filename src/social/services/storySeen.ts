import { keptWith } from '../../base/keptWith';
import type { ChatSession } from '../../session/ChatSession';
import type { StoryGroup } from '../posts';

/** By the key of each group, the time of the newest story that it had when it last played. */
const storySeen = keptWith((_: ChatSession) => new Map<string, number>());

export const isStoryNew = (session: ChatSession, { key, latest }: StoryGroup): boolean =>
  latest > (storySeen(session).get(key) ?? 0);

export function markStorySeen(session: ChatSession, group: StoryGroup): void {
  // A saved story may play alone, after newer ones.
  if (isStoryNew(session, group)) storySeen(session).set(group.key, group.latest);
}
