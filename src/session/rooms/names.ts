import type { Room } from 'matrix-js-sdk';
import { text } from '../../base/json';
import { nickOf } from '../../text/nick';
import { CHANNEL_EVENT } from '../eventTypes';
import { isServiceAccount } from '../people/accounts';

/** The nick of a room's member; `fallback` is the display name for somebody whom the room doesn't show. */
export function memberNick(room: Room, userId: string, fallback?: string): string {
  const name = room.getMember(userId)?.rawDisplayName;
  return nickOf(userId, name && name !== userId ? name : fallback);
}

/** The name of a room without alias. The Matrix library makes it of its people, in English. */
export function roomNameOf(room: Room): string {
  const name = text(room.name);
  const empty = name.match(/^Empty room(?: \(was (.*)\))?$/s);
  const shown = empty ? (empty[1] ?? 'Conversa vazia') : name;
  return shown.replace(/@[^:\s@]+:[A-Za-z0-9.-]+(?::\d+)?/g, (id) => memberNick(room, id)) || 'Conversa';
}

export function founderName(room: Room, creatorId: string, networkName: string): string | undefined {
  const channel = room.currentState.getStateEvents(CHANNEL_EVENT, '')?.getContent() ?? {};
  if (channel.founder_system) return `${networkName} (sistema)`;
  const founder = text(channel.owner) || (isServiceAccount(creatorId, room.myUserId) ? '' : creatorId);
  return founder ? memberNick(room, founder) : undefined;
}

/** What error texts call a person by, of what somebody typed: no role sign, no server. */
export function typedNick(typed: string): string {
  const name = typed.trim().replace(/^[~&@%+]/, '');
  return name.split(':')[0]!;
}
