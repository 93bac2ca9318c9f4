import { ignore } from '../../base/ignore';
import { number, text } from '../../base/json';
import { keepMuted } from '../../channels/timedMutes';
import { channelKeyProof } from '../../text/digest';
import { FMT } from '../../text/format';
import { HALF_OPERATOR, OPERATOR, OWNER_POWER } from '../../text/levels';
import { slowWait } from '../../text/modes';
import {
  applyModesState,
  applyPowerModes,
  channelFlags,
  isMask,
  MODES_EVENT,
  type ModesState,
  talkLevel,
  topicLevel,
} from '../../text/modesState';
import { type ModeChange, modeDef } from '../../text/modeTable';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import { typedNick } from '../rooms/names';
import { stateContent } from '../rooms/roomState';
import { POWER_LEVELS } from './powers';

/** A channel's modes as switches. */
export interface ModeFlags {
  m: boolean;
  t: boolean;
  i: boolean;
  c: boolean;
  M: boolean;
  C: boolean;
  V: boolean;
  N: boolean;
  k: boolean;
  /** The most people that fit in; 0 for no limit. */
  limit: number;
  /** Slow mode: seconds between two messages of one person; 0 when it is off. */
  slow: number;
}

const NO_ROLE = 'você não tem cargo para mudar modos aqui';

export const modes = members({
  modesState(roomId: string): ModesState {
    return stateContent(this.client.getRoom(roomId), MODES_EVENT);
  },

  /** The modes as one text, such as "+nt". */
  async modes(roomId: string): Promise<string> {
    const listed = await isPublic(this, roomId).catch(() => true);
    return channelFlags({
      joinRule: joinRule(this, roomId),
      pl: this.powerLevels(roomId),
      listed,
      modes: this.modesState(roomId),
    });
  },

  modeFlags(roomId: string): ModeFlags {
    const read = (): ModeFlags => {
      const levels = this.powerLevels(roomId);
      const base = number(levels.users_default);
      const state = this.modesState(roomId);
      return {
        m: talkLevel(levels) > base,
        t: topicLevel(levels) > base,
        i: !!state.invite_only || joinRule(this, roomId) === 'invite',
        c: !!state.no_colors,
        M: !!state.no_voice_msgs,
        C: !!state.video_only,
        V: !!state.no_video,
        N: !!state.no_calls,
        k: !!state.key,
        limit: number(state.limit),
        slow: number(state.slow),
      };
    };
    return this.memo(`modes:${roomId}`, read, `state:${roomId}`);
  },

  /** Whether the public room directory lists the room. */
  isListed(roomId: string): Promise<boolean> {
    return isPublic(this, roomId);
  },

  /** Rate limit of the slow mode: seconds until the user may send the next message. */
  slowWait(roomId: string): number {
    const { slow } = this.modeFlags(roomId);
    const room = this.client.getRoom(roomId);
    if (!slow || !room || this.powerOf(roomId, this.userId) >= HALF_OPERATOR) return 0;
    const last = this.eventsOf(room)
      .filter(
        (event) =>
          event.getSender() === this.userId && event.getType() === 'm.room.message' && event.status !== 'not_sent',
      )
      .at(-1);
    return Math.min(slow, slowWait(slow, last ? this.lineEvent(last).ts : 0, this.serverNow()));
  },

  /** Why the channel doesn't take a message for its colours, or null. */
  colorBlocked(roomId: string, body: string): string | null {
    const isBlocked =
      body.includes(FMT.color) && !!this.modesState(roomId).no_colors && this.powerOf(roomId, this.userId) < OPERATOR;
    return isBlocked ? 'Este canal não aceita mensagens com cor. Tire a cor e envie de novo.' : null;
  },

  /** Why the channel doesn't take the user's voice messages, or null. */
  voiceBlocked(roomId: string): string | null {
    const isBlocked = !!this.modesState(roomId).no_voice_msgs && this.powerOf(roomId, this.userId) < OPERATOR;
    return isBlocked ? 'este canal não aceita mensagens de voz' : null;
  },

  noPowerModesError(roomId: string, level: number): string {
    const room = this.room(roomId);
    return room?.kind === 'channel' && !room.registered && level >= OPERATOR
      ? 'este canal não é registrado: só o Founder (~) dá voz, op ou muda +m/+t. Registre o canal (menu ⋮ › Registrar canal) para virar Founder'
      : NO_ROLE;
  },

  /**
   * Applies each change to what holds it: the power levels, the modes' state event, the directory or the members. This
   * is no transaction: the first failure ends it, and what was changed before stays.
   */
  async setModes(roomId: string, changes: readonly ModeChange[]): Promise<void> {
    const ofPowers = changes.filter(isOfPowers);
    const ofState = changes.filter(isOfState);
    if (ofPowers.length) await changePowers(this, roomId, ofPowers);
    if (ofState.length) await changeModesState(this, roomId, ofState);
    for (const { sign, mode, arg } of changes) {
      if (mode === 's') {
        await this.client.setRoomDirectoryVisibility(roomId, (sign === '+' ? 'private' : 'public') as never);
      }
      if (mode === 'b' && arg && !isMask(arg)) {
        await (sign === '+' ? banTyped(this, roomId, arg) : this.liftBan(roomId, arg));
      }
    }
  },
});

const joinRule = (session: ChatSession, roomId: string): string =>
  text(stateContent(session.client.getRoom(roomId), 'm.room.join_rules').join_rule);

const isPublic = async (session: ChatSession, roomId: string): Promise<boolean> =>
  (await session.client.getRoomDirectoryVisibility(roomId)).visibility === 'public';

/** Whether a mode is kept in the power levels. */
export const isOfPowers = ({ mode }: ModeChange): boolean =>
  modeDef(mode)?.kind === 'prefix' || mode === 'm' || mode === 't';

const isOfState = ({ mode, arg = '' }: ModeChange): boolean =>
  mode === 'b' ? isMask(arg) : 'eI'.includes(mode) ? arg !== '' : 'klWciMCVN'.includes(mode);

async function changePowers(session: ChatSession, roomId: string, changes: ModeChange[]): Promise<void> {
  const mine = session.oper ? Number.POSITIVE_INFINITY : session.powerOf(roomId, session.userId);
  if (mine < session.levels(roomId).powers) throw new Error(session.noPowerModesError(roomId, mine));
  if (changes.some(({ arg }) => arg && !arg.includes(':'))) await session.client.getRoom(roomId)?.loadMembersIfNeeded();
  for (const change of changes) refuseRole(session, roomId, change, mine);
  await session.changeState(roomId, POWER_LEVELS, (levels) =>
    keepMuted(
      levels,
      applyPowerModes(levels, changes, (who) => session.resolveUser(roomId, who)),
    ),
  );
}

/** Nobody takes a role from an equal, or hands out their own. Founders can't give up theirs: nobody could give it back. */
function refuseRole(session: ChatSession, roomId: string, { sign, mode, arg }: ModeChange, mine: number): void {
  const role = modeDef(mode);
  if (!role?.power) return;
  const userId = arg && session.resolveUser(roomId, arg);
  const isOwnFoundership = userId === session.userId && mine >= OWNER_POWER;
  if (userId && (sign === '-' || isOwnFoundership) && session.powerOf(roomId, userId) >= mine) {
    throw new Error(`${typedNick(arg)} tem cargo igual ou maior que o seu`);
  }
  if (role.power >= mine) throw new Error(`só quem está acima de ${role.name} pode dar ou tirar +${mode}`);
  // A name that fits nobody here may be a typo, and anybody can register it.
  const isHere = userId && session.client.getRoom(roomId)?.getMember(userId)?.membership === 'join';
  if (arg && sign === '+' && !isHere && !arg.includes(':')) throw new Error(`${typedNick(arg)} não está neste canal`);
}

async function banTyped(session: ChatSession, roomId: string, who: string): Promise<void> {
  const person = await session.findPerson(roomId, who);
  await session.ensureKnown(who, person);
  await session.ban(roomId, person.id);
}

/**
 * Exceptions are stored by user id, because anybody can take a nick, and as typed where nobody has the name. Removing
 * tries both.
 */
async function withPerson(session: ChatSession, roomId: string, change: ModeChange): Promise<ModeChange[]> {
  const { sign, mode, arg = '' } = change;
  if (!'eI'.includes(mode) || isMask(arg)) return [change];
  if (sign === '+') {
    const person = await session.newcomer(roomId, arg);
    const stored = session.ensureKnown(arg, person).then(
      () => person.id,
      () => arg,
    );
    return [{ ...change, arg: await stored }];
  }
  const found = await session.findPerson(roomId, arg).catch(() => undefined);
  return found ? [change, { ...change, arg: found.id }] : [change];
}

async function changeModesState(session: ChatSession, roomId: string, changes: ModeChange[]): Promise<void> {
  if (!session.canEditChannel(roomId)) throw new Error(NO_ROLE);
  const named = (await Promise.all(changes.map((change) => withPerson(session, roomId, change)))).flat();
  const proof = (password: string) => channelKeyProof(roomId, password);
  let next: ModesState = {};
  await session.changeState(roomId, MODES_EVENT, (state) => {
    next = applyModesState(state, named, proof);
    return next;
  });
  const changed = (letter: string) => changes.some(({ mode }) => mode === letter);
  if (changed('k')) ignore(session.product?.setChannelAccess(roomId, !!text(next.key)));
  // From now on the modes alone decide who may join: Matrix's own join rule would refuse even those who have an invite
  // exception.
  if (changed('i') && joinRule(session, roomId) === 'invite') {
    await session.writeState(roomId, 'm.room.join_rules', { join_rule: 'public' });
  }
}
