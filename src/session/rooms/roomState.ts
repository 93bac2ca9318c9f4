import type { Room } from 'matrix-js-sdk';
import { type Json, record, text, texts } from '../../base/json';

/** The content of a state event; empty where the room has none. */
export const stateContent = (room: Room | null, type: string, key = ''): Json =>
  record(room?.currentState.getStateEvents(type, key)?.getContent());

/** "#name:server" of a channel, empty for any other room. */
export const aliasOf = (room: Room | null): string => text(stateContent(room, 'm.room.canonical_alias').alias);

/** "#name" of a channel, empty for any other room. */
export const channelLabel = (room: Room | null): string => aliasOf(room).split(':')[0]!;

/** Those who made a room stand above its power levels. */
export const creatorsOf = (room: Room): Set<string> =>
  new Set([room.getCreator() ?? '', ...texts(stateContent(room, 'm.room.create').additional_creators)]);
