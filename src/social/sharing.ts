import { cut, finds } from '../base/strings';
import type { RoomEntry } from '../session/records';

const SHARE_MAX = 4000;

export const postShareText = (authorName: string, body: string, channelName?: string): string =>
  cut(`Publicação de @${authorName}${channelName ? ` em #${channelName}` : ''}: ${body}`, SHARE_MAX);

/** The conversations that go by the typed name, those with the newest messages first. */
export function shareTargets(rooms: readonly RoomEntry[], query: string, max = 40): RoomEntry[] {
  return rooms
    .filter(({ name }) => finds(query, name))
    .sort((a, b) => b.lastTs - a.lastTs)
    .slice(0, max);
}
