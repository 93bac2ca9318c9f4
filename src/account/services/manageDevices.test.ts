/*
 * Drives device sign-out and renaming through a real Matrix client against a homeserver started
 * for these tests. One server serves them all, and each test makes its own account on it, so their
 * devices never mix. The parsing of authentication replies is tested apart, without a server.
 * Where a failure can't be had from the server, a single `fetch` is replaced.
 */
import { createClient } from 'matrix-js-sdk';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { Homeserver } from '../../../server/homeserver/homeserver';
import { createAccount, openDevice } from '../../../server/homeserver/identity';
import { startHomeserver } from '../../../server/homeserver/testing';
import { deviceNameError } from '../devices';
import { type AuthAsker, renameDevice, signOutDevices, uiaNextStep } from './manageDevices';

let server: { url: string; hs: Homeserver; stop(): Promise<void> };
beforeAll(async () => {
  server = await startHomeserver();
});
afterAll(() => server.stop());

let count = 0;

/** A fixture: a new account with two devices, and the client of the first. */
function account(password?: string) {
  // The counter keeps user names apart on the shared server: ana1, ana2 and so on.
  count += 1;
  const owner = createAccount(server.hs, `ana${count}`, password);
  const [here, other] = [openDevice(server.hs, owner), openDevice(server.hs, owner, undefined, '  ')];
  const { userId } = owner;
  const client = createClient({ baseUrl: server.url, userId, accessToken: here.accessToken, deviceId: here.id });
  // Passes the current device's id too, so every call also tests that it is left out. The cast
  // lets a test give just the answers it expects to be asked for.
  const signOut = (asker: Partial<AuthAsker>) => signOutDevices(client, [here.id, other.id], asker as AuthAsker);
  // Reads the server's own record of devices, not what the client believes.
  return { client, signOut, here, other, left: () => [...owner.devices.keys()] };
}

const PASSWORD = 'm.login.password';

// Completed stages are taken off first: ['x', PASSWORD] with 'x' done leaves the password alone.
// With 'x' still open the step is a fallback, which needs a session, so ['x'] without one is
// unsupported. A flow with nothing left is unsupported as well.
it.each([
  [
    { flows: [{ stages: [PASSWORD] }], session: 's' },
    { kind: 'password', session: 's' },
  ],
  [{ flows: [{ stages: ['m.login.sso'] }, { stages: [PASSWORD] }] }, { kind: 'password' }],
  [{ flows: [{ stages: ['x', PASSWORD] }], completed: ['x'] }, { kind: 'password' }],
  [
    { flows: [{ stages: ['x', PASSWORD] }], session: 's' },
    { kind: 'fallback', stage: 'x', session: 's' },
  ],
  [{ flows: [{ stages: [PASSWORD] }], completed: [PASSWORD], session: 's' }, { kind: 'unsupported' }],
  [{ flows: [{ stages: ['x'] }] }, { kind: 'unsupported' }],
  [{ flows: [{}, null, { stages: [] }], session: 's' }, { kind: 'unsupported' }],
  [undefined, { kind: 'unsupported' }],
])('reads from %j what the homeserver wants next', (reply, step) => {
  expect(uiaNextStep(reply)).toEqual(step);
});

it('signs other devices out with the password, never the current one, and says when it failed', async () => {
  const { signOut, here, other, left } = account('segredo');
  expect(await signOut({ password: async () => null })).toBe(false);
  await expect(signOut({ password: async () => 'errada' })).rejects.toThrow('Senha errada. Tente de novo.');
  // Fails one request only; later ones reach the server again. It is the first request of the
  // sign-out, so nobody is asked anything and an empty asker will do.
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('fetch failed'));
  await expect(signOut({})).rejects.toThrow('sem conexão com o servidor');
  // Giving up, a wrong password and a lost connection have each left both devices in place.
  expect(left()).toEqual([here.id, other.id]);
  expect(await signOut({ password: async () => 'segredo' })).toBe(true);
  expect(left()).toEqual([here.id]);
});

it("signs them out through the homeserver's own page, and stops asking after three times", async () => {
  const { signOut, here, left, client } = account();
  const untouched = vi.fn(async () => true);
  await expect(signOut({ fallback: untouched })).rejects.toThrow('O servidor não aceitou a confirmação.');
  // Four requests are allowed, and the first carries no proof. The user is asked after refusals
  // one to three, and the fourth refusal throws before asking again.
  expect(untouched).toHaveBeenCalledTimes(3);
  // Does what the user would do on the homeserver's page: posts the form with the account's name,
  // and reports whether that was accepted.
  const confirm = async (url: string) => {
    const name = client.getUserIdLocalpart()!;
    return (await fetch(url, { method: 'POST', body: new URLSearchParams({ name }) })).ok;
  };
  expect(await signOut({ fallback: confirm })).toBe(true);
  expect(left()).toEqual([here.id]);
});

it('renames a device', async () => {
  const { client, other } = account();
  await renameDevice(client, other.id, ' Tablet da sala ');
  expect(other.displayName).toBe('Tablet da sala');
  await expect(renameDevice(client, 'GONE', 'x')).rejects.toThrow('Esse aparelho já saiu da conta.');
  // A 404 with an HTML body doesn't come from the Matrix API, so it must not be read as a device
  // that is gone, unlike the refusal for 'GONE' above.
  const page = new Response('<h1>404</h1>', { status: 404, headers: { 'content-type': 'text/html' } });
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(page);
  await expect(renameDevice(client, other.id, 'x')).rejects.toThrow('Não deu para falar com o servidor.');
  // An emoji such as this takes two UTF-16 units, so 60 of them have a `length` of 120 and still
  // pass: the limit isn't counted in units. An empty string means no error.
  expect([' ', '😀'.repeat(60), '😀'.repeat(61)].map(deviceNameError)).toEqual([
    'Dê um nome para o aparelho.',
    '',
    'Use até 60 letras.',
  ]);
});
