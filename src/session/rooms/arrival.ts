import { ClientEvent } from 'matrix-js-sdk';
import { within } from '../../base/promises';
import type { ChatSession } from '../ChatSession';

/** How long what can't be done without the sync waits for it. */
const ARRIVAL_MS = 20_000;

export const NOT_LOADED = 'o servidor ainda não mandou tudo; tente de novo daqui a pouco';

export const arrivalState = () => ({
  /** What the rooms that this session made were made with. */
  madeWith: new Map<string, { encrypted: boolean; invited: string[] }>(),
});

/**
 * Whether a room's state has come. A new room comes in pieces, and an invitation shows only some of it: until then the
 * room is neither unencrypted nor without rules.
 */
export function hasArrived({ client, madeWith }: ChatSession, roomId: string): boolean {
  const room = client.getRoom(roomId);
  if (!room?.currentState.getStateEvents('m.room.power_levels', '') || room.getMyMembership() === 'invite')
    return false;
  const { encrypted = false, invited = [] } = madeWith.get(roomId) ?? {};
  // Only those who are known to be invited get the keys of what is sent.
  const last = invited.at(-1);
  const allInvited = !last || !!room.getMember(last) || room.getInvitedAndJoinedMemberCount() > invited.length;
  return allInvited && (!encrypted || room.hasEncryptionStateEvent());
}

/** Waits, for a while, until the sync has made something true; tells whether it has. */
export async function whenSynced({ client }: ChatSession, isHere: () => boolean): Promise<boolean> {
  if (isHere()) return true;
  const { promise, resolve } = Promise.withResolvers<void>();
  const look = () => isHere() && resolve();
  client.on(ClientEvent.Sync, look);
  await within(ARRIVAL_MS, promise);
  client.off(ClientEvent.Sync, look);
  return isHere();
}

/** Waits for a room's state, and fails when that doesn't come. */
export async function requireState(session: ChatSession, roomId: string): Promise<void> {
  if (!(await whenSynced(session, () => hasArrived(session, roomId)))) throw new Error(NOT_LOADED);
}

/** Gives a room that the user has just made or joined, when it can be shown or has been waited for long enough. */
export async function synced(session: ChatSession, roomId: string): Promise<string> {
  const isIn = () => session.client.getRoom(roomId)?.getMyMembership() === 'join';
  await whenSynced(session, () => isIn() && hasArrived(session, roomId));
  return roomId;
}
