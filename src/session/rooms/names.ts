import { type Room, type RoomNameState, RoomNameType } from 'matrix-js-sdk';
import { label, text } from '../../base/json';
import { nickOf, withoutRoleSign } from '../../text/nick';
import { CHANNEL_EVENT } from '../eventTypes';
import { isServiceAccount } from '../people/accounts';
import { isSystem, stateContent } from './roomState';

/** The nick of a room's member; `fallback` is the display name for somebody whom the room doesn't show. */
export function memberNick(room: Room, userId: string, fallback?: string): string {
  const name = room.getMember(userId)?.rawDisplayName;
  return nickOf(userId, name && name !== userId ? name : fallback);
}

/** Room heroes: a homeserver names at most so many people of a room without a name. */
const HEROES = 5;

/** What the Matrix library calls a room that has no name but its people's; null leaves the rest to it. */
export function nameOfPeople(made: RoomNameState): string | null {
  if (made.type !== RoomNameType.Generated || made.names.length < 2) return null;
  const [first, second] = made.names;
  const count = made.names.length < HEROES ? made.names.length : made.count;
  return count === 2 ? `${first} e ${second}` : `${first} e mais ${count - 1}`;
}

/** The name of a room without alias. The Matrix library names an empty one in English. */
export function roomNameOf(room: Room): string {
  const name = label(room.name);
  const empty = name.match(/^Empty room(?: \(was (.*)\))?$/s);
  const shown = empty ? (empty[1] ?? 'Conversa vazia') : name;
  return shown.replace(/@[^:\s@]+:[A-Za-z0-9.-]+(?::\d+)?/g, (id) => memberNick(room, id)) || 'Conversa';
}

export function founderName(room: Room, creatorId: string, networkName: string): string | undefined {
  if (isSystem(room, 'founder_system')) return `${networkName} (sistema)`;
  const founder =
    text(stateContent(room, CHANNEL_EVENT).owner) || (isServiceAccount(creatorId, room.myUserId) ? '' : creatorId);
  return founder ? memberNick(room, founder) : undefined;
}

/** The nick in what somebody typed, for error texts: without the role's sign and the server. */
export function typedNick(typed: string): string {
  return withoutRoleSign(typed.trim()).split(':')[0]!;
}
