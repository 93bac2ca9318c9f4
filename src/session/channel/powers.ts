import type { Room } from 'matrix-js-sdk';
import { type Json, number, record } from '../../base/json';
import { OWNER_POWER } from '../../text/levels';
import { talkLevel } from '../../text/modesState';
import { isServiceAccount } from '../people/accounts';
import type { RoomLevels } from '../records';
import { creatorsOf, stateContent } from '../rooms/roomState';

export const POWER_LEVELS = 'm.room.power_levels';

/** Gives a lookup of power levels. A room's creators stand above its levels, unless they are the network's services. */
export function powersIn(room: Room): (userId: string) => number {
  const creators = creatorsOf(room);
  const { users, users_default } = stateContent(room, POWER_LEVELS);
  return (userId) =>
    creators.has(userId) && !isServiceAccount(userId, room.myUserId)
      ? OWNER_POWER
      : number(record(users)[userId], number(users_default));
}

/** The power levels that acting in a room takes, with Matrix's defaults. */
export function neededPowers(levels: Json): RoomLevels {
  const state = number(levels.state_default, 50);
  return {
    kick: number(levels.kick, 50),
    ban: number(levels.ban, 50),
    powers: number(record(levels.events)[POWER_LEVELS], state),
    state,
    talk: talkLevel(levels),
  };
}
