import { saved } from '../saved';
import type { Account, Homeserver, StoredEvent } from './homeserver';

/** User id to the place of the last change of that user's devices or their keys. */
const changesOf = saved('deviceChanges', (_hs: Homeserver) => new Map<string, number>());

/** Tells everybody who shares a room with the account, and its own devices, to read its devices again. */
export function noteDeviceChange(hs: Homeserver, account: Account): void {
  changesOf(hs).set(account.userId, hs.advance());
}

const isJoin = (event?: StoredEvent): boolean => event?.content.membership === 'join';

/** Whether both are now in one same room. */
export function shareRoom(hs: Homeserver, one: string, other: string): boolean {
  const theirs = hs.memberships.get(other);
  return [...(hs.memberships.get(one) ?? [])].some(([roomId, event]) => isJoin(event) && isJoin(theirs?.get(roomId)));
}

/** Everybody who came to, or went from, a room of the account after `since`; all its members where the account did. */
function moved(hs: Homeserver, account: Account, since: number): Set<string> {
  const users = new Set<string>();
  for (const roomId of hs.memberships.get(account.userId)?.keys() ?? []) {
    const room = hs.rooms.get(roomId);
    for (let i = (room?.timeline.length ?? 0) - 1; i >= 0; i--) {
      const event = room!.timeline[i]!;
      if (event.position <= since) break;
      if (event.type !== 'm.room.member' || isJoin(event) === isJoin(event.replaced)) continue;
      for (const user of event.state_key === account.userId ? room!.members.keys() : [event.state_key!])
        users.add(user);
    }
  }
  return users.difference(new Set([account.userId]));
}

/** Whose devices the account has to read again since a place in the order, and whose it need not follow any more. */
export function deviceLists(hs: Homeserver, account: Account, since: number): { changed: string[]; left: string[] } {
  const followed = (user: string) => user === account.userId || shareRoom(hs, account.userId, user);
  const people = [...moved(hs, account, since)];
  const renewed = [...changesOf(hs)].filter(([, position]) => position > since).map(([user]) => user);
  return {
    changed: [...new Set([...renewed, ...people])].filter(followed),
    left: people.filter((user) => !followed(user)),
  };
}
