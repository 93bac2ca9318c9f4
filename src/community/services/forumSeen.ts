// Read markers: when the user last saw each forum and topic. The product API keeps them between runs and devices.
import type { ProductApi } from '../../api/ProductApi';
import { DAY } from '../../base/calendar';
import { ignore } from '../../base/ignore';
import { keptWith } from '../../base/keptWith';
import { mergeForumVisto } from '../../channels/forumSeen';

type MarksApi = Pick<ProductApi, 'forumVisto' | 'marcarForumVisto'>;

/** By the ids of rooms and topics. */
const timesOf = keptWith((_: MarksApi) => new Map<string, number>());

/** A forum that was never visited counts as seen until yesterday. */
export const roomSinceOf = (api: MarksApi, roomId: string, now = Date.now()): number =>
  timesOf(api).get(roomId) ?? now - DAY;

export function markRoomSeen(api: MarksApi, roomId: string, at = Date.now()): void {
  timesOf(api).set(roomId, at);
  ignore(api.marcarForumVisto(roomId, undefined, at));
}

export const topicSeenOf = (api: MarksApi, topicId: string): number => timesOf(api).get(topicId) ?? 0;

export function markTopicSeen(api: MarksApi, roomId: string, topicId: string, at = Date.now()): void {
  timesOf(api).set(topicId, at);
  ignore(api.marcarForumVisto(roomId, topicId, at));
}

/**
 * Merges the server's marks of the topics into the local ones, the later time winning, and returns the merged mark of
 * the whole forum; null when the server doesn't answer.
 */
export async function syncForumVisto(api: MarksApi, roomId: string): Promise<{ since: number } | null> {
  const marks = timesOf(api);
  const stored = await api.forumVisto(roomId).catch(() => null);
  if (!stored) return null;
  const { sala, topicos } = mergeForumVisto({ sala: marks.get(roomId) ?? 0, topicos: {} }, stored);
  for (const [id, at] of Object.entries(topicos)) marks.set(id, Math.max(at, marks.get(id) ?? 0));
  return { since: sala };
}
