// Read markers: when the user last saw each forum and topic. The product API keeps them between runs and devices.
import type { ProductApi } from '../../api/ProductApi';
import { DAY } from '../../base/calendar';
import { ignore } from '../../base/ignore';
import { mergeForumVisto } from '../forumSeen';

type MarksApi = Pick<ProductApi, 'forumVisto' | 'marcarForumVisto'>;

const roomKey = (roomId: string) => `bv.forum.seen.${roomId}`;
const topicKey = (topicId: string) => `bv.forum.topic.${topicId}`;

let marks = new Map<string, number>();

/**
 * For the sign-in of another account. The map is replaced, not emptied, so a late answer for the last account ends up
 * in the old one.
 */
export function forgetSeenMarks(): void {
  marks = new Map();
}

/** A forum that was never visited counts as seen until yesterday. */
export const roomSinceOf = (roomId: string, now = Date.now()): number => marks.get(roomKey(roomId)) ?? now - DAY;

export function markRoomSeen(roomId: string, at = Date.now(), api?: MarksApi): void {
  marks.set(roomKey(roomId), at);
  ignore(api?.marcarForumVisto(roomId, undefined, at));
}

export const topicSeenOf = (topicId: string): number => marks.get(topicKey(topicId)) ?? 0;

export function markTopicSeen(topicId: string, roomId: string, api?: MarksApi, at = Date.now()): void {
  marks.set(topicKey(topicId), at);
  if (roomId) ignore(api?.marcarForumVisto(roomId, topicId, at));
}

/**
 * Merges the server's marks of the topics into the local ones, the later time winning, and returns the merged mark of
 * the whole forum; null when the server doesn't answer.
 */
export async function syncForumVisto(api: MarksApi, roomId: string): Promise<{ since: number } | null> {
  const own = marks;
  const stored = await api.forumVisto(roomId).catch(() => null);
  if (!stored) return null;
  const { sala, topicos } = mergeForumVisto({ sala: own.get(roomKey(roomId)) ?? 0, topicos: {} }, stored);
  for (const [id, at] of Object.entries(topicos)) own.set(topicKey(id), Math.max(at, own.get(topicKey(id)) ?? 0));
  return { since: sala };
}
