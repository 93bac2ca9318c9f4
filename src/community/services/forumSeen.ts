// When the user last looked at each forum and topic. The product API keeps the marks between runs and devices.
import type { ProductApi } from '../../api/ProductApi';
import { DAY } from '../../base/calendar';
import { ignore } from '../../base/ignore';
import { mergeForumVisto } from '../../channels/forumSeen';

type MarksApi = Pick<ProductApi, 'forumVisto' | 'marcarForumVisto'>;

const roomKey = (roomId: string) => `bv.forum.seen.${roomId}`;
const topicKey = (topicId: string) => `bv.forum.topic.${topicId}`;

let marks = new Map<string, number>();

/** For when another account signs in; what is still on its way for the last one is lost with its marks. */
export function forgetSeenMarks(): void {
  marks = new Map();
}

/** A forum that was never looked at counts as seen until yesterday. */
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

/** Takes over the server's later topic marks, and gives the later mark of the room; null without an answer. */
export async function syncForumVisto(api: MarksApi, roomId: string): Promise<{ since: number } | null> {
  const own = marks;
  const stored = await api.forumVisto(roomId).catch(() => null);
  if (!stored) return null;
  const { sala, topicos } = mergeForumVisto({ sala: own.get(roomKey(roomId)) ?? 0, topicos: {} }, stored);
  for (const [id, at] of Object.entries(topicos)) own.set(topicKey(id), Math.max(at, own.get(topicKey(id)) ?? 0));
  return { since: sala };
}
