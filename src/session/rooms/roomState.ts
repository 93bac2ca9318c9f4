import type { Room } from 'matrix-js-sdk';
import { type Json, record, text, texts } from '../../base/json';
import { MODES_EVENT } from '../../text/modesState';
import { CHANNEL_EVENT, GLOBAL_EVENT } from '../eventTypes';
import { isServiceAccount } from '../people/accounts';

const VERSIONS = 'net.brevantis.versions';

/** Drops a field that older versions of the app wrote into the records that several people or devices change. */
export function withoutVersions(content: Json): Json {
  if (!(VERSIONS in content)) return content;
  const { [VERSIONS]: _, ...rest } = content;
  return rest;
}

/** The content of a state event; empty where the room has none. */
export const stateContent = (room: Room | null, type: string, key = ''): Json =>
  withoutVersions(record(room?.currentState.getStateEvents(type, key)?.getContent()));

/** A key for one state event among those of all rooms. */
export const stateName = (roomId: string, type: string, key = ''): string => `${roomId} ${type} ${key}`;

/** What the network's staff set for a channel. From anybody but the network's services it counts for nothing. */
export const networkRecord = (room: Room | null): Json => {
  const sender = room?.currentState.getStateEvents(GLOBAL_EVENT, '')?.getSender();
  return room && sender && isServiceAccount(sender, room.myUserId) ? stateContent(room, GLOBAL_EVENT) : {};
};

/**
 * Whether a channel is the network's own. Operators copy the flag with each change of the record, and the homeserver
 * keeps them from changing it.
 */
export const isSystem = (room: Room | null, flag: 'system' | 'founder_system' = 'system'): boolean =>
  !!stateContent(room, CHANNEL_EVENT)[flag];

/** "#name:server" of a channel, empty for any other room. */
export const aliasOf = (room: Room | null): string => text(stateContent(room, 'm.room.canonical_alias').alias);

/** Whether a room has or had an address. A channel stays one when its operators empty it. */
export const hasHadAlias = (room: Room): boolean => !!room.currentState.getStateEvents('m.room.canonical_alias', '');

/** Whether a room was made for certain people. */
export const isConversation = (room: Room): boolean => !hasHadAlias(room) && room.getJoinRule() === 'invite';

/** The join rule in force: a channel's mode +i narrows Matrix's own one to "invite". */
export const joinRuleOf = (room: Room): string =>
  stateContent(room, MODES_EVENT).invite_only ? 'invite' : room.getJoinRule();

/** "#name" of a channel, empty for any other room. */
export const channelLabel = (room: Room | null): string => aliasOf(room).split(':')[0]!;

/** Whether somebody was in the room, and no longer is. */
export const hasLeft = (room: Room | null, userId: string): boolean =>
  ['leave', 'ban'].includes(room?.getMember(userId)?.membership ?? '');

/** Whether anybody but these people is in a room, or invited. Lazy loading leaves members out, but counts them. */
export const hasOthers = (room: Room, people: string[]): boolean =>
  room.getInvitedAndJoinedMemberCount() > people.filter((id) => !hasLeft(room, id)).length ||
  room
    .getMembers()
    .some(({ userId, membership }) => (membership === 'join' || membership === 'invite') && !people.includes(userId));

/** Those who made a room stand above its power levels. */
export const creatorsOf = (room: Room): Set<string> =>
  new Set([room.getCreator() ?? '', ...texts(stateContent(room, 'm.room.create').additional_creators)]);
