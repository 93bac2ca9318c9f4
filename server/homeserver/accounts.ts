/*
 * Handles the life of an account: login, registration, logout, whoami and the change of password.
 * Login and registration both end in openDevice and answer with the same credentials. Registration
 * and the change of password may take several requests: the first answers come as 401 with the
 * stages still to pass, and the session carries the request's fields on to the last one. Errors
 * are thrown as MatrixError and not answered here. The routes for sign-on, interactive pages and
 * devices are mounted at the end.
 */
import { Hono } from 'hono';
import { type Json, record, text } from '../../src/base/json';
import { keptWith } from '../../src/base/keptWith';
import { deviceRoutes } from './devices';
import { randomId } from './events';
import { type Account, type Device, type Homeserver, MatrixError } from './homeserver';
import {
  accountByPassword,
  checkNewName,
  checkNewPassword,
  closeDevice,
  createAccount,
  openDevice,
  sealPassword,
} from './identity';
import { authenticate, confirmOwner, interactivePages } from './interactive';
import { body, type Env, signedIn } from './session';
import { PROVIDERS, signOnRoutes, spendLoginToken } from './signOn';

const credentials = (hs: Homeserver, account: Account, device: Device) => ({
  user_id: account.userId,
  access_token: device.accessToken,
  device_id: device.id,
  home_server: hs.name,
});

/** Login type to the function that authenticates the request. */
const LOGINS = new Map<string, (hs: Homeserver, request: Json) => Account>([
  ['m.login.password', accountByPassword],
  ['m.login.token', (hs, request) => spendLoginToken(hs, text(request.token))],
]);

/** Registration session to the account that it made, for idempotence: a retry after a lost answer signs in to it. */
const madeBy = keptWith((_hs: Homeserver) => new Map<string, Account>());

export function accounts(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  return new Hono<Env>()
    .get('/_matrix/client/v3/login', (c) =>
      c.json({
        flows: [
          { type: 'm.login.password' },
          { type: 'm.login.sso', identity_providers: PROVIDERS },
          { type: 'm.login.token' },
        ],
      }),
    )
    .post('/_matrix/client/v3/login', async (c) => {
      const request = await body(c);
      const login = LOGINS.get(text(request.type));
      if (!login) throw new MatrixError(400, 'M_INVALID_PARAM', 'Invalid login submission');
      // Throws if the request does not prove who it is, so no device is opened for a failed login.
      const account = login(hs, request);
      const device = openDevice(hs, account, text(request.device_id), text(request.initial_device_display_name));
      return c.json(credentials(hs, account, device));
    })
    .get('/_matrix/client/v3/register/available', (c) => {
      // Throws for a name that cannot be had, so the answer below is only reached for a free one.
      checkNewName(hs, c.req.query('username') ?? '');
      return c.json({ available: true });
    })
    .post('/_matrix/client/v3/register', async (c) => {
      if (c.req.query('kind') === 'guest') throw new MatrixError(403, 'M_UNKNOWN', 'Guest access is disabled');
      const request = await body(c);
      const enter = (account: Account, wanted: Json) => {
        // The client wants the account only: no device is opened and no token handed out.
        if (wanted.inhibit_login === true) return c.json({ user_id: account.userId, home_server: hs.name });
        const device = openDevice(hs, account, text(wanted.device_id), text(wanted.initial_device_display_name));
        return c.json(credentials(hs, account, device));
      };
      const session = text(record(request.auth).session);
      const made = madeBy(hs).get(session);
      // Must come before the checks, which would refuse the retry because its name is now in use.
      if (made) return enter(made, request);
      // Checks only the fields that are present, since a request may leave them out while the
      // stages are in progress.
      const check = (fields: Json) => {
        if (fields.username !== undefined) checkNewName(hs, text(fields.username).toLowerCase());
        if (fields.password !== undefined) checkNewPassword(text(fields.password));
      };
      // Refuses a bad name or password at once, before anybody goes through the stages.
      check(request);
      const invited = hs.registrationToken !== undefined;
      // With a registration token set, both stages must be passed; the dummy one accepts
      // everybody.
      const flow = invited ? ['m.login.registration_token', 'm.login.dummy'] : ['m.login.dummy'];
      const { unfinished, params } = authenticate(hs, 'register', request, [flow], {
        'm.login.dummy': () => {},
        'm.login.registration_token': (auth) => {
          if (auth.token !== hs.registrationToken)
            throw new MatrixError(401, 'M_UNAUTHORIZED', 'Invalid registration token');
        },
      });
      if (unfinished) return c.json(unfinished, 401);

      // Fields of this request win over those kept with the session.
      const wanted: Json = { ...params, ...request };
      // Checked again, because the fields may come from the session and the name may have been
      // taken meanwhile.
      check(wanted);
      // Unlike check, this also runs when no password was given at all.
      checkNewPassword(text(wanted.password));
      // Without a username a random one is made. The leading "u" keeps it from starting with an
      // underscore or being all digits, which new names may not.
      const name = text(wanted.username).toLowerCase() || `u${randomId(12).replace(/\W/g, '').toLowerCase()}`;
      const account = createAccount(hs, name, text(wanted.password));
      // An empty session is not recorded: the next registration without a session would otherwise
      // be signed in to this account.
      if (session) madeBy(hs).set(session, account);
      return enter(account, wanted);
    })
    .post('/_matrix/client/v3/logout', known, (c) => {
      closeDevice(hs, c.var.account, c.var.device);
      return c.json({});
    })
    .post('/_matrix/client/v3/logout/all', known, (c) => {
      // Loops over a copy, so that closing devices may change the map meanwhile.
      for (const device of [...c.var.account.devices.values()]) closeDevice(hs, c.var.account, device);
      return c.json({});
    })
    .get('/_matrix/client/v3/account/whoami', known, (c) =>
      c.json({ user_id: c.var.account.userId, device_id: c.var.device.id, is_guest: false }),
    )
    .post('/_matrix/client/v3/account/password', known, async (c) => {
      const request = await body(c);
      const { account, device } = c.var;
      const { unfinished, params } = confirmOwner(hs, 'password', request, account);
      if (unfinished) return c.json(unfinished, 401);
      // The last request may carry only the auth, in which case the new password comes from the
      // session.
      const password = text(request.new_password ?? params.new_password);
      checkNewPassword(password);
      account.password = sealPassword(password);
      // Other devices are signed out unless the client sends exactly false; the one that asks
      // stays signed in.
      if (request.logout_devices !== false)
        for (const other of [...account.devices.values()]) if (other !== device) closeDevice(hs, account, other);
      return c.json({});
    })
    .route('/', signOnRoutes(hs))
    .route('/', interactivePages(hs))
    .route('/', deviceRoutes(hs));
}
