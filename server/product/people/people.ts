/*
 * Serves friendships, follows, blocks, nick checks and what people see of each other, and holds
 * the rules by which other modules decide who may know or reach whom. All state sits on the
 * accounts: a friendship is stored on both sides, a request only with its receiver, a follow only
 * with the follower, a block only with the blocker. A change to one side must therefore keep the
 * other in step, as `befriend`, `unfriend` and the block route do. Checks come before changes, so
 * a refusal leaves the accounts as they were.
 */
import { Hono } from 'hono';
import { ADULT_AGE } from '../../../src/account/age';
import { path } from '../../../src/api/operation';
import type { FriendEntry, UserSocial } from '../../../src/api/people';
import { ignore } from '../../../src/base/ignore';
import { text } from '../../../src/base/json';
import type { FriendState } from '../../../src/people/search';
import { motivoBloqueio } from '../../../src/safety/blocks';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { MODES_EVENT } from '../../../src/text/modesState';
import { localpart } from '../../../src/text/nick';
import { ageOf } from '../account/age';
import { isBanned, notAdmitted } from '../channels/admission';
import { channelOf, channelState } from '../channels/channelRooms';
import { familiesOf } from '../family/family';
import { reaching, refuseHeld } from '../family/gate';
import { pushFriendRequest } from '../notify/pushes';
import type { Account, Product } from '../product';
import { body, type Env, isNo, knownAccount, Refusal } from '../request';
import { barred, inForce } from '../safety/sanctions';
import { staffOf } from '../safety/staff';
import { changeModes } from './userModes';

/**
 * Friendship is tested first. If ana has asked rui, `rui.requests` holds her id: she gets
 * 'outgoing' and he gets 'incoming'.
 */
export const friendState = (me: Account, other: Account): FriendState => {
  if (me.friends.has(other.userId)) return 'friends';
  if (me.requests.has(other.userId)) return 'incoming';
  return other.requests.has(me.userId) ? 'outgoing' : 'none';
};

/**
 * Makes both entries with the same time and clears requests in either direction, so neither side
 * keeps a friend who still seems to be waiting. It checks no block, sanction or family rule:
 * `askFriendship` does that before calling it.
 */
export function befriend(one: Account, other: Account, at: number): void {
  for (const [me, friend] of [
    [one, other],
    [other, one],
  ] as const) {
    me.friends.set(friend.userId, at);
    me.requests.delete(friend.userId);
  }
}

/**
 * Also serves to decline or withdraw a request, since it clears those both ways. If the other
 * account isn't found, `?.` skips it and `me` is tidied all the same.
 */
export function unfriend({ accounts }: Product, me: Account, user: string): void {
  me.friends.delete(user);
  me.requests.delete(user);
  accounts.get(user)?.friends.delete(me.userId);
  accounts.get(user)?.requests.delete(me.userId);
}

/** Sends a friend request, or accepts the one that the other has sent. Returns the reason if it is refused. */
export function askFriendship(product: Product, me: Account, other: Account): string | undefined {
  if (other.blocks.has(me.userId)) return 'esta pessoa não recebe pedidos seus';
  if (me.friends.has(other.userId)) return;
  const held = barred(product, me.userId, false) ?? reaching(product, 'friend', me.userId, [other.userId]);
  if (held) return held;
  if (me.requests.has(other.userId)) befriend(me, other, product.clock.now());
  else {
    // Must run before the `set` below, which makes `has` true. Asking again only renews the time
    // and sends no second push, and the push isn't waited for.
    if (!other.requests.has(me.userId)) ignore(pushFriendRequest(product, me.userId, other));
    other.requests.set(me.userId, product.clock.now());
  }
}

/** One of the two has blocked the other. */
export const isBlockBetween = (one: Account, other: Account): boolean =>
  one !== other && (one.blocks.has(other.userId) || other.blocks.has(one.userId));

/**
 * Whether somebody may know a person's profile, wall and own posts, as far as these are open at all. Under 18 that
 * takes a friend, a guardian or the network's staff.
 */
export function mayKnow(product: Product, me: Account, other: Account): boolean {
  // The default applies when `ageOf` gives no age: such an account counts as an adult's and is
  // open to everybody here.
  const { age = ADULT_AGE } = ageOf(other, product.clock.now());
  return (
    age >= ADULT_AGE ||
    me === other ||
    other.friends.has(me.userId) ||
    !!familiesOf(product).get(other.userId)?.guardians.includes(me.userId) ||
    staffOf(product).has(me.userId)
  );
}

/** Refuses a person or channel that the account may not follow. */
async function checkFollow(product: Product, me: Account, target: string): Promise<void> {
  if (target === me.userId) throw new Refusal(400, 'você não pode seguir a si mesmo');
  if (target.startsWith('@')) {
    // A block by either of the two is enough. Nothing here looks at age: somebody under 18 can be
    // followed, but `mayKnow` ignores follows, so that opens nothing.
    if (isBlockBetween(me, await knownAccount(product, target)))
      throw new Refusal(403, 'não dá para seguir esta pessoa');
    return;
  }
  if (!target.startsWith('!')) throw new Refusal(400, 'só dá para seguir pessoas e canais');
  const { roomId } = channelOf(product, target);
  const [{ min_age, followers_verified }, { membership }, modes] = await Promise.all([
    channelState(product, roomId, CHANNEL_EVENT),
    channelState(product, roomId, 'm.room.member', me.userId),
    channelState(product, roomId, MODES_EVENT),
  ]);
  // A ban is answered before age and verification, so a banned user learns of the ban even if they
  // are also too young.
  if (isBanned(membership, modes, me.userId)) throw new Refusal(403, 'você está bloqueado neste canal');
  refuseHeld(notAdmitted(product, me.userId, { min_age }));
  if (followers_verified === true && !me.verified)
    throw new Refusal(403, 'só usuários verificados podem seguir este canal');
}

const entries = (people: Iterable<[string, number]>): FriendEntry[] =>
  Array.from(people, ([user, at]) => ({ user, at }));

/** Friends, follows, blocks, nicks, and what people may know of each other. */
export function people(product: Product): Hono<Env> {
  const { accounts } = product;
  const named = (userId: string) => knownAccount(product, userId);

  return new Hono<Env>()
    .get('/v1/friends', (c) => {
      const { me } = c.var;
      // Requests sent aren't kept with the sender, so all accounts are searched for one from `me`;
      // the cost grows with their number. Comparing with undefined keeps a request whose time is
      // 0.
      const asked = [...accounts.values()].flatMap(({ userId, requests }): [string, number][] => {
        const at = requests.get(me.userId);
        return at === undefined ? [] : [[userId, at]];
      });
      return c.json({ friends: entries(me.friends), incoming: entries(me.requests), outgoing: entries(asked) });
    })
    .post('/v1/friends', async (c) => {
      const { me } = c.var;
      const other = await named(product.userId(text((await body(c)).user)));
      if (other === me) throw new Refusal(400, 'você não pode ser amigo de si mesmo');
      refuseHeld(askFriendship(product, me, other));
      // 'friends' if the other had asked already, since `askFriendship` then accepts; otherwise
      // 'outgoing'.
      return c.json({ state: friendState(me, other) });
    })
    .post('/v1/friends/:user/accept', (c) => {
      const { me } = c.var;
      const user = c.req.param('user');
      // A friend already: the answer to an earlier try was lost.
      if (!me.requests.has(user) && !me.friends.has(user)) throw new Refusal(404, 'este pedido não existe mais');
      // With a request waiting, `askFriendship` befriends the two; with a friendship, it returns
      // at once. Either way the fixed 'friends' below is true unless this was refused.
      refuseHeld(askFriendship(product, me, product.account(user)));
      return c.json({ state: 'friends' });
    })
    .delete('/v1/friends/:user', (c) => {
      unfriend(product, c.var.me, c.req.param('user'));
      return c.json({ state: 'none' });
    })

    .get('/v1/follows', (c) => c.json({ following: [...c.var.me.following] }))
    .post('/v1/follows', async (c) => {
      const target = text((await body(c)).target);
      await checkFollow(product, c.var.me, target);
      c.var.me.following.add(target);
      return c.json({ following: true });
    })
    .delete('/v1/follows/:target', (c) => {
      c.var.me.following.delete(c.req.param('target'));
      return c.json({ following: false });
    })

    .get('/v1/me/bloqueios', (c) => c.json({ items: [...c.var.me.blocks.values()] }))
    .put('/v1/me/bloqueios/:user', async (c) => {
      const user = c.req.param('user');
      // The body is awaited here, before the first change, so that the block and the four removals
      // below happen in one go. A friendship stays on both accounts; code that cares asks
      // `isBlockBetween`.
      const block = { user, motivo: motivoBloqueio((await body(c)).motivo), at: product.clock.now() };
      c.var.me.blocks.set(user, block);
      c.var.me.following.delete(user);
      c.var.me.requests.delete(user);
      accounts.get(user)?.following.delete(c.var.me.userId);
      accounts.get(user)?.requests.delete(c.var.me.userId);
      return c.json(block);
    })
    .delete('/v1/me/bloqueios/:user', (c) => {
      c.var.me.blocks.delete(c.req.param('user'));
      return c.json({});
    })

    .get('/v1/nicks/check', async (c) => {
      const nick = (c.req.query('nick') ?? '').trim().toLowerCase();
      const userId = product.userId(nick);
      const mine = userId === c.var.me.userId;
      // A profile found means that the nick is taken. Only an error that `isNo` accepts means
      // free; others are thrown on, so that a failed lookup isn't reported as a free nick.
      const free = await product.matrix(c.var.token, 'GET', path`/profile/${userId}`).then(
        () => false,
        (error) => {
          if (isNo(error)) return true;
          throw error;
        },
      );
      return c.json({ free, mine });
    })
    .put('/v1/me/modes', async (c) => {
      const { me } = c.var;
      me.modes = changeModes(me.modes, text((await body(c)).change), 'self');
      return c.json({ modes: me.modes });
    })
    .get('/v1/users/:user', async (c, next) => {
      // Other routes have paths of this form too, such as `/v1/users/bots`.
      if (!c.req.param('user').startsWith('@')) return next();
      const account = await named(c.req.param('user'));
      const { userId, modes, vhost } = account;
      const staff = staffOf(product);
      // For readers who aren't staff this stays undefined, and JSON leaves the field out.
      const ban_reason = staff.has(c.var.me.userId) ? inForce(product, account, 'banir')[0]?.reason : undefined;
      return c.json({
        user: userId,
        nick: localpart(userId),
        modes,
        vhost,
        global_oper: staff.has(userId),
        ban_reason,
      });
    })
    .get('/v1/users/:user/social', async (c) => {
      const { me } = c.var;
      const other = await named(c.req.param('user'));
      // `follows` counts channels as well as people, as both are in `following`. Followers are
      // counted by going through all accounts.
      const social: UserSocial = {
        followers: [...accounts.values()].filter(({ following }) => following.has(other.userId)).length,
        follows: other.following.size,
        friends: other.friends.size,
        following: me.following.has(other.userId),
        friend: friendState(me, other),
        follows_you: other.following.has(me.userId),
        verified: !!other.verified,
      };
      return c.json(social);
    });
}
