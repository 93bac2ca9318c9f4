import { Hono, type HonoRequest } from 'hono';
import { html } from 'hono/html';
import { text } from '../../src/base/json';
import { imitates } from '../../src/text/lookalikes';
import { saved } from '../saved';
import { randomId } from './events';
import { type Account, type Homeserver, MatrixError } from './homeserver';
import { createAccount, findAccount, isReserved } from './identity';
import { page } from './interactive';
import type { Env } from './session';

/** One provider of a kind that apps have a button for. */
export const PROVIDERS = [{ id: 'google', name: 'Google', brand: 'google' }];

/** URL scheme of the deep links that open the app's phone builds. */
const PHONE_SCHEME = 'tarvelo:';

const TOKEN_LIFE_MS = 120_000;

const tokensOf = saved('loginTokens', (_hs: Homeserver) => new Map<string, { account: Account; until: number }>());

function loginToken(hs: Homeserver, account: Account): string {
  const token = randomId(24);
  tokensOf(hs).set(token, { account, until: hs.clock.now() + TOKEN_LIFE_MS });
  return token;
}

/** The account that a login token was made for; each token works once. */
export function spendLoginToken(hs: Homeserver, token: string): Account {
  const entry = tokensOf(hs).get(token);
  tokensOf(hs).delete(token);
  if (!entry || entry.until < hs.clock.now()) throw new MatrixError(403, 'M_FORBIDDEN', 'Invalid login token');
  return entry.account;
}

/** The redirect target, which has to be the app: an open redirect would hand login tokens to any page. */
function returnAddress(hs: Homeserver, request: HonoRequest): URL {
  const address = request.query('redirectUrl');
  if (!address) throw new MatrixError(400, 'M_MISSING_PARAM', 'Missing string query parameter redirectUrl');
  const back = URL.canParse(address) ? new URL(address) : undefined;
  const origins = [new URL(request.url).origin, hs.appOrigin];
  if (!back || (back.protocol !== PHONE_SCHEME && !origins.includes(back.origin)))
    throw new MatrixError(400, 'M_INVALID_PARAM', "redirectUrl is not the app's address");
  return back;
}

/**
 * Stands in for an identity provider: whoever gives a name is signed on under it. Names of accounts with a password
 * are refused, so that this is no way around the password.
 */
export function signOnRoutes(hs: Homeserver): Hono<Env> {
  const path = '/_matrix/client/v3/login/sso/redirect/:provider?';
  const form = (refusal = '') =>
    page(
      'Entrar no Vorla',
      html`<p role="alert">${refusal}</p><form method="post"><label>Seu nome <input name="name" autocomplete="username" autofocus required></label><button>Entrar</button></form>`,
    );
  const known = (provider: string | undefined) => {
    if (provider !== undefined && !PROVIDERS.some(({ id }) => id === provider))
      throw new MatrixError(404, 'M_NOT_FOUND', 'Unknown identity provider');
  };

  return new Hono<Env>()
    .get(path, (c) => {
      known(c.req.param('provider'));
      returnAddress(hs, c.req);
      return c.html(form());
    })
    .post(path, async (c) => {
      known(c.req.param('provider'));
      const back = returnAddress(hs, c.req);
      // Against CSRF: CORS lets any page read this server's answers, and with them the redirect with the login token.
      if (c.req.header('origin') !== new URL(c.req.url).origin)
        throw new MatrixError(403, 'M_FORBIDDEN', 'Only this page can sign on');
      const name = text((await c.req.parseBody()).name)
        .trim()
        .toLowerCase();
      if (!/^[a-z][a-z0-9._-]{0,60}$/.test(name))
        return c.html(form('Use letras minúsculas, números, ponto, hífen ou _.'), 400);
      const owner = findAccount(hs, name);
      if (isReserved(name) || (!owner && imitates(name)))
        return c.html(form('Este nome é reservado. Escolha outro.'), 403);
      if (owner?.password) return c.html(form('Este nome tem senha: entre com ela no app.'), 403);
      back.searchParams.append('loginToken', loginToken(hs, owner ?? createAccount(hs, name)));
      return c.redirect(back.href, 303);
    });
}
