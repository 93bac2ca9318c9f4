import { nickOf } from '../../text/nick';
import { byPresence } from '../account/presence';
import { members } from '../members';
import type { PresenceState } from '../records';

export interface Contact {
  id: string;
  name: string;
  presence: PresenceState;
}

export const contacts = members({
  /** People who share a room with the user, those who are there first. */
  contacts(count = 24): Contact[] {
    const find = () => {
      const people = new Map<string, Contact>();
      for (const room of this.client.getRooms()) {
        if (room.getMyMembership() !== 'join') continue;
        for (const { userId, rawDisplayName } of room.getJoinedMembers()) {
          if (userId === this.userId || people.has(userId) || this.isInvisible(userId)) continue;
          people.set(userId, { id: userId, name: nickOf(userId, rawDisplayName), presence: this.presenceOf(userId) });
        }
      }
      return [...people.values()].sort((a, b) => byPresence(a, b) || a.name.localeCompare(b.name)).slice(0, count);
    };
    return this.memo(`contacts:${count}`, find, 'membership', 'state', 'presence', 'accounts');
  },

  /** Loads those who said nothing lately: a start leaves them out. */
  async loadContacts(): Promise<void> {
    const rooms = this.client.getRooms().filter((room) => room.getMyMembership() === 'join');
    for (const room of rooms) await room.loadMembersIfNeeded().catch(() => {});
  },
});
