/*
 * Runs the app's encryption layer against a test homeserver, with real clients for each person and
 * device. `signIn` joins an `E2ee` to a client, and every test drives those pairs through
 * verification, the PIN vault or a recovery key. Sync and crypto finish in the background, so
 * states that arrive later are awaited with `soon`. Clients and servers register their shutdown in
 * `ending`.
 */
import { serve } from '@hono/node-server';
import { Hono } from 'hono';
import { MsgType, Preset } from 'matrix-js-sdk';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { client } from '../../server/client';
import { homeserver, otherDevice, type Person, person, type TestHomeserver } from '../../server/testing';
import { E2ee } from './e2ee';
import { PinVault } from './pinVault';

let hs: TestHomeserver;
const ending: (() => unknown)[] = [];
beforeAll(async () => {
  hs = await homeserver();
});
// Clients and vault servers stop before the homeserver that the clients talk to.
afterAll(async () => {
  for (const end of ending) await end();
  await hs.stop();
});

/**
 * Repeats a failing check every 20 ms, for 10 seconds at most.
 */
const soon = <T>(check: () => T) => vi.waitFor(check, { timeout: 10_000, interval: 20 });

/** The app's side of the encryption, over a client with the Matrix library's own, complete crypto package. */
async function signIn(who: Person) {
  // Made before the client, which takes its callbacks at creation; `attach` then gives it the
  // finished client.
  const e2ee = new E2ee(who.userId, () => {});
  const matrix = await client(who, { encrypted: true, cryptoCallbacks: e2ee.callbacks });
  ending.push(() => matrix.stop());
  await e2ee.attach(matrix);
  return { e2ee, matrix };
}

it('two people verify each other by the emojis that both see', async () => {
  const [ana, bia] = [await signIn(await person(hs, 'ana')), await signIn(await person(hs, 'bia'))];
  const { room_id: roomId } = await ana.matrix.createRoom({
    preset: Preset.TrustedPrivateChat,
    invite: [bia.e2ee.userId],
    is_direct: true,
    initial_state: [{ type: 'm.room.encryption', state_key: '', content: { algorithm: 'm.megolm.v1.aes-sha2' } }],
  });
  await soon(() => expect(bia.matrix.getRoom(roomId)).toBeTruthy());
  await bia.matrix.joinRoom(roomId);
  // Ana's client must have seen Bia join before it starts a verification in this room.
  await soon(() => expect(ana.matrix.getRoom(roomId)?.getMember(bia.e2ee.userId)?.membership).toBe('join'));

  await ana.e2ee.verify({ userId: bia.e2ee.userId, roomId });
  expect(ana.e2ee.verification).toMatchObject({ phase: 'esperando', incoming: false, self: false });
  await soon(() => expect(bia.e2ee.verification?.phase).toBe('pedido'));
  bia.e2ee.accept();
  for (const { e2ee } of [ana, bia]) await soon(() => expect(e2ee.verification?.phase).toBe('emojis'));
  // Seven emojis is what the Matrix standard shows; both sides derive them on their own, so equal
  // lists mean that they share the same secret.
  expect(ana.e2ee.verification?.emojis).toHaveLength(7);
  expect(ana.e2ee.verification?.emojis).toEqual(bia.e2ee.verification?.emojis);
  ana.e2ee.confirm();
  // One confirmation is not enough: Ana waits here until Bia has confirmed too.
  expect(ana.e2ee.verification?.phase).toBe('confirmando');
  bia.e2ee.confirm();
  for (const { e2ee } of [ana, bia]) await soon(() => expect(e2ee.verification?.phase).toBe('pronto'));
  await soon(() => expect(ana.e2ee.person(bia.e2ee.userId)).toMatchObject({ verified: true, hasIdentity: true }));
  ana.e2ee.dismiss();
  expect(ana.e2ee.verification).toBeNull();
});

/** A fake of the product's vault service, for one account. */
function vaultService() {
  // The single stored entry; undefined means that the account has no PIN yet.
  let entry: { auth: string; salt: string; box: string; kdf: object } | undefined;
  const app = new Hono()
    .get('/v1/cofre', (c) => c.json({ exists: !!entry, salt: entry?.salt, kdf: entry?.kdf, tries_left: 5 }))
    .put('/v1/cofre', async (c) => {
      const body = await c.req.json();
      // The first entry is taken freely. Replacing it needs the `auth` of the present one, as when
      // a PIN is changed.
      if (entry && body.current_auth !== entry.auth) return c.json({ error: 'cofre_existe' }, 409);
      entry = body;
      return c.json({});
    })
    .post('/v1/cofre/redefinir', (c) => c.json({ email: 'c•••@x.example' }))
    .post('/v1/cofre/redefinir/confirmar', async (c) => {
      if ((await c.req.json()).codigo !== '123456') return c.json({ error: 'codigo_errado' }, 403);
      // A reset drops the entry with its box, so the old PIN opens nothing afterwards.
      entry = undefined;
      return c.json({});
    })
    .post('/v1/cofre/abrir', async (c) =>
      (await c.req.json()).auth === entry?.auth
        ? c.json({ box: entry?.box })
        : c.json({ error: 'pin_errado', tries_left: 4 }, 403),
    );
  return new Promise<string>((resolve) => {
    // Port 0 lets the system pick a free one; the promise gives the address once the server
    // listens.
    const server = serve({ fetch: app.fetch, port: 0 }, ({ port }) => resolve(`http://127.0.0.1:${port}`));
    ending.push(() => server.close());
  });
}

it('an account gets a PIN by itself, with which its next device reads the old messages', async () => {
  const base = await vaultService();
  const withVault = async (who: Person) => {
    const session = await signIn(who);
    session.e2ee.vault = new PinVault(base, () => who.accessToken, 1000);
    return session;
  };
  const account = await person(hs, 'caio');
  const { e2ee, matrix } = await withVault(account);
  let pin: string | null = null;
  // Keeps the PIN in a variable, so that the test can read what the app made up and type it on the
  // next device.
  e2ee.pinStore = {
    get: () => pin,
    set: (made) => {
      pin = made;
    },
    clear: () => {
      pin = null;
    },
  };
  expect(e2ee.state).toBe('sem-chave');
  await e2ee.recheckPin();
  await soon(() => expect(e2ee.state).toBe('ok'));

  const { room_id: roomId } = await matrix.createRoom({
    initial_state: [{ type: 'm.room.encryption', state_key: '', content: { algorithm: 'm.megolm.v1.aes-sha2' } }],
  });
  // Sent before the client knows that the room is encrypted, the message could go out in plain
  // text.
  await soon(() => expect(matrix.getRoom(roomId)?.hasEncryptionStateEvent()).toBe(true));
  await matrix.sendMessage(roomId, { msgtype: MsgType.Text, body: 'guardado' });
  // The next device does not exist yet and so gets no key along with the message. The backup must
  // be complete before it signs in.
  expect(await e2ee.flushBackup()).toBe(0);

  const next = await withVault(await otherDevice(account));
  expect(next.e2ee.state).toBe('aparelho-novo');
  await expect(next.e2ee.usePin('000000')).rejects.toMatchObject({ code: 'pin_errado', triesLeft: 4 });
  await next.e2ee.usePin(pin!);
  await soon(() => expect(next.e2ee.state).toBe('ok'));
  // Reads the timeline anew on each try, since the old message arrives and is decrypted only after
  // a while.
  const events = () => next.matrix.getRoom(roomId)!.getLiveTimeline().getEvents();
  await soon(() => expect(events().at(-1)?.getContent().body).toBe('guardado'));

  await next.e2ee.changePin(pin!, '918273');
  // Both devices share one vault entry, so the change on the second makes the old PIN fail on the
  // first too.
  await expect(e2ee.usePin(pin!)).rejects.toMatchObject({ code: 'pin_errado' });
  await e2ee.usePin('918273');
  e2ee.pinSeen();
  expect(e2ee.pendingPin).toBeNull();

  // Whoever has forgotten the PIN, and has no other device at hand, starts over.
  const last = await withVault(await otherDevice(account));
  expect(await last.e2ee.requestPinReset()).toBe('c•••@x.example');
  await expect(last.e2ee.confirmPinReset('000000')).rejects.toMatchObject({ code: 'codigo_errado' });
  // The blanks around the code must be removed, as the service compares it exactly.
  await last.e2ee.confirmPinReset(' 123456 ');
  // The reset empties the vault but does not confirm this device; only `startOver` brings it to
  // "ok" with a new PIN.
  expect([last.e2ee.hasPin, last.e2ee.state]).toEqual([false, 'aparelho-novo']);
  last.e2ee.pinStore = e2ee.pinStore;
  last.e2ee.askPassword = async () => account.password;
  await last.e2ee.startOver();
  await soon(() => expect([last.e2ee.hasPin, last.e2ee.state]).toEqual([true, 'ok']));
});

it('a recovery key, made once for two taps, confirms the next device', async () => {
  const account = await person(hs, 'duda');
  const { e2ee } = await signIn(account);
  expect(e2ee.logoutLosesHistory).toBe(true);
  // Both calls start before either has finished, and must still give the same key.
  const [key, again] = await Promise.all([e2ee.createRecoveryKey(), e2ee.createRecoveryKey()]);
  expect([again, e2ee.logoutLosesHistory]).toEqual([key, false]);

  const next = await signIn(await otherDevice(account));
  // Without its first character the key must be refused; with blanks and a line break around it,
  // it must work.
  await expect(next.e2ee.useRecoveryKey(key.slice(1))).rejects.toThrow('Essa chave não está certa');
  await next.e2ee.useRecoveryKey(` ${key}\n`);
  await soon(() => expect(next.e2ee.state).toBe('ok'));
});
