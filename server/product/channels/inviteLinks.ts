import { randomBytes } from 'node:crypto';
import { Hono } from 'hono';
import type { InvitePreview } from '../../../src/api/invites';
import { path } from '../../../src/api/operation';
import { number, record, text } from '../../../src/base/json';
import {
  BY_LINK,
  type InviteLink,
  type InviteLinkOptions,
  type InviteState,
  inviteLinkState,
  inviteStateText,
} from '../../../src/channels/invites';
import { OPERATOR } from '../../../src/text/levels';
import { localpart } from '../../../src/text/nick';
import { saved } from '../../saved';
import type { Channel, Product } from '../product';
import { body, type Env, levelIn, Refusal } from '../request';
import { isInOrWelcome } from './admission';
import { asChanserv, channelOf, channelState, peopleIn, refreshed, staffChannel } from './channelRooms';

type Invite = InviteLink & {
  revoked?: boolean;
  /** Made by somebody below operator: such a link is void while the channel is invite-only. */
  byMember?: boolean;
};

/** The most that a link's seconds and uses can be. */
const MOST = 1e9;

/** The users whose use of a link has been counted. */
const usersOf = saved('users', (_: Invite) => new Set<string>());

/**
 * `isAgain` lets somebody retry a used-up link whose use of it was counted already: they may have turned down the
 * rules, or the response was lost.
 */
function stateOf(product: Product, channel: Channel, invite: Invite, isAgain = false): InviteState {
  if (invite.revoked || (invite.byMember && channel.entryMode === 'invite')) return 'revoked';
  const state = inviteLinkState(invite, product.clock.now());
  return state === 'used_up' && isAgain ? 'valid' : state;
}

/** A link, with a function for its state for this user, whose use is spent once they have left or been removed. */
async function findInvite(product: Product, code: string, userId: string) {
  const channel = product.channels.values().find(({ invites }) => invites.has(code));
  const invite = channel?.invites.get(code);
  if (!channel || !invite) return;
  await refreshed(product, channel);
  const hasUsed = () => usersOf(invite).has(userId);
  const member = hasUsed() ? await channelState(product, channel.roomId, 'm.room.member', userId) : {};
  return {
    channel,
    invite,
    state: () => stateOf(product, channel, invite, hasUsed() && member.membership !== 'leave'),
  };
}

const shown = ({ code, created, expires, max_uses, uses, created_by_name }: Invite): InviteLink => ({
  code,
  created,
  expires,
  max_uses,
  uses,
  created_by_name,
});

export function addInvite(
  { clock }: Product,
  { invites }: Channel,
  by: string,
  { expires_in = 0, max_uses = 0 }: InviteLinkOptions = {},
  code = randomBytes(12).toString('base64').replace(/\W/g, 'x').slice(0, 10),
): Invite {
  const created = clock.now();
  const invite = {
    code,
    created,
    expires: expires_in > 0 ? created + expires_in * 1000 : undefined,
    max_uses: max_uses > 0 ? Math.ceil(max_uses) : undefined,
    uses: 0,
    created_by_name: localpart(by),
  };
  invites.set(code, invite);
  return invite;
}

/** The preview of an invite link, readable before one has an account. An invalid link tells only its state. */
export const invitePreview = (product: Product): Hono =>
  new Hono().get('/v1/invites/:code', async (c) => {
    const token = c.req.header('authorization')?.replace(/^Bearer /i, '');
    const reader = token && (await product.matrix(token, 'GET', '/account/whoami').catch(() => null));
    const found = await findInvite(product, c.req.param('code'), text(record(reader).user_id));
    const state = found?.state() ?? 'not_found';
    if (!found || state !== 'valid') return c.json({ state } satisfies InvitePreview);
    const { channel, invite } = found;
    return c.json({
      state,
      alias: channel.name,
      inviter: invite.created_by_name,
      topic: channel.topic,
      members: (await peopleIn(product, channel.roomId)).length,
      min_age: channel.minAge,
      encrypted: channel.encrypted,
      invite_only: channel.entryMode === 'invite',
    } satisfies InvitePreview);
  });

/** Making, listing, revoking and following the links that lead into a channel. */
export const inviteLinks = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .get('/v1/channels/:room/invite-links', async (c) => {
      const channel = await refreshed(product, await staffChannel(product, c));
      const living = [...channel.invites.values()].filter((one) => stateOf(product, channel, one) === 'valid');
      return c.json({ links: living.map(shown) });
    })
    .post('/v1/channels/:room/invite-links', async (c) => {
      const channel = await refreshed(product, channelOf(product, c.req.param('room')));
      const level = await levelIn(product, c, channel.roomId, channel.entryMode === 'invite' ? OPERATOR : 0);
      const { expires_in, max_uses } = await body(c);
      const options = { expires_in: Math.min(number(expires_in), MOST), max_uses: Math.min(number(max_uses), MOST) };
      const invite = addInvite(product, channel, c.var.me.userId, options);
      invite.byMember = level < OPERATOR;
      return c.json(shown(invite));
    })
    .delete('/v1/channels/:room/invite-links/:code', async (c) => {
      const invite = (await staffChannel(product, c)).invites.get(c.req.param('code'));
      if (!invite) throw new Refusal(404, inviteStateText('not_found')!);
      invite.revoked = true;
      return c.json({});
    })
    .post('/v1/invites/:code/accept', async (c) => {
      const { userId } = c.var.me;
      const found = await findInvite(product, c.req.param('code'), userId);
      const living = () => {
        const state = found?.state() ?? 'not_found';
        if (!found || state !== 'valid') throw new Refusal(410, inviteStateText(state)!);
        return { room: found.channel.roomId, invite: found.invite };
      };
      const { room, invite } = living();
      if (await isInOrWelcome(product, room, userId)) return c.json({ room, already_member: true });

      // Checked again because of a race for the last use; nothing is awaited until this one is counted.
      living();
      const isFirst = !usersOf(invite).has(userId);
      usersOf(invite).add(userId);
      invite.uses += Number(isFirst);
      try {
        await asChanserv(product, 'POST', path`/rooms/${room}/invite`, { user_id: userId, reason: BY_LINK });
      } catch (error) {
        if (isFirst && usersOf(invite).delete(userId)) invite.uses -= 1;
        throw error;
      }
      return c.json({ room, already_member: false });
    });
