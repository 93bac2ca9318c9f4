import { type ICreateRoomOpts, Preset, type Room, Visibility } from 'matrix-js-sdk';
import { type Json, text, texts } from '../../base/json';
import { pause } from '../../base/promises';
import { groupError } from '../../text/chatTexts';
import { directPartner, dmRequestState, dmTarget } from '../../text/conversation';
import { localpart } from '../../text/nick';
import type { ChatSession } from '../ChatSession';
import { GROUP_EVENT, GROUP_REQUEST } from '../eventTypes';
import { members } from '../members';
import type { RoomEntry } from '../records';
import { requireAccount, requireSynced, synced } from '../rooms/arrival';
import { ehSalaExterna, REFUSED } from '../rooms/externalRooms';
import { isMissing } from '../rooms/joining';
import { aliasOf, hasOthers, isConversation, stateContent } from '../rooms/roomState';

/**
 * Race: if the partner opened the conversation at the same moment, their invitation has arrived by the end of this
 * pause.
 */
const CROSSING_MS = 500;

export const directTalksState = () => ({
  /** Running requests by partner, so that two taps open one conversation. */
  opening: new Map<string, Promise<string>>(),
  /**
   * The partner's membership as the homeserver answered it, which counts while the client still holds the state event
   * `eventId`.
   */
  dmServerMembership: new Map<string, { eventId?: string; membership: string }>(),
  /** The ids of requests for new groups that got no answer, by their name and people. */
  unansweredGroups: new Map<string, string>(),
});

/** Talks with chosen people: direct conversations and groups. */
export const directTalks = members({
  /** The direct conversations that the account has recorded, with their partners. */
  recordedDms(): ReadonlyMap<string, string> {
    const read = () => {
      const recorded = Object.entries(this.accountData('m.direct'));
      return new Map(recorded.flatMap(([userId, rooms]) => texts(rooms).map((id) => [id, userId])));
    };
    return this.memo('recordedDms', read, 'account:m.direct');
  },

  /** The partner in each direct conversation, by room id. */
  dmMap(): Map<string, string> {
    const find = () => {
      // With those that the client doesn't know yet, as while it reads the first events of a room.
      const partners = new Map(this.recordedDms());
      for (const room of this.client.getRooms()) {
        const { roomId } = room;
        const known = partners.get(roomId);
        const read = () => partnerIn(room, this.userId, known);
        const partner = this.memo(`partner:${roomId} ${known}`, read, `state:${roomId}`);
        if (partner) partners.set(roomId, partner);
        else partners.delete(roomId);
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

  /** Asks the homeserver whether the partner has accepted meanwhile: the client's state may be stale. */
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
    await requireAccount(this);
    const talk = () => this.rooms().find((entry) => entry.dmUserId === userId && !entry.dmRefused);
    const room = this.client.getRoom(talk()?.id);
    // Lazy loading may leave out both the partner who left long ago and a third person who is still there.
    if (room && !room.getMember(userId)) await room.loadMembersIfNeeded();
    const open = talk();
    if (open && !this.partnerLeft(open.id)) return open.id;
    const accepted = await acceptFrom(this, userId);
    // Some invitations are marked as direct though they lead into a group.
    if (accepted && this.dmMap().has(accepted)) return accepted;
    if (open) {
      await this.askBack(open.id);
      return open.id;
    }
    requireFriend(this, userId);
    await this.ensureAccount(userId);
    const roomId = await createTalk(this, { is_direct: true, invite: [userId], preset: Preset.TrustedPrivateChat });
    await Promise.all([this.addDirect(userId, roomId), synced(this, roomId).then(() => pause(CROSSING_MS))]);
    // Both people settle on the same room before anybody writes. If the invitation can't be accepted now, it is later.
    await acceptFrom(this, userId).catch(() => {});
    return this.doubles().get(roomId) ?? roomId;
  },

  /** Whether the user is alone in a direct conversation, which the partner left or refused. */
  partnerLeft(roomId: string): boolean {
    const room = this.client.getRoom(roomId);
    const partner = room && !aliasOf(room) && this.dmMap().get(roomId);
    if (!partner) return false;
    const member = room.getMember(partner);
    // Lazy loading: the sync leaves out people who left long ago.
    return member ? member.membership === 'leave' : room.getInvitedAndJoinedMemberCount() === 1;
  },

  /**
   * Invites the partner who left a direct conversation, if they are friends. What is sent from then on is encrypted for
   * them too.
   */
  async askBack(roomId: string): Promise<void> {
    const partner = this.dmMap().get(roomId)!;
    requireFriend(this, partner);
    // As a state event, because the plain invitation can't say that the conversation is direct.
    const invite = (now: Json) =>
      now.membership === 'invite' || now.membership === 'join' ? now : { membership: 'invite', is_direct: true };
    await this.changeState(roomId, 'm.room.member', invite, partner);
    await requireSynced(this, () => !this.partnerLeft(roomId));
  },

  /** Records a direct conversation in the account. */
  async addDirect(userId: string, roomId: string): Promise<void> {
    await this.changeAccountData('m.direct', (direct) => ({
      ...direct,
      [userId]: [...new Set([...texts(direct[userId]), roomId])],
    }));
  },

  /** Idempotent: a retry after a lost answer goes on with the group that was made all the same. */
  async createGroup(userIds: string[], name = ''): Promise<string> {
    const error = groupError(userIds.length);
    if (error) throw new Error(error);
    await requireAccount(this);
    const key = [name, ...userIds.toSorted()].join(' ');
    const earlier = this.unansweredGroups.get(key);
    const requestId = earlier ?? this.client.makeTxnId();
    this.unansweredGroups.set(key, requestId);
    const group = {
      invite: userIds,
      preset: Preset.PrivateChat,
      name: name.trim() || undefined,
      creation_content: { [GROUP_REQUEST]: requestId },
    };
    const roomId = await createTalk(this, group, earlier && (await groupOf(this, earlier)));
    this.unansweredGroups.delete(key);
    return synced(this, roomId);
  },

  /** The people of the user's rooms, and the friends who are in none of them, by their last known nick. */
  knownPeople(): { userId: string; name?: string }[] {
    const people = new Map<string, { userId: string; name?: string }>();
    const newest = (userId: string) => this.client.getUser(userId)?.rawDisplayName;
    for (const room of this.client.getRooms()) {
      for (const { userId, membership, rawDisplayName } of room.getMembers()) {
        if (userId === this.userId || people.has(userId) || (membership !== 'join' && membership !== 'invite'))
          continue;
        people.set(userId, { userId, name: newest(userId) || rawDisplayName || undefined });
      }
    }
    for (const userId of this.friends()) if (!people.has(userId)) people.set(userId, { userId, name: newest(userId) });
    return [...people.values()];
  },

  /** Whether there is somebody of that id; true also when the homeserver doesn't tell. */
  async hasAccount(userId: string): Promise<boolean> {
    return this.client.getProfileInfo(userId).then(
      () => true,
      (error) => !isMissing(error),
    );
  },

  async ensureAccount(userId: string): Promise<void> {
    if (!(await this.hasAccount(userId))) throw new Error(`${localpart(userId)} não tem conta aqui`);
  },
});

/** Enters the conversation to which somebody has invited the user; gives its id where there is one. */
async function acceptFrom(session: ChatSession, userId: string): Promise<string | undefined> {
  const isFromThem = (room: Room) =>
    room.getMyMembership() === 'invite' && session.inviteRequest(room)?.userId === userId;
  const invitation = session.client.getRooms().find(isFromThem);
  return invitation && (await session.joinInvite(invitation)) ? synced(session, invitation.roomId) : undefined;
}

function requireFriend(session: ChatSession, userId: string): void {
  const check = session.dmCheck(userId);
  if (!check.ok) throw new Error(check.reason);
}

const ENCRYPTION = { type: 'm.room.encryption', state_key: '', content: { algorithm: 'm.megolm.v1.aes-sha2' } };

/** Makes a private room, encrypted where this device can, unless an earlier attempt has `made` it. */
async function createTalk(session: ChatSession, talk: ICreateRoomOpts, made?: string): Promise<string> {
  const { client, cryptoReady, madeWith } = session;
  const create = () =>
    client.createRoom({
      ...talk,
      visibility: Visibility.Private,
      initial_state: cryptoReady ? [ENCRYPTION] : undefined,
    });
  const roomId = made ?? (await create()).room_id;
  madeWith.set(roomId, { encrypted: cryptoReady, invited: talk.invite ?? [] });
  return roomId;
}

/** The group that a request made, if the user is in it. The sync may not have brought it yet. */
async function groupOf({ client }: ChatSession, requestId: string): Promise<string | undefined> {
  for (const roomId of (await client.getJoinedRooms()).joined_rooms) {
    const room = client.getRoom(roomId);
    const creation = room
      ? stateContent(room, 'm.room.create')
      : await client.getStateEvent(roomId, 'm.room.create', '');
    if (creation[GROUP_REQUEST] === requestId) return roomId;
  }
}

/** The partner in a direct conversation. With a third person in it, or invited, it is a group, whatever is recorded. */
function partnerIn(room: Room, me: string, recorded?: string): string | null {
  const partner = recorded ?? openedFor(room, me);
  return partner && !hasOthers(room, [me, partner]) ? partner : null;
}

/**
 * The partner in a room that nobody recorded as a direct conversation, but that was opened as one. Anybody can write
 * `is_direct` into a membership: it counts only in the invitations, where it asks the invited person first.
 */
function openedFor(room: Room, me: string): string | null {
  if (room.getAccountData(GROUP_EVENT)) return null;
  // Invitations to channels are accepted without asking, so their `is_direct` proves nothing.
  if (!isConversation(room)) return null;
  const members = room.getMembers();
  const invitations = [...room.currentState.getStateEvents('m.room.member'), ...room.getLiveTimeline().getEvents()]
    .filter((event) => event.isState() && event.getType() === 'm.room.member')
    .flatMap((event) => [event.getContent(), event.getPrevContent()])
    .filter(({ membership }) => membership === 'invite');
  const marked = invitations.length > 0 && invitations.every(({ is_direct }) => is_direct);
  return directPartner({ me, members, marked, creator: room.getCreator() ?? '' });
}
