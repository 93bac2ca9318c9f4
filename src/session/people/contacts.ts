import { text } from '../../base/json';
import { nickOf } from '../../text/nick';
import { byPresence } from '../account/presence';
import { FRIENDS_EVENT } from '../eventTypes';
import { members } from '../members';
import type { PresenceState } from '../records';

export interface Contact {
  id: string;
  name: string;
  presence: PresenceState;
}

export const contacts = members({
  /** The user's friends, then people who share a room with them, without bots; of each, those who are there first. */
  contacts(count = 24): Contact[] {
    const find = () => {
      const people = new Map<string, Contact>();
      const add = (id: string, name?: string) => {
        if (id === this.userId || people.has(id) || this.isInvisible(id)) return;
        people.set(id, { id, name: nickOf(id, name), presence: this.presenceOf(id) });
      };
      for (const room of this.client.getRooms()) {
        if (room.getMyMembership() !== 'join') continue;
        for (const { userId, rawDisplayName } of room.getJoinedMembers())
          if (!this.isMachine(userId)) add(userId, rawDisplayName);
      }
      const friends = new Set(this.friends());
      for (const id of friends) add(id, text(this.client.getUser(id)?.rawDisplayName));
      return [...people.values()]
        .sort(
          (a, b) =>
            Number(friends.has(b.id)) - Number(friends.has(a.id)) || byPresence(a, b) || a.name.localeCompare(b.name),
        )
        .slice(0, count);
    };
    return this.memo(
      `contacts:${count}`,
      find,
      'membership',
      'state',
      'presence',
      'accounts',
      'friends',
      `account:${FRIENDS_EVENT}`,
    );
  },

  /**
   * Loads the full member lists. The first sync lazy-loads members, and leaves out those who have said nothing lately.
   */
  async loadContacts(): Promise<void> {
    const rooms = this.client.getRooms().filter((room) => room.getMyMembership() === 'join');
    for (const room of rooms) await room.loadMembersIfNeeded().catch(() => {});
  },
});
