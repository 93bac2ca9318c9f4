/*
 * Lets staff change another account's modes, vhost or nick, invite it to a channel or remove it
 * from one. Each route first calls `allowed`, which checks the permission, reads the body, finds
 * the account, checks the requester against it and returns `done` for the audit log. `done` is
 * called after the change, so an act that throws before it leaves no entry. Modes and vhost change
 * the product's own record; the other acts go to the homeserver.
 */
import { type Context, Hono } from 'hono';
import { path } from '../../../src/api/operation';
import { text } from '../../../src/base/json';
import type { StaffPermission } from '../../../src/safety/staffRoles';
import { nickError } from '../../../src/text/nick';
import { isInOrWelcome } from '../channels/admission';
import { asChanserv, channelNamed, channelState } from '../channels/channelRooms';
import { MatrixRefusal } from '../matrix';
import { changeModes } from '../people/userModes';
import type { Product } from '../product';
import { body, type Env, knownAccount, Refusal } from '../request';
import { requireAbove } from './sanctions';
import { audit, requireStaff } from './staff';

/**
 * The empty string matches too, because that is how a vhost is removed; a space or an accented
 * letter does not.
 */
const HOST = /^[a-z\d./-]{0,64}$/i;

/** What the staff do to an account by typing /umode, /vhost, /sanick, /sajoin and /sapart. */
export function operCommands(product: Product): Hono<Env> {
  /** The request's body, the account that it is about, and a function that writes the act to the audit log. */
  async function allowed(c: Context<Env>, permission: StaffPermission) {
    const by = c.var.me.userId;
    // Comes before the body is read and the account looked up, so that somebody without the
    // permission causes no profile request to the homeserver.
    requireStaff(product, by, permission);
    const sent = await body(c);
    // The /users/:user routes name the person in the path, sajoin and sapart in the body's `user`.
    const account = await knownAccount(product, c.req.param('user') ?? text(sent.user));
    requireAbove(product, by, account);
    const done = (action: string, detail: string) => audit(product, by, action, account.userId, detail);
    return { sent, account, done };
  }

  return new Hono<Env>()
    .put('/v1/oper/users/:user/modes', async (c) => {
      const { sent, account, done } = await allowed(c, 'suspender');
      account.modes = changeModes(account.modes, text(sent.change), 'oper');
      // Logs the change as it was asked for, not the modes that came of it.
      done('modos-de-pessoa', text(sent.change));
      return c.json({ modes: account.modes });
    })
    .put('/v1/oper/users/:user/vhost', async (c) => {
      const { sent, account, done } = await allowed(c, 'suspender');
      const vhost = text(sent.vhost);
      if (!HOST.test(vhost)) throw new Refusal(400, 'vhost: até 64 letras sem acento, números, . / ou -');
      account.vhost = vhost || undefined;
      done('vhost', vhost);
      return c.json({});
    })
    .put('/v1/oper/users/:user/nick', async (c) => {
      const { sent, account, done } = await allowed(c, 'suspender');
      const displayname = text(sent.nick);
      const error = nickError(displayname);
      if (error) throw new Refusal(400, error);
      const { token } = product.services.operserv;
      const profile = path`/profile/${account.userId}/displayname`;
      await product.matrix(token, 'PUT', profile, { displayname }).catch((failure) => {
        // Only M_FORBIDDEN gets the message about OperServ's rights; any other failure is passed
        // on as it came.
        const isNoAdmin = failure instanceof MatrixRefusal && failure.errcode === 'M_FORBIDDEN';
        throw isNoAdmin ? new Refusal(403, 'o servidor de conversas não deixa o OperServ mudar apelidos') : failure;
      });
      done('sanick', displayname);
      return c.json({});
    })
    .post('/v1/oper/sajoin', async (c) => {
      const { sent, account, done } = await allowed(c, 'canais');
      const { roomId, name } = channelNamed(product, text(sent.room));
      if (await isInOrWelcome(product, roomId, account.userId)) throw new Refusal(409, 'essa pessoa já está no canal');
      // Nobody joins in another's name; the app follows an invitation to a channel by itself.
      await asChanserv(product, 'POST', path`/rooms/${roomId}/invite`, { user_id: account.userId });
      done('sajoin', `#${name}`);
      return c.json({});
    })
    .post('/v1/oper/sapart', async (c) => {
      const { sent, account, done } = await allowed(c, 'expulsar');
      const { roomId, name } = channelNamed(product, text(sent.room));
      const { membership } = await channelState(product, roomId, 'm.room.member', account.userId);
      // Somebody who is merely invited also gets the 409, as only `join` counts as being in the
      // channel.
      if (membership !== 'join') throw new Refusal(409, 'essa pessoa não está no canal');
      const reason = text(sent.reason) || undefined;
      await asChanserv(product, 'POST', path`/rooms/${roomId}/kick`, { user_id: account.userId, reason });
      // With the name sala and the reason flood this logs "#sala flood"; without a reason the trim
      // leaves "#sala".
      done('sapart', `#${name} ${reason ?? ''}`.trim());
      return c.json({});
    });
}
