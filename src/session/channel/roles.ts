import type { Room } from 'matrix-js-sdk';
import type { Json } from '../../base/json';
import { canModerate, showsRoles } from '../../text/conversation';
import { VOICE } from '../../text/levels';
import { type ModeChange, prefixMode } from '../../text/modeTable';
import { members } from '../members';
import { isServiceAccount } from '../people/accounts';
import type { RoomLevels } from '../records';
import { memberNick } from '../rooms/names';
import { creatorsOf, stateContent } from '../rooms/roomState';
import { isShown } from './memberList';
import { neededPowers, POWER_LEVELS, powersIn } from './powers';

export interface RoleHolder {
  id: string;
  name: string;
  power: number;
  /** Whether the person is in the channel now. */
  here: boolean;
  /** Whether the person made the room. */
  owner: boolean;
}

/** What one may do to somebody else. */
export interface Rights {
  kick: boolean;
  ban: boolean;
  mute: boolean;
}

/** Power levels, which channels show as roles. */
export const roles = members({
  powerLevels(roomId: string): Json {
    return stateContent(this.client.getRoom(roomId), POWER_LEVELS);
  },

  levels(roomId: string): RoomLevels {
    return this.memo(`levels:${roomId}`, () => neededPowers(this.powerLevels(roomId)), `state:${roomId}`);
  },

  levelIn(roomId: string, userId: string): number {
    const room = this.client.getRoom(roomId);
    return room ? powersIn(room)(userId) : 0;
  },

  /** The level that makes somebody's role; the network's services have none. */
  levelInRoom(room: Room, userId: string): number {
    return isServiceAccount(userId, this.userId) ? 0 : powersIn(room)(userId);
  },

  /** The level of somebody whom `members` lists, else 0. */
  powerOf(roomId: string, userId: string): number {
    const external = this.ext(roomId);
    if (external) return external.members(roomId).find(({ id }) => id === userId)?.power ?? 0;
    const isHere = this.client.getRoom(roomId)?.getMember(userId)?.membership === 'join';
    return isHere && isShown(this, userId) ? this.levelIn(roomId, userId) : 0;
  },

  /** The level whose sign stands before the nick. */
  shownPower(roomId: string, userId: string): number {
    const kind = this.room(roomId)?.kind;
    return kind && !showsRoles(kind) ? 0 : this.powerOf(roomId, userId);
  },

  rights(roomId: string, userId: string): Rights {
    const compare = () => {
      const { kick, ban, powers } = this.levels(roomId);
      const [mine, theirs] = [this.levelIn(roomId, this.userId), this.levelIn(roomId, userId)];
      const may = (needed: number) => userId !== this.userId && canModerate(mine, theirs, needed);
      return { kick: may(kick), ban: may(ban), mute: may(powers) };
    };
    const rights = this.memo(`rights:${roomId}:${userId}`, compare, `state:${roomId}`);
    return this.oper && this.product && userId !== this.userId ? { ...rights, kick: true, ban: true } : rights;
  },

  /** Whether the user may change the channel's settings and modes. */
  canEditChannel(roomId: string): boolean {
    return this.oper || this.powerOf(roomId, this.userId) >= this.levels(roomId).state;
  },

  /** Everybody with a role, the highest first. */
  roles(roomId: string): RoleHolder[] {
    const find = () => {
      const room = this.client.getRoom(roomId);
      if (!room) return [];
      const creators = creatorsOf(room);
      const ids = new Set([...creators, ...Object.keys(this.powerLevels(roomId).users ?? {})]);
      return [...ids]
        .map((id) => ({
          id,
          name: memberNick(room, id),
          power: this.levelInRoom(room, id),
          here: room.getMember(id)?.membership === 'join',
          owner: creators.has(id),
        }))
        .filter(({ id, power }) => id && power >= VOICE)
        .sort((a, b) => b.power - a.power || a.name.localeCompare(b.name));
    };
    return this.memo(`roles:${roomId}`, find, `state:${roomId}`);
  },

  /** Gives somebody the role of that letter; without one takes away what they have. */
  async setRole(roomId: string, who: string, letter: string): Promise<void> {
    const userId = this.resolveUser(roomId, who);
    const room = this.client.getRoom(roomId);
    const current = room ? prefixMode(this.levelInRoom(room, userId)) : '';
    if (letter === current) return;
    const change: ModeChange = { sign: letter ? '+' : '-', mode: letter || current, arg: who };
    await this.setModes(roomId, [change]);
  },
});
