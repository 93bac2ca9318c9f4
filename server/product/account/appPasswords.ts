import { createHash, randomInt } from 'node:crypto';
import { Hono } from 'hono';
import { oneOf, text } from '../../../src/base/json';
import {
  APP_PASSWORD_KINDS,
  APP_PASSWORDS_MAX,
  type AppPassword,
  type AppPasswordList,
  appPasswordName,
  appPasswordNameError,
  type IrcAccess,
} from '../../../src/irc/gateway';
import { saved } from '../../saved';
import type { Account, Product } from '../product';
import { body, type Env, Refusal } from '../request';

const GATEWAY: IrcAccess = { enabled: true, allowed: false, reason: 'Este servidor não tem gateway IRC.' };
const KINDS = APP_PASSWORD_KINDS.map(({ id }) => id);

/** Without characters that are easily confused, such as 0 and o. */
const SIGNS = 'abcdefghjkmnpqrstuvwxyz23456789';

/** By id. A password has about 99 random bits, so a fast hash is as safe as a slow one. */
const passwordsOf = saved('appPasswords', (_: Account) => new Map<string, { listed: AppPassword; sha256: string }>());

const group = (): string => Array.from({ length: 4 }, () => SIGNS[randomInt(SIGNS.length)]).join('');

/**
 * App passwords for third-party clients. A password is shown once, in the response that creates it; only its hash is
 * kept, and the homeserver never learns of it.
 */
export const appPasswords = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .get('/v1/irc/status', (c) => c.json({ enabled: GATEWAY.enabled }))
    // Only an IRC gateway knows which third-party clients are connected, and there is none here.
    .get('/v1/presence/apps', (c) => c.json({ apps: {} }))
    .get('/v1/me/app-passwords', (c) => {
      const passwords = Array.from(passwordsOf(c.var.me).values(), ({ listed }) => listed);
      return c.json({ passwords, irc: GATEWAY } satisfies AppPasswordList);
    })
    .post('/v1/me/app-passwords', async (c) => {
      const { name, kind } = await body(c);
      const own = passwordsOf(c.var.me);
      const wrong = appPasswordNameError(text(name));
      if (wrong) throw new Refusal(400, wrong);
      if (own.size >= APP_PASSWORDS_MAX)
        throw new Refusal(409, `Limite de ${APP_PASSWORDS_MAX} senhas: revogue uma para criar outra.`);
      const password = Array.from({ length: 5 }, group).join('-');
      const listed = {
        id: crypto.randomUUID(),
        name: appPasswordName(text(name)),
        kind: oneOf(KINDS, kind, 'irc'),
        created_at: product.clock.now(),
      };
      own.set(listed.id, { listed, sha256: createHash('sha256').update(password).digest('hex') });
      return c.json({ ...listed, password });
    })
    .delete('/v1/me/app-passwords/:password', (c) => {
      if (!passwordsOf(c.var.me).delete(c.req.param('password'))) throw new Refusal(404, 'esta senha não existe');
      return c.json({});
    });
