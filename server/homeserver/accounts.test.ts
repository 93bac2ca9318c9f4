/*
 * Tests registration, login, single sign-on and the confirmation of sensitive requests. The first
 * tests drive one shared server through the matrix-js-sdk client, each with people of its own. The
 * later ones call the app directly on a fresh Homeserver from own, because they need settings or
 * endpoints that the shared one may lack. Expected refusals are turned into plain values, by
 * refusal for the client and by post for raw requests, so that status and error code can be
 * compared.
 */
import { createClient, type MatrixError } from 'matrix-js-sdk';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { homeserver, type Person, person, type TestHomeserver } from '../testing';
import { homeserverApp } from './app';
import { Homeserver } from './homeserver';

/**
 * Assigned in beforeAll, so it may be read inside tests and helpers but not while the file loads.
 */
let hs: TestHomeserver;
beforeAll(async () => {
  hs = await homeserver();
});
afterAll(() => hs.stop());

/** The error that a request was refused with. */
const refusal = (request: Promise<unknown>): Promise<MatrixError> =>
  request.then(
    () => expect.unreachable('it was not refused'),
    (error) => error,
  );

const signIn = ({ userId, password }: Person, password2 = password) =>
  createClient({ baseUrl: hs.url }).loginRequest({
    type: 'm.login.password',
    identifier: { type: 'm.id.user', user: userId.slice(1, userId.indexOf(':')) },
    password: password2,
  });

it.each([
  ['com espaço', 'M_INVALID_USERNAME'],
  ['_ana', 'M_INVALID_USERNAME'],
  ['12345', 'M_INVALID_USERNAME'],
])('refuses the new name "%s"', async (username, errcode) => {
  const error = await refusal(createClient({ baseUrl: hs.url }).registerRequest({ username, password: 'x' }));
  expect(error.errcode).toBe(errcode);
});

it('gives a name to one person only, and lets nobody in with a wrong password', async () => {
  const ana = await person(hs);
  // In capitals, to show that a name is taken whatever its case.
  const username = ana.userId.slice(1, ana.userId.indexOf(':')).toUpperCase();
  const taken = await refusal(createClient({ baseUrl: hs.url }).registerRequest({ username, password: 'x' }));
  expect(taken.errcode).toBe('M_USER_IN_USE');
  expect((await refusal(signIn(ana, 'errada'))).errcode).toBe('M_FORBIDDEN');
  expect((await signIn(ana)).user_id).toBe(ana.userId);
});

it('ends other devices and takes a new password only after the old one', async () => {
  const ana = await person(hs);
  // A second device beside the one that person signed in; it plays the lost one.
  const lost = await signIn(ana);
  const matrix = createClient(ana);
  const auth = (session: string, password: string) => ({
    type: 'm.login.password',
    identifier: { type: 'm.id.user', user: ana.userId },
    session,
    password,
  });

  // Without auth the request is only a question: the 401 lists the stages to pass and opens a
  // session for them.
  const asked = await refusal(matrix.deleteMultipleDevices([lost.device_id]));
  expect(asked).toMatchObject({ httpStatus: 401, data: { flows: [{ stages: ['m.login.password'] }] } });
  const session = asked.data.session as string;
  // A wrong password leaves the session open with nothing completed, and both devices in place.
  // The same session then succeeds below.
  const wrong = await refusal(matrix.deleteMultipleDevices([lost.device_id], auth(session, 'errada')));
  expect(wrong).toMatchObject({ httpStatus: 401, errcode: 'M_FORBIDDEN', data: { session, completed: [] } });
  expect((await matrix.getDevices()).devices).toHaveLength(2);

  await matrix.deleteMultipleDevices([lost.device_id], auth(session, ana.password));
  expect((await matrix.getDevices()).devices.map(({ device_id }) => device_id)).toEqual([ana.deviceId]);
  // Deleting the device must also have ended its access token.
  const closed = createClient({ baseUrl: hs.url, accessToken: lost.access_token });
  expect((await refusal(closed.whoami())).errcode).toBe('M_UNKNOWN_TOKEN');

  // The session was confirmed for deleting devices, so it must not confirm a change of password,
  // even with the right one. Without auth the same request gets the ordinary 401.
  const other = await refusal(matrix.setPassword(auth(session, ana.password), 'nova senha'));
  expect(other.httpStatus).toBe(403);
  expect((await refusal(matrix.setPassword({}, 'nova senha'))).httpStatus).toBe(401);
});

/** The endpoints below are switched off on a real homeserver by default, so they are tested on a local instance. */
const own = (registrationToken?: string) => {
  // Without an argument the token stays undefined, and registration asks for the dummy stage
  // alone.
  const server = Object.assign(new Homeserver(), { registrationToken });
  const app = homeserverApp(server);
  const post = async (path: string, body: object, token = '') => {
    const headers = { authorization: `Bearer ${token}` };
    const answer = await app.request(`/_matrix/client/v3${path}`, {
      method: 'POST',
      headers,
      body: JSON.stringify(body),
    });
    // Puts the HTTP status beside the fields of the body, so that one toMatchObject covers both.
    return { status: answer.status, ...((await answer.json()) as { session?: string; access_token?: string }) };
  };
  return { app, post };
};

it('asks for the registration token when the server has one', async () => {
  const { post } = own('convite');
  const account = { username: 'ana', password: 'segredo de teste' };
  // This first attempt is refused and only yields the session that the following ones continue.
  const { session } = await post('/register', account);
  const token = (text: string) => ({ ...account, auth: { type: 'm.login.registration_token', token: text, session } });
  expect(await post('/register', token('outro'))).toMatchObject({
    status: 401,
    errcode: 'M_UNAUTHORIZED',
    completed: [],
  });
  // The dummy stage does not stand in for the token. It does count as passed in this session,
  // which is why the token alone is enough in the next request.
  expect(await post('/register', { ...account, auth: { type: 'm.login.dummy', session } })).toMatchObject({
    status: 401,
  });
  expect(await post('/register', token('convite'))).toMatchObject({ status: 200, user_id: '@ana:localhost' });
  // These requests carry no auth and still get the error about the name, because names are checked
  // before the stages. The capitals show that reserved names are matched regardless of case.
  for (const username of ['chanserv', 'vorlabridge', 'VorlaBridge-7'])
    expect(await post('/register', { username, password: 'x' })).toMatchObject({ errcode: 'M_EXCLUSIVE' });
});

it('signs on without a password by a token that works once, and never into an account that has one', async () => {
  const { app, post } = own();
  // This account has a password, which is why signing on as bia must fail further down.
  await post('/register', { username: 'bia', password: 'segredo de teste', auth: { type: 'm.login.dummy' } });
  const signOn = (name: string, back: string, origin = 'http://localhost') =>
    app.request(`/_matrix/client/v3/login/sso/redirect/google?redirectUrl=${encodeURIComponent(back)}`, {
      method: 'POST',
      headers: { origin },
      body: new URLSearchParams({ name }),
    });

  // The address has a query already, so the token must be appended with "&" and x=1 must survive.
  const address = (await signOn('ana', 'tarvelo://login?x=1')).headers.get('location') ?? '';
  expect(address).toMatch(/^tarvelo:\/\/login\?x=1&loginToken=/);
  const login = { type: 'm.login.token', token: new URL(address).searchParams.get('loginToken') };
  const ana = await post('/login', login);
  expect(ana).toMatchObject({ status: 200, user_id: '@ana:localhost' });
  expect(await post('/login', login)).toMatchObject({ status: 403, errcode: 'M_FORBIDDEN' });

  // An account without a password is asked to confirm by signing on again.
  const { session, ...asked } = await post('/delete_devices', { devices: [] }, ana.access_token);
  expect(asked).toMatchObject({ status: 401, flows: [{ stages: ['m.login.sso'] }] });
  const confirm = (name: string) =>
    app.request(`/_matrix/client/v3/auth/m.login.sso/fallback/web?session=${session}`, {
      method: 'POST',
      body: new URLSearchParams({ name }),
    });
  // Sends only the session, since the stage itself is passed on the page that confirm posts to.
  const remove = () => post('/delete_devices', { devices: [], auth: { session } }, ana.access_token);
  // The array is evaluated from left to right, so remove runs after the page has answered.
  // Confirming as somebody else fails and leaves the request unconfirmed.
  expect([(await confirm('bia')).status, (await remove()).status]).toEqual([401, 401]);
  expect([(await confirm('ana')).status, (await remove()).status]).toEqual([200, 200]);

  expect((await signOn('bia', 'tarvelo://login')).status).toBe(403);
  // The form is refused when it is posted from a foreign origin.
  expect((await signOn('ana', 'http://localhost/', 'https://outro.example')).status).toBe(403);
  expect((await signOn('chanserv', 'tarvelo://login')).status).toBe(403);
  // Login tokens travel in the redirect, so a script address, another host and even another port
  // of localhost are turned down.
  for (const elsewhere of ['javascript:alert(1)', 'https://outro.example/', 'http://localhost:3000/'])
    expect((await signOn('ana', elsewhere)).status).toBe(400);
});
