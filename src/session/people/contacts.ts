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
  /** People who share a room with the user, without bots, those who are there first. */
  contacts(count = 24): Contact[] {
    const find = () => {
      const people = new Map<string, Contact>();
      for (const room of this.client.getRooms()) {
        if (room.getMyMembership() !== 'join') continue;
        for (const { userId: id, rawDisplayName } of room.getJoinedMembers()) {
          if (id === this.userId || people.has(id) || this.isInvisible(id) || this.isMachine(id)) continue;
          people.set(id, { id, name: nickOf(id, rawDisplayName), presence: this.presenceOf(id) });
        }
      }
      return [...people.values()].sort((a, b) => byPresence(a, b) || a.name.localeCompare(b.name)).slice(0, count);
    };
    return this.memo(`contacts:${count}`, find, 'membership', 'state', 'presence', 'accounts');
  },

  /**
   * Loads the full member lists. The first sync lazy-loads members, and leaves out those who have said nothing lately.
   */
  async loadContacts(): Promise<void> {
    const rooms = this.client.getRooms().filter((room) => room.getMyMembership() === 'join');
    for (const room of rooms) await room.loadMembersIfNeeded().catch(() => {});
  },
});
