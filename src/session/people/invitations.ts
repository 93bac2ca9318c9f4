import { type MatrixError, type MatrixEvent, Method, type Room } from 'matrix-js-sdk';
import { ignore } from '../../base/ignore';
import { number } from '../../base/json';
import { BY_LINK } from '../../channels/invites';
import { DM_REFUSED } from '../../text/chatTexts';
import { dmInviteAction } from '../../text/conversation';
import { nickOf } from '../../text/nick';
import type { ChatSession } from '../ChatSession';
import { DM_POLICY_EVENT, FRIENDS_EVENT, GROUP_EVENT } from '../eventTypes';
import { members } from '../members';
import { isMissing } from '../rooms/joining';
import { memberNick } from '../rooms/names';
import { aliasOf } from '../rooms/roomState';
import { isServiceAccount } from './accounts';

/** A stranger's request to talk in private. */
export interface ContactRequest {
  roomId: string;
  userId: string;
  name: string;
  ts: number;
}

/** The user's own request that is not answered yet: for a conversation, which has a room, or for a friendship. */
export interface SentRequest {
  key: string;
  kind: 'contact' | 'friend';
  userId: string;
  name: string;
  roomId?: string;
}

export const invitationsState = () => ({
  /** When an invitation that bears no time was first seen, by room. */
  inviteSeen: new Map<string, number>(),
});

/** Invitations, which are accepted by themselves unless they are a stranger's contact request. */
export const invitations = members({
  /** A key for effects: it changes when an invitation comes or goes. */
  inviteKey(): string {
    const key = () =>
      invited(this)
        .map(({ roomId }) => roomId)
        .toSorted()
        .join('|');
    return this.memo('inviteKey', key, 'membership');
  },

  /** Null when the room's invitation is not one to talk in private. */
  inviteRequest(room: Room): ContactRequest | null {
    const invite = inviteOf(this, room);
    const userId = invite?.getSender();
    if (!invite?.getContent().is_direct || !userId || userId === this.userId) return null;
    if (isServiceAccount(userId, this.userId) || aliasOf(room)) return null;
    const { roomId } = room;
    const seen = this.inviteSeen.get(roomId) ?? Date.now();
    this.inviteSeen.set(roomId, seen);
    return { roomId, userId, name: memberNick(room, userId), ts: number(invite.getTs()) || seen };
  },

  /** The requests that wait for the user's answer, newest first. */
  contactRequests(): ContactRequest[] {
    const requests = () =>
      this.friendsPending()
        ? []
        : invited(this)
            .map((room) => this.inviteRequest(room))
            .filter((request) => request !== null)
            .filter((request) => mustAsk(this, request) && !this.client.isUserIgnored(request.userId))
            .sort((a, b) => b.ts - a.ts);
    return this.memo(
      'contactRequests',
      requests,
      'membership',
      'friends',
      `account:${FRIENDS_EVENT}`,
      `account:${DM_POLICY_EVENT}`,
      'account:m.ignored_user_list',
    );
  },

  /**
   * Accepts every invitation that needs no answer of the user. A failure doesn't stop the others, and the first one is
   * thrown at the end. Before the first sync, those of the last run may have been turned down on another device.
   */
  async acceptInvites(): Promise<void> {
    if (!this.prepared) return;
    const failures: unknown[] = [];
    for (const room of invited(this)) {
      const request = this.inviteRequest(room);
      if (request && (this.friendsPending() || mustAsk(this, request))) continue;
      await this.joinInvite(room).catch((error) => failures.push(error));
    }
    if (failures.length) throw failures[0];
  },

  /** False when everybody has left the room meanwhile: then the invitation is gone too. */
  async joinInvite(room: Room): Promise<boolean> {
    const { roomId } = room;
    const invite = inviteOf(this, room);
    const inviter = invite?.getContent().is_direct && !aliasOf(room) && invite.getSender();
    // Before the entry, so that a failure is tried again: without the record the room may stay hidden as a duplicate.
    if (inviter) await this.addDirect(inviter, roomId);
    try {
      await this.client.joinRoom(roomId);
    } catch (error) {
      if (!isMissing(error as MatrixError)) throw error;
      await leaveForGood(this, roomId);
      return false;
    }
    // Race: the inviter may have replaced the invitation by a direct one while the join was on its way. The record
    // keeps the room a group. Who is in already has no invitation.
    if (!inviter && invite?.getContent().membership === 'invite' && !aliasOf(room))
      ignore(this.setRoomData(roomId, GROUP_EVENT, { joined: true }));
    return true;
  },

  async acceptContact(roomId: string, befriend = false): Promise<void> {
    const room = this.client.getRoom(roomId);
    const request = room && this.inviteRequest(room);
    if (befriend && request) await this.setFriend(request.userId, true);
    if (!room || !(await this.joinInvite(room))) throw new Error('pedido de contato não encontrado');
  },

  async refuseContact(roomId: string): Promise<void> {
    await leaveForGood(this, roomId, DM_REFUSED);
  },

  askBeforeDm(): boolean {
    return this.accountData(DM_POLICY_EVENT).ask !== false;
  },

  async setAskBeforeDm(ask: boolean): Promise<void> {
    await this.writeAccountData(DM_POLICY_EVENT, { ask });
    if (!ask) await this.acceptInvites().catch(() => {});
  },

  /** The user's own requests that nobody has answered yet. */
  sentRequests(): SentRequest[] {
    return this.memo('sentRequests', () => {
      const talks = this.rooms()
        .filter(({ dmPending }) => dmPending)
        .map(({ id, name, dmUserId = '' }): SentRequest => {
          return { key: `sent:${id}`, kind: 'contact', userId: dmUserId, name, roomId: id };
        });
      const asked = new Set(talks.map(({ userId }) => userId));
      const friendships = [...(this.apiFriends?.outgoing.keys() ?? [])]
        .filter((userId) => !asked.has(userId))
        .map((userId): SentRequest => {
          const name = nickOf(userId, this.client.getUser(userId)?.rawDisplayName);
          return { key: `sent:friend:${userId}`, kind: 'friend', userId, name };
        });
      return [...talks, ...friendships];
    });
  },

  async cancelSentRequest({ userId, roomId }: SentRequest): Promise<void> {
    if (this.friendState(userId) === 'outgoing') await this.setFriend(userId, false);
    if (!roomId) return;
    // Refused where both have the same level; the invitation then ends when the other person tries it.
    await this.client.kick(roomId, userId, 'Pedido retirado').catch((error) => {
      if (error.errcode !== 'M_FORBIDDEN') throw error;
    });
    await leaveForGood(this, roomId);
  },
});

/**
 * The pending invitations, without those that an invite link brought: the link's sheet joins these, once the user has
 * accepted the channel's rules.
 */
const invited = (session: ChatSession): Room[] =>
  session.client
    .getRooms()
    .filter((room) => room.getMyMembership() === 'invite' && inviteOf(session, room)?.getContent().reason !== BY_LINK);

const inviteOf = (session: ChatSession, room: Room): MatrixEvent | null =>
  room.currentState.getStateEvents('m.room.member', session.userId);

const mustAsk = (session: ChatSession, { userId }: ContactRequest): boolean =>
  dmInviteAction({ ask: session.askBeforeDm(), friend: session.trustsContact(userId) }) === 'ask';

/** Leaves a room, or turns its invitation down, and has the homeserver forget it. */
async function leaveForGood(session: ChatSession, roomId: string, reason?: string): Promise<void> {
  const { client } = session;
  await client.http.authedRequest(Method.Post, `/rooms/${encodeURIComponent(roomId)}/leave`, undefined, { reason });
  await client.forget(roomId).catch(() => {});
}
