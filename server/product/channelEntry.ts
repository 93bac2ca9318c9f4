/*
 * Serves the ways into a channel: previews of its invite links, its rules and who accepted them,
 * its greeting, and the making, listing, revoking and accepting of links. Links and accepted
 * versions are kept in maps on the product's Channel objects, while the rules come from the
 * channel's state. The preview needs no account; the other routes work for the signed-in
 * requester. Accepting a link only has ChanServ invite the person, who must still join the room.
 */
import { randomBytes } from 'node:crypto';
import { Hono } from 'hono';
import type { InvitePreview } from '../../src/api/channels';
import { path } from '../../src/api/operation';
import { canEnterMinAge } from '../../src/app/age';
import { number, record, text, texts } from '../../src/base/json';
import { type InviteState, inviteLinkState, inviteStateText } from '../../src/channels/invites';
import { welcomeModeOf, welcomePreview } from '../../src/channels/welcome';
import { CHANNEL_EVENT } from '../../src/session/eventTypes';
import { MODES_EVENT } from '../../src/text/modes';
import { localpart } from '../../src/text/nick';
import { ageOf } from './age';
import { asChanserv, channelOf, channelState, refreshed } from './channelRooms';
import type { Channel, Product } from './product';
import { body, type Env, levelIn, OPERATOR, Refusal } from './request';

/**
 * Taken from the map in Channel, so the two cannot drift apart.
 */
type Invite = Channel['invites'] extends Map<string, infer T> ? T : never;

/**
 * Revocation is looked at first, so a link that is both revoked and expired is reported as
 * revoked.
 */
const stateOf = (product: Product, invite?: Invite): InviteState => {
  if (!invite) return 'not_found';
  return invite.revoked ? 'revoked' : inviteLinkState(invite, product.clock.now());
};

/**
 * Codes carry no hint of their channel, so the channels are searched in turn and the first that
 * has the code is taken. Both fields are undefined for an unknown code.
 */
const findInvite = ({ channels }: Product, code: string): { channel?: Channel; invite?: Invite } => {
  const channel = [...channels.values()].find(({ invites }) => invites.has(code));
  return { channel, invite: channel?.invites.get(code) };
};

/** What an invite link leads to; people read it before they have an account. */
export const invitePreview = (product: Product): Hono =>
  new Hono().get('/v1/invites/:code', async (c) => {
    const { channel, invite } = findInvite(product, c.req.param('code'));
    if (!channel || !invite) return c.json({ state: 'not_found' } satisfies InvitePreview);
    // All four are awaited before the preview is built, because topic, minAge and entryMode are
    // read from the channel that refreshed works on.
    const [members, modes, encryption] = await Promise.all([
      asChanserv(product, 'GET', path`/rooms/${channel.roomId}/joined_members`),
      channelState(product, channel.roomId, MODES_EVENT),
      channelState(product, channel.roomId, 'm.room.encryption'),
      refreshed(product, channel),
    ]);
    // A revoked or expired link still gets a full preview; only its state tells the difference.
    // One joined account is left out of the count, so 5 joined give 4 members.
    const preview: InvitePreview = {
      state: stateOf(product, invite),
      alias: channel.name,
      inviter: invite.created_by_name,
      topic: channel.topic,
      members: Object.keys(record(members.joined)).length - 1,
      min_age: channel.minAge,
      encrypted: 'algorithm' in encryption,
      invite_only: channel.entryMode === 'invite' || modes.invite_only === true,
    };
    return c.json(preview);
  });

/** The ways into a channel: its rules, its greeting and its invite links. */
export function channelEntry(product: Product): Hono<Env> {
  const find = (room: string) => channelOf(product, room);
  const rulesOf = async (room: string) => record((await channelState(product, room, CHANNEL_EVENT)).rules);

  return new Hono<Env>()
    .get('/v1/channels/:room/rules/preview', async (c) => {
      const { items, version, welcome, show_on_join } = await rulesOf(c.req.param('room'));
      return c.json({ items, version, welcome, show_on_join });
    })
    .get('/v1/channels/:room/rules/accepted', (c) =>
      c.json({ version: product.channels.get(c.req.param('room'))?.accepted.get(c.var.me.userId) ?? 0 }),
    )
    .post('/v1/channels/:room/rules/accept', async (c) => {
      const version = number((await body(c)).version);
      // One version is kept per person and channel; accepting again replaces it.
      find(c.req.param('room')).accepted.set(c.var.me.userId, version);
      return c.json({ version });
    })
    .post('/v1/channels/:room/greet', async (c) => {
      const room = c.req.param('room');
      await levelIn(product, c, room);
      const { welcome_mode, welcome, welcome_messages } = await rulesOf(room);
      const nick = localpart(c.var.me.userId);
      const greeting = welcomePreview(welcomeModeOf(welcome_mode), text(welcome), texts(welcome_messages), nick);
      const message = { msgtype: 'm.text', body: greeting };
      // An empty greeting posts nothing. The random UUID is the Matrix transaction id: a repeated
      // one would be taken for a retry and post no new message.
      if (greeting)
        await asChanserv(product, 'PUT', path`/rooms/${room}/send/m.room.message/${crypto.randomUUID()}`, message);
      return c.json({});
    })

    .get('/v1/channels/:room/invite-links', async (c) => {
      const { roomId, invites } = find(c.req.param('room'));
      await levelIn(product, c, roomId, OPERATOR);
      return c.json({ links: [...invites.values()].filter((invite) => stateOf(product, invite) === 'valid') });
    })
    .post('/v1/channels/:room/invite-links', async (c) => {
      const { roomId, entryMode, invites } = find(c.req.param('room'));
      // Where people enter by invitation only, a link opens the door, so making one takes an
      // operator; elsewhere level 0 is enough.
      await levelIn(product, c, roomId, entryMode === 'invite' ? OPERATOR : 0);
      const { expires_in, max_uses } = await body(c);
      const created = product.clock.now();
      // Twelve random bytes give 16 base64 characters without padding; plus and slash become x, so
      // the code fits into a path, and the first 10 are kept. The lifetime comes in seconds and
      // the clock runs in milliseconds: 3600 expires 3,600,000 after created. A lifetime or a
      // maximum that is not above 0 is left undefined.
      const invite: Invite = {
        code: randomBytes(12).toString('base64').replace(/\W/g, 'x').slice(0, 10),
        created,
        expires: number(expires_in) > 0 ? created + number(expires_in) * 1000 : undefined,
        max_uses: number(max_uses) > 0 ? number(max_uses) : undefined,
        uses: 0,
        created_by_name: localpart(c.var.me.userId),
      };
      invites.set(invite.code, invite);
      return c.json(invite);
    })
    .delete('/v1/channels/:room/invite-links/:code', async (c) => {
      const { roomId, invites } = find(c.req.param('room'));
      await levelIn(product, c, roomId, OPERATOR);
      const invite = invites.get(c.req.param('code'));
      if (!invite) throw new Refusal(404, 'Convite não encontrado. Confira o link.');
      // The link is marked and not deleted, so whoever opens it later reads that it was revoked
      // and not that it never existed.
      invite.revoked = true;
      return c.json({});
    })
    .post('/v1/invites/:code/accept', async (c) => {
      const { me } = c.var;
      const { channel, invite } = findInvite(product, c.req.param('code'));
      const state = stateOf(product, invite);
      if (!channel || !invite || state !== 'valid') throw new Refusal(410, inviteStateText(state) ?? '');
      const { band, age } = ageOf(me, product.clock.now());
      // Has to come before the age check, which reads minAge from this channel.
      await refreshed(product, channel);
      if (!canEnterMinAge(band, age, channel.minAge)) throw new Refusal(403, `este canal é para ${channel.minAge}+`);
      const { membership } = await channelState(product, channel.roomId, 'm.room.member', me.userId);
      // Members return here, before the count, so opening a link to their own channel uses none of
      // it up.
      if (membership === 'join') return c.json({ room: channel.roomId, already_member: true });
      // Somebody who already has an invitation gets no second one, but the link still counts as
      // used.
      if (membership !== 'invite')
        await asChanserv(product, 'POST', path`/rooms/${channel.roomId}/invite`, { user_id: me.userId });
      // Counted only after the invitation went through; if that throws, the link loses no use.
      invite.uses += 1;
      return c.json({ room: channel.roomId, already_member: false });
    });
}
