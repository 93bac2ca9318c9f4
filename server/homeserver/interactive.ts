import { Hono } from 'hono';
import { html } from 'hono/html';
import { type Json, record, text } from '../../src/base/json';
import { keptWith } from '../../src/base/keptWith';
import { randomId } from './events';
import { type Account, type Homeserver, MatrixError } from './homeserver';
import { accountByPassword } from './identity';
import type { Env } from './session';

/** Stage type to its check, which throws the refusal. */
export type Stages = Record<string, (auth: Json) => void>;

interface AuthSession {
  operation: string;
  stages: Stages;
  completed: Set<string>;
  /** The fields of the session's first request: later ones of a registration may leave them out. */
  params: Json;
}

/** Not saved: a first request may hold a password. */
const sessionsOf = keptWith((_hs: Homeserver) => new Map<string, AuthSession>());

/**
 * User-interactive authentication: takes the request's `auth` one stage further. Returns the 401 answer while stages
 * remain, and the session's first request once a flow is complete. The session stays complete, so that a retry after a
 * lost answer succeeds.
 */
export function authenticate(hs: Homeserver, operation: string, body: Json, flows: string[][], stages: Stages) {
  const sessions = sessionsOf(hs);
  const auth = record(body.auth);
  const id = text(auth.session) || randomId(24);
  const { auth: _, ...params } = body;
  if (!auth.session) sessions.set(id, { operation, stages, completed: new Set(), params });
  const session = sessions.get(id);
  if (!session) throw new MatrixError(400, 'M_UNKNOWN', `Unknown session ID: ${id}`);
  if (session.operation !== operation)
    throw new MatrixError(403, 'M_UNKNOWN', 'Requested operation has changed during the UI authentication session.');

  const result = auth.type === undefined ? {} : attempt(session, text(auth.type), auth);
  if (flows.some((flow) => flow.every((stage) => session.completed.has(stage)))) return { params: session.params };
  return { unfinished: { session: id, flows: flows.map((stages) => ({ stages })), params: {}, ...result } };
}

/** Checks one stage. Returns the completed stages and, if it failed, its error; throws on a malformed submission. */
function attempt({ stages, completed }: AuthSession, stage: string, auth: Json): Json {
  if (!Object.hasOwn(stages, stage)) throw new MatrixError(400, 'M_INVALID_PARAM', 'Invalid login submission');
  try {
    stages[stage]!(auth);
    completed.add(stage);
    return { completed: [...completed] };
  } catch (error) {
    if (error instanceof MatrixError && error.status !== 400) return { completed: [...completed], ...error.body };
    throw error;
  }
}

/** Re-authenticates the owner of a signed-in account: by password, or by the name used at single sign-on. */
export function confirmOwner(hs: Homeserver, operation: string, body: Json, account: Account) {
  const stage = account.password ? 'm.login.password' : 'm.login.sso';
  return authenticate(hs, `${account.userId} ${operation}`, body, [[stage]], {
    'm.login.password': (auth) => {
      if (accountByPassword(hs, auth) !== account)
        throw new MatrixError(403, 'M_FORBIDDEN', 'Este não é o nome desta conta.');
    },
    'm.login.sso': (auth) => {
      if (`@${text(auth.name).toLowerCase()}:${hs.name}` !== account.userId)
        throw new MatrixError(403, 'M_FORBIDDEN', 'Este não é o nome desta conta.');
    },
  });
}

const FIELDS: Record<string, unknown> = {
  'm.login.password': html`<label>Nome <input name="user" autofocus></label><label>Senha <input name="password" type="password"></label>`,
  'm.login.sso': html`<label>Nome <input name="name" autofocus></label>`,
};

export const page = (title: string, content: unknown) => html`<!doctype html>
<html lang="pt-BR">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <title>${title}</title>
    <style>body { font: 1.1rem system-ui; max-width: 24rem; margin: 3rem auto; padding: 0 1rem } input, button { font: inherit; width: 100%; box-sizing: border-box; margin: .5rem 0; padding: .6rem }</style>
  </head>
  <body><h1>${title}</h1>${content}</body>
</html>`;

/** Fallback pages in a browser, for an app that has no form of its own for a stage. */
export function interactivePages(hs: Homeserver): Hono<Env> {
  const path = '/_matrix/client/v3/auth/:stage/fallback/web';
  const find = (id: string | undefined) => {
    const session = sessionsOf(hs).get(id ?? '');
    if (!session) throw new MatrixError(400, 'M_UNKNOWN', 'Unknown session ID');
    return session;
  };
  const form = (stage: string, refusal = '') =>
    page(
      'Confirme que é você',
      html`<p role="alert">${refusal}</p><form method="post">${FIELDS[stage] ?? ''}<button>Confirmar</button></form>`,
    );

  return new Hono<Env>()
    .get(path, (c) => {
      find(c.req.query('session'));
      return c.html(form(c.req.param('stage')));
    })
    .post(path, async (c) => {
      const stage = c.req.param('stage');
      const refusal = attempt(find(c.req.query('session')), stage, await c.req.parseBody());
      if (refusal.errcode) return c.html(form(stage, text(refusal.error)), 401);
      return c.html(
        page(
          'Pronto',
          html`<p>Pode voltar para o app.</p><script>
            if (window.onAuthDone) window.onAuthDone();
            else if (window.opener) window.opener.postMessage('authDone', '*');
          </script>`,
        ),
      );
    });
}
