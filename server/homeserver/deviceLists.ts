import { saved } from '../saved';
import type { Account, Homeserver, StoredEvent } from './homeserver';

/** User id to the stream position of the last change of that user's devices or their keys. */
const changesOf = saved('deviceChanges', (_hs: Homeserver) => new Map<string, number>());

/** Marks the account's device list as stale for everybody who shares a room with it, and for its own devices. */
export function noteDeviceChange(hs: Homeserver, account: Account): void {
  changesOf(hs).set(account.userId, hs.advance());
}

const isJoin = (event?: StoredEvent): boolean => event?.content.membership === 'join';

export function shareRoom(hs: Homeserver, one: string, other: string): boolean {
  const theirs = hs.memberships.get(other);
  return [...(hs.memberships.get(one) ?? [])].some(([roomId, event]) => isJoin(event) && isJoin(theirs?.get(roomId)));
}

/** Users who joined or left a room of the account after `since`; where the account itself did, all members. */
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

/** For a sync: users whose devices the account has to query again, and users whom it need not track any more. */
export function deviceLists(hs: Homeserver, account: Account, since: number): { changed: string[]; left: string[] } {
  const followed = (user: string) => user === account.userId || shareRoom(hs, account.userId, user);
  const people = [...moved(hs, account, since)];
  const renewed = [...changesOf(hs)].filter(([, position]) => position > since).map(([user]) => user);
  return {
    changed: [...new Set([...renewed, ...people])].filter(followed),
    left: people.filter((user) => !followed(user)),
  };
}
