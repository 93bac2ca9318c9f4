import { ClientEvent } from 'matrix-js-sdk';
import { NOT_HERE, OFFLINE_ERROR } from '../../base/failures';
import { within } from '../../base/promises';
import type { ChatSession } from '../ChatSession';
import { stateName } from './roomState';

/** Timeout for whatever has to wait until the sync has brought something. */
const ARRIVAL_MS = 20_000;

const NOT_LOADED = 'o servidor ainda não mandou tudo; tente de novo daqui a pouco';

export const arrivalState = () => ({
  /** Options of the rooms that this session created: the sync has to bring all of it before they are used. */
  madeWith: new Map<string, { encrypted: boolean; invited: string[] }>(),
});

/**
 * Whether a room's state has come. A new room comes in pieces, and an invitation shows only some of it: until then the
 * room is neither unencrypted nor without rules. What the last run knew of it may have changed.
 */
export function hasArrived({ client, madeWith, prepared }: ChatSession, roomId: string): boolean {
  const room = client.getRoom(roomId);
  if (!prepared || !room?.currentState.getStateEvents('m.room.power_levels', '')) return false;
  if (room.getMyMembership() === 'invite') return false;
  const { encrypted = false, invited = [] } = madeWith.get(roomId) ?? {};
  // Only those who are known to be invited get the keys of what is sent.
  const last = invited.at(-1);
  const allInvited = !last || !!room.getMember(last) || room.getInvitedAndJoinedMemberCount() > invited.length;
  return allInvited && (!encrypted || room.hasEncryptionStateEvent());
}

/** Waits until a sync has made `isHere` true, or until the timeout; tells whether it did. */
export async function whenSynced({ client }: ChatSession, isHere: () => boolean): Promise<boolean> {
  if (isHere()) return true;
  const { promise, resolve } = Promise.withResolvers<void>();
  const look = () => isHere() && resolve();
  client.on(ClientEvent.Sync, look);
  await within(ARRIVAL_MS, promise);
  client.off(ClientEvent.Sync, look);
  return isHere();
}

/** Like `whenSynced`, but throws after the timeout. */
export async function requireSynced(session: ChatSession, isHere: () => boolean): Promise<void> {
  if (await whenSynced(session, isHere)) return;
  throw new Error(session.isOffline() ? OFFLINE_ERROR : NOT_LOADED);
}

/** Waits for the first sync: before it the account seems to have no records, no rooms and no encryption. */
export const requireAccount = (session: ChatSession): Promise<void> => requireSynced(session, () => session.prepared);

export const requireState = (session: ChatSession, roomId: string): Promise<void> =>
  requireSynced(session, () => hasArrived(session, roomId));

/** Waits until it is known whether to encrypt what is sent to a room, and fails where that can't be learned. */
export async function readyToSend(session: ChatSession, roomId: string): Promise<void> {
  const isTurningOn = () => session.unsynced.has(stateName(roomId, 'm.room.encryption'));
  await requireSynced(session, () => hasArrived(session, roomId) && !isTurningOn());
  // Stale state: the client holds a room as it was when the user left, though the server may have let them in again.
  if (session.client.getRoom(roomId)?.getMyMembership() !== 'join') throw new Error(NOT_HERE);
}

/** Gives the id of a room that the user has just created or joined, once it can be shown or after the timeout. */
export async function synced(session: ChatSession, roomId: string): Promise<string> {
  const isIn = () => session.client.getRoom(roomId)?.getMyMembership() === 'join';
  await whenSynced(session, () => isIn() && hasArrived(session, roomId));
  return roomId;
}
