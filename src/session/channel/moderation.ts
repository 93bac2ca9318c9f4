import type { Room } from 'matrix-js-sdk';
import { ignore } from '../../base/ignore';
import { type Json, label, texts } from '../../base/json';
import { liftExpired, mutedUntilOf, withMuted } from '../../channels/timedMutes';
import { because } from '../../text/chatTexts';
import { autoRejoinOn, shouldRejoin } from '../../text/conversation';
import { MODES_EVENT, talkLevel } from '../../text/modesState';
import { localpart, withoutRoleSign } from '../../text/nick';
import type { ChatSession } from '../ChatSession';
import { REJOIN_EVENT } from '../eventTypes';
import { members } from '../members';
import { memberNick, typedNick } from '../rooms/names';
import { aliasOf } from '../rooms/roomState';
import { operApiTo } from './oper';
import { POWER_LEVELS } from './powers';

const REJOIN_DELAY_MS = 1500;

/** Somebody whom a typed line names. */
export interface FoundPerson {
  id: string;
  /** Empty for somebody who was never in the room. */
  membership: string;
  name: string;
}

const bare = (who: string): string => withoutRoleSign(who).toLowerCase();

/** Those who go by a name in the rooms that the user is in. Elsewhere people may have dropped theirs since. */
function namesakes({ client, userId: me }: ChatSession, name: string): string[] {
  const rooms = client.getRooms().filter((room) => room.getMyMembership() === 'join');
  return rooms
    .flatMap((room) => room.getJoinedMembers())
    .filter(({ userId, rawDisplayName }) => userId !== me && rawDisplayName.trim().toLowerCase() === name)
    .map(({ userId }) => userId);
}

/** The ids lose their "@": error texts replace whole user ids by nicks, and the nick is what is ambiguous here. */
const ambiguous = (who: string, ids: string[]): Error =>
  new Error(`mais de uma pessoa aqui se chama ${typedNick(who)}; use ${ids.map((id) => id.slice(1)).join(' ou ')}`);

/** What operators do to people. Checks no rights: callers ask for those first, and the server enforces them. */
export const moderation = members({
  bannedUsers(roomId: string): { id: string; name: string }[] {
    const list = () => {
      const room = this.client.getRoom(roomId);
      const banned = room?.getMembersWithMembership('ban') ?? [];
      return banned.map(({ userId: id }) => ({ id, name: memberNick(room!, id) }));
    };
    return this.memo(`banned:${roomId}`, list, `state:${roomId}`);
  },

  async kick(roomId: string, userId: string, reason = ''): Promise<void> {
    const staff = operApiTo('kick', this, roomId, userId);
    await (staff ? staff.saPart(userId, roomId, reason) : this.client.kick(roomId, userId, reason || undefined));
  },

  async ban(roomId: string, userId: string, reason = ''): Promise<void> {
    const staff = operApiTo('ban', this, roomId, userId);
    if (!staff) return void (await this.client.ban(roomId, userId, reason || undefined));
    await this.changeState(roomId, MODES_EVENT, (modes) => ({
      ...modes,
      bans: [...new Set(texts(modes.bans)).add(userId)],
    }));
    if (this.client.getRoom(roomId)?.getMember(userId)?.membership === 'join')
      await staff.saPart(userId, roomId, reason);
  },

  async unban(roomId: string, userId: string): Promise<void> {
    await this.client.unban(roomId, userId);
  },

  /** Lets somebody in again who is banned, or named in the list of bans, or both. */
  async liftBan(roomId: string, who: string): Promise<void> {
    const { id, membership } = await this.findPerson(roomId, who, 'ban');
    const isEntry = (entry: string) => entry === who || entry.toLowerCase() === id.toLowerCase();
    const isListed = texts(this.modesState(roomId).bans).some(isEntry);
    if (isListed) {
      await this.changeState(roomId, MODES_EVENT, (modes) => ({
        ...modes,
        bans: texts(modes.bans).filter((entry) => !isEntry(entry)),
      }));
    }
    if (membership === 'ban' || !isListed) await this.unban(roomId, id);
  },

  async invite(roomId: string, who: string): Promise<void> {
    const person = await this.newcomer(roomId, who);
    await this.ensureKnown(who, person);
    await this.client.invite(roomId, person.id);
  },

  /** Somebody who is to be let in. Fails where the name fits several people. */
  async newcomer(roomId: string, who: string): Promise<FoundPerson> {
    const person = await this.findPerson(roomId, who.trim());
    if (who.includes(':')) return person;
    const typed = bare(who.trim());
    const account = `@${typed}:${this.serverName()}`;
    // Against impersonation: the name may be one person's account, and the nick of others, here or in another room.
    const people = new Set([account, person.id]);
    if (person.membership !== 'join') for (const id of namesakes(this, typed)) people.add(id);
    if (people.size > 1 && !(await this.hasAccount(account))) people.delete(account);
    if (people.size > 1) throw ambiguous(who, [...people]);
    return person;
  },

  /**
   * Fails for a typed name that nobody has: a homeserver invites and bans it all the same, and a typo would look as if it
   * had worked. Whole ids pass, because some homeservers hide profiles.
   */
  async ensureKnown(who: string, { id, membership }: FoundPerson): Promise<void> {
    if (!membership && !who.includes(':')) await this.ensureAccount(id);
  },

  /** Silences a member, until a time or for good, or gives the voice back. */
  async setMuted(roomId: string, userId: string, muted: boolean, until?: number): Promise<void> {
    await this.changeState(roomId, POWER_LEVELS, (levels) =>
      withMuted(levels, userId, talkLevel(levels), muted, until),
    );
  },

  mutedUntil(roomId: string, userId: string): number | undefined {
    return mutedUntilOf(this.powerLevels(roomId), userId);
  },

  /** Gives people their voice back where the time is over and the user may. */
  async liftExpiredMutes(now?: number): Promise<void> {
    const lifted = (levels: Json) => liftExpired(levels, talkLevel(levels), now ?? this.serverNow());
    for (const { roomId } of this.client.getRooms()) {
      if (!lifted(this.powerLevels(roomId)) || this.powerOf(roomId, this.userId) < this.levels(roomId).powers) continue;
      await this.changeState(roomId, POWER_LEVELS, (levels) => lifted(levels) ?? levels).catch(() => {});
    }
  },

  /**
   * The user id that a typed name stands for: of somebody with that membership, else of anybody who was in the room, else
   * one made from the name. An account's name goes before a nick, which anybody may take. Fails where several have the
   * same.
   */
  resolveUser(roomId: string, who: string, wanted: 'join' | 'ban' = 'join'): string {
    const typed = bare(who);
    if (typed.includes(':')) return `@${typed.replace(/^@/, '')}`;
    const members = this.client.getRoom(roomId)?.getMembers() ?? [];
    const first = members.filter(({ membership }) => membership === wanted);
    for (const people of [first, members]) {
      const accounts = people.filter(({ userId }) => localpart(userId).toLowerCase() === typed);
      const nicks = people.filter(({ rawDisplayName }) => rawDisplayName.toLowerCase() === typed);
      const [found, ...others] = accounts.length ? accounts : nicks;
      if (others.length)
        throw ambiguous(
          who,
          [found!, ...others].map(({ userId }) => userId),
        );
      if (found) return found.userId;
    }
    return `@${typed}:${this.serverName()}`;
  },

  async findPerson(roomId: string, who: string, wanted?: 'join' | 'ban'): Promise<FoundPerson> {
    const room = this.client.getRoom(roomId);
    await room?.loadMembersIfNeeded().catch(() => {});
    const id = this.resolveUser(roomId, who, wanted);
    const member = room?.getMember(id);
    const name = typedNick(who);
    return { id, membership: member?.membership ?? '', name: member ? memberNick(room!, id, name) : name };
  },

  /** Whether the user goes back into a channel that somebody takes them out of. */
  autoRejoin(): boolean {
    return autoRejoinOn(this.accountData(REJOIN_EVENT));
  },

  async setAutoRejoin(on: boolean): Promise<void> {
    await this.writeAccountData(REJOIN_EVENT, { on });
  },

  maybeRejoin(room: Room, membership: string, prev?: string): void {
    const ownEvent = () => room.currentState.getStateEvents('m.room.member', this.userId);
    const kick = ownEvent();
    const by = kick?.getSender() ?? '';
    const channel = !!aliasOf(room);
    if (!shouldRejoin({ membership, prev, by, me: this.userId, channel, enabled: this.autoRejoin() })) return;
    const reason = this.hasBlocked(by) ? '' : because(label(kick?.getContent().reason));
    const rejoin = async () => {
      // Race: during the delay the user may have rejoined by hand, and even been banned and unbanned.
      if (ownEvent()?.getId() !== kick?.getId()) return;
      await this.joinRoomId(room.roomId);
      this.say(room.roomId, `Você foi tirado do canal por ${memberNick(room, by)}${reason} e voltou automaticamente.`);
    };
    this.after(REJOIN_DELAY_MS, () => ignore(rejoin()));
  },
});
