import { canEnterMinAge } from '../../../src/account/age';
import { type Json, number, record } from '../../../src/base/json';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { MODES_EVENT } from '../../../src/text/modesState';
import { isMasked } from '../../homeserver/channelModule';
import { ageOf } from '../account/age';
import type { Check } from '../checks';
import type { Product } from '../product';
import { Refusal } from '../request';
import { agentAccounts } from './agents';
import { channelState } from './channelRooms';

/** Why a channel with these settings and power levels is not for somebody. No password or invitation gets round it. */
export function notAdmitted(product: Product, userId: string, settings: Json, levels: Json = {}): string | undefined {
  const account = product.accounts.get(userId);
  const minAge = number(settings.min_age);
  const { band, age } = account ? ageOf(account, product.clock.now()) : { band: 'unknown' as const, age: 0 };
  if (minAge && !canEnterMinAge(band, age, minAge)) return `este canal é para ${minAge}+`;
  const hasRole = number(record(levels.users)[userId]) > 0;
  if (settings.verified_only === true && !account?.verified && !hasRole)
    return 'este canal é só para usuários verificados';
}

/** Why the minimum age keeps somebody who is in the channel from speaking there. Who never gave an age goes on. */
export const tooYoung = (product: Product, userId: string, { min_age }: Json): string | undefined =>
  product.accounts.get(userId)?.birthday.nascimento ? notAdmitted(product, userId, { min_age }) : undefined;

export const admission: Check = (product, { act, userId, event, state }) => {
  if (act === 'join' && !agentAccounts(product).has(userId))
    return notAdmitted(product, userId, state(CHANNEL_EVENT), state('m.room.power_levels'));
  // A setting is a state event: a young founder can lower the age again.
  if (act === 'write' && event.state_key === undefined) return tooYoung(product, userId, state(CHANNEL_EVENT));
};

/** Whether a channel bans somebody, by name or by a mask. A mask doesn't reach those who are in. */
export const isBanned = (membership: unknown, modes: Json, userId: string): boolean =>
  membership === 'ban' || (membership !== 'join' && isMasked(modes, userId));

/** Whether somebody is in the channel already. Refuses those who could not follow an invitation to it. */
export async function isInOrWelcome(product: Product, room: string, userId: string): Promise<boolean> {
  const [{ membership }, settings, levels, modes] = await Promise.all([
    channelState(product, room, 'm.room.member', userId),
    channelState(product, room, CHANNEL_EVENT),
    channelState(product, room, 'm.room.power_levels'),
    channelState(product, room, MODES_EVENT),
  ]);
  if (membership === 'join') return true;
  if (isBanned(membership, modes, userId)) throw new Refusal(403, 'você está bloqueado neste canal');
  const refusal = notAdmitted(product, userId, settings, levels);
  if (refusal) throw new Refusal(403, refusal);
  return false;
}
