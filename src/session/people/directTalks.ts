import {
  EventType,
  KnownMembership,
  type MatrixError,
  type MatrixEvent,
  Preset,
  type Room,
  Visibility,
} from 'matrix-js-sdk';
import { text, texts } from '../../base/json';
import { groupError } from '../../text/chatTexts';
import { directPartner, dmRequestState, dmTarget, localpart } from '../../text/conversation';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import type { RoomEntry } from '../records';
import { ehSalaExterna, REFUSED } from '../rooms/externalRooms';
import { synced } from '../rooms/joining';
import { aliasOf } from '../rooms/roomState';

export const directTalksState = () => ({
  /** The conversations being opened, by whom they are with. */
  opening: new Map<string, Promise<string>>(),
  /** The partner's membership as the homeserver told it, for the state event that the client held then. */
  dmServerMembership: new Map<string, { eventId?: string; membership: string }>(),
});

/** Talks with chosen people: direct conversations and groups. */
export const directTalks = members({
  /** The partner in each direct conversation, by room id. */
  dmMap(): Map<string, string> {
    const find = () => {
      const recorded = Object.entries(this.accountData('m.direct'));
      const partners = new Map(recorded.flatMap(([userId, rooms]) => texts(rooms).map((id) => [id, userId])));
      for (const room of this.client.getRooms()) {
        const { roomId } = room;
        if (partners.has(roomId)) continue;
        const partner = this.memo(`partner:${roomId}`, () => partnerIn(room, this.userId), `state:${roomId}`);
        if (partner) partners.set(roomId, partner);
      }
      return partners;
    };
    return this.memo('dmMap', find, 'account:m.direct', 'membership', 'state');
  },

  /** Whether the partner has yet to accept a direct conversation, or refused it. */
  dmState(room: Room, partner: string): Pick<RoomEntry, 'dmPending' | 'dmRefused'> {
    const event = room.currentState.getStateEvents('m.room.member', partner);
    const membership = event?.getContent().membership;
    if (!event || (membership !== 'invite' && membership !== 'leave')) return {};
    const told = this.dmServerMembership.get(room.roomId);
    const state = dmRequestState({
      membership,
      prev: text(event.getPrevContent().membership),
      changedBy: event.getSender(),
      other: partner,
      joined: room.getJoinedMemberCount(),
      spoke: room
        .getLiveTimeline()
        .getEvents()
        .some((said) => said.getSender() === partner && said.getType() !== 'm.room.member'),
      server: told?.eventId === event.getId() ? told?.membership : undefined,
    });
    return { dmPending: state === 'pending' || undefined, dmRefused: state === 'refused' || undefined };
  },

  /** Asks the homeserver whether the partner has accepted meanwhile: the client may not have heard. */
  async checkDmRequest(roomId: string): Promise<void> {
    const room = this.client.getRoom(roomId);
    const partner = this.dmMap().get(roomId);
    if (!room || !partner || !this.dmState(room, partner).dmPending) return;
    const eventId = room.currentState.getStateEvents('m.room.member', partner)?.getId();
    const told = await this.client.getStateEvent(roomId, 'm.room.member', partner).catch(() => null);
    const membership = text(told?.membership);
    if (!membership) return;
    this.dmServerMembership.set(roomId, { eventId, membership });
    this.emit(`state:${roomId}`);
  },

  /** Gives the direct conversation with whoever `target` names, a new one where there is none. */
  async openDm(target: string): Promise<string> {
    if (ehSalaExterna(target)) {
      if (!this.externas?.openDm) throw new Error(REFUSED);
      const roomId = await this.externas.openDm(target);
      if (!roomId) throw new Error('Conversas privadas não estão liberadas nesta rede.');
      return roomId;
    }
    const person = dmTarget(target, this.serverName(), this.knownPeople());
    const opening = this.opening.get(person) ?? this.openDmOnce(person).finally(() => this.opening.delete(person));
    this.opening.set(person, opening);
    return opening;
  },

  async openDmOnce(person: string): Promise<string> {
    const userId = person.startsWith('@') ? person : `@${person}:${this.serverName()}`;
    const open = this.rooms().find((entry) => entry.dmUserId === userId && !entry.dmRefused);
    const partnerLeft = this.client.getRoom(open?.id)?.getMember(userId)?.membership === 'leave';
    if (open && !partnerLeft) return open.id;
    const invitation = this.client
      .getRooms()
      .find((room) => room.getMyMembership() === 'invite' && this.inviteRequest(room)?.userId === userId);
    if (invitation && (await this.joinInvite(invitation))) return invitation.roomId;
    const check = this.dmCheck(userId);
    if (!check.ok) throw new Error(check.reason);
    await this.ensureAccount(userId);
    if (open) {
      // As a state event, because the plain invitation can't say that the conversation is direct.
      const invite = { membership: KnownMembership.Invite, is_direct: true } as const;
      await this.client.sendStateEvent(open.id, EventType.RoomMember, invite, userId);
      return open.id;
    }
    const { room_id } = await this.client.createRoom({
      is_direct: true,
      invite: [userId],
      preset: Preset.TrustedPrivateChat,
      visibility: Visibility.Private,
      initial_state: encryption(this),
    });
    await this.addDirect(userId, room_id);
    return synced(this, room_id);
  },

  /** Records a direct conversation in the account. */
  async addDirect(userId: string, roomId: string): Promise<void> {
    await this.changeAccountData('m.direct', (direct) => ({
      ...direct,
      [userId]: [...new Set([...texts(direct[userId]), roomId])],
    }));
  },

  async createGroup(userIds: string[], name = ''): Promise<string> {
    const error = groupError(userIds.length);
    if (error) throw new Error(error);
    const { room_id } = await this.client.createRoom({
      invite: userIds,
      preset: Preset.PrivateChat,
      visibility: Visibility.Private,
      name: name.trim() || undefined,
      initial_state: encryption(this),
    });
    return synced(this, room_id);
  },

  /** The people of the user's rooms. */
  knownPeople(): { userId: string; name?: string }[] {
    const people = new Map<string, { userId: string; name?: string }>();
    for (const room of this.client.getRooms()) {
      for (const { userId, membership, rawDisplayName } of room.getMembers()) {
        if (userId === this.userId || people.has(userId) || (membership !== 'join' && membership !== 'invite'))
          continue;
        people.set(userId, { userId, name: rawDisplayName || undefined });
      }
    }
    return [...people.values()];
  },

  async ensureAccount(userId: string): Promise<void> {
    await this.client.getProfileInfo(userId).catch((error: MatrixError) => {
      if (error.httpStatus === 404) throw new Error(`${localpart(userId)} não tem conta aqui`);
    });
  },
});

const encryption = ({ cryptoReady }: ChatSession) =>
  cryptoReady
    ? [{ type: 'm.room.encryption', state_key: '', content: { algorithm: 'm.megolm.v1.aes-sha2' } }]
    : undefined;

const isDirect = (event?: MatrixEvent): boolean =>
  !!(event?.getContent().is_direct || event?.getPrevContent().is_direct);

/** The partner in a room that nobody recorded as a direct conversation, but that was opened as one. */
function partnerIn(room: Room, me: string): string | null {
  if (aliasOf(room)) return null;
  const members = room
    .getMembers()
    .map(({ userId, membership, events }) => ({ userId, membership, direct: isDirect(events.member) }));
  const marked = room
    .getLiveTimeline()
    .getEvents()
    .some((event) => event.getType() === 'm.room.member' && isDirect(event));
  return directPartner({ me, members, marked });
}
