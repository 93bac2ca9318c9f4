import { KnownMembership, Method } from 'matrix-js-sdk';
import { ignore } from '../../base/ignore';
import type { ChatSession } from '../ChatSession';

/**
 * Tells each friend something in their direct conversation. It never goes out encrypted: the usual push rules announce
 * every encrypted event as a message, and there would be none to read.
 */
export function tellFriends(session: ChatSession, type: string, content: object): void {
  const { client } = session;
  for (const [roomId, partner] of session.dmMap()) {
    const isOpen = client.getRoom(roomId)?.getMyMembership() === KnownMembership.Join;
    if (!isOpen || !session.isFriend(partner)) continue;
    const path = `/rooms/${encodeURIComponent(roomId)}/send/${type}/${client.makeTxnId()}`;
    ignore(client.http.authedRequest(Method.Put, path, undefined, content));
  }
}
