/*
 * Drives real sessions against a test server: Ana uses the app as a phone runs it, with her
 * encryption in a hidden page, while Bia and a second device of Ana's use the library's own
 * crypto. The tests lose that page at chosen calls or take its engine file away, then require
 * messages, keys and backup to carry on. The last test searches the built bundles instead, to see
 * which platform's code went into which.
 */
import { globSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { PAGE } from '../../scripts/buildPage';
import { otherDevice, person } from '../../server/testing';
import { INBOX } from '../base/hiddenPage';
import { librarySession, reads } from '../crypto/testing';
import type { ChatSession } from '../session/ChatSession';
import type { Credentials } from '../session/records';
import { channel, signIn, testServer, until } from '../session/testing';
import { phone } from './hiddenPages/phone.testing';

// Code that reached for IndexedDB would find none, so the phone's stores have to do without it.
vi.stubGlobal('indexedDB', undefined);
beforeEach(() => phone.start());

async function openApp(creds?: Credentials): Promise<ChatSession> {
  const session = await signIn(creds);
  // Runs after a failed test too, so no session goes on syncing into the next one.
  onTestFinished(() => session.stop());
  return session;
}

/** Ana on the phone, in a direct conversation with Bia, who has the Matrix library's own crypto package. */
async function talk() {
  const [creds, friend] = [await person(testServer(), 'ana'), await person(testServer(), 'bia')];
  const [ana, bia] = await Promise.all([openApp(creds), librarySession(friend)]);
  expect(ana.cryptoReady).toBe(true);
  await Promise.all([ana.setFriend(friend.userId, true), bia.setFriend(creds.userId, true)]);
  const roomId = await ana.openDm(friend.userId);
  // The invitation may reach Bia after the first try, so each round accepts again, until Ana's own
  // client sees her joined.
  await until(async () => {
    await bia.acceptInvites();
    return ana.client.getRoom(roomId)?.getMember(friend.userId)?.membership === 'join';
  });
  return { creds, ana, bia, roomId };
}

/** The sync with Bia's room key, which she sends once, with her first message. */
const ROOM_KEY = /receberSincronizacao.*m\.olm\.v1/;

const cryptoOf = (session: ChatSession) => session.client.getCrypto()!;

it('talks both ways, through a restart and the loss of its page', async () => {
  // Spied on before the first session starts, so that the check for the passphrase at the end
  // covers all that was logged.
  const logs = (['log', 'debug', 'info', 'warn', 'error'] as const).map((level) => vi.spyOn(console, level));
  const { creds, ana: before, bia, roomId } = await talk();
  // Quotes, a backslash and an emoji must come through the page unchanged.
  await before.submit(roomId, 'oi, "Bia" \\ 🎉');
  const { id } = await reads(bia, roomId, 'oi, "Bia" \\ 🎉');
  // Fetches the raw event, since readable text on both sides would not prove that it was
  // encrypted.
  expect((await before.client.fetchRoomEvent(roomId, id)).type).toBe('m.room.encrypted');
  const keys = await cryptoOf(before).getOwnDeviceKeys();

  before.stop();
  await phone.start();
  phone.losePageAt(/abrir/);
  const ana = await openApp(creds);
  // Equal keys show that the restart reopened the stored device and did not create a new one.
  expect(await cryptoOf(ana).getOwnDeviceKeys()).toEqual(keys);
  await reads(ana, roomId, 'oi, "Bia" \\ 🎉');

  // Bia won't send this key again: unless the next page gets the same sync, her message stays
  // unreadable.
  phone.losePageAt(ROOM_KEY);
  await bia.submit(roomId, 'oi, Ana');
  await reads(ana, roomId, 'oi, Ana');
  phone.losePageAt(/decifrarEventoDaSala/);
  await bia.submit(roomId, 'ainda aí?');
  await reads(ana, roomId, 'ainda aí?');
  await ana.submit(roomId, 'ainda aqui');
  await reads(bia, roomId, 'ainda aqui');
  // One page before the restart, one after it, and one for each of the three losses: 1 + 1 + 3 =
  // 5.
  expect(phone.pages).toHaveLength(5);

  expect(phone.loaded.filter((address) => !/^(file|blob):/.test(address))).toEqual([]);
  // With `no-cors` a reachable server would give an opaque answer, so a rejection means that the
  // page has no network, not that CORS refused.
  const reach = (address: string) => fetch(address, { mode: 'no-cors' });
  await expect(phone.pages.at(-1)!.evaluate(reach, testServer().url)).rejects.toThrow('Failed to fetch');
  const [, passphrase] = [...phone.secrets].find(([key]) => key.startsWith('vorla.cifra.'))!;
  expect([...phone.visible, ...logs.flatMap(({ mock }) => mock.calls)].join()).not.toContain(passphrase);
});

it('fills the key backup also after the loss of its page, and restores from it', async () => {
  const { creds, ana, bia, roomId } = await talk();
  const desk = await librarySession(await otherDevice(creds));
  const { key, version } = await desk.backUp();
  await desk.stop();
  const openBackup = async (session: ChatSession) => {
    await cryptoOf(session).storeSessionBackupPrivateKey(key, version);
    await cryptoOf(session).checkKeyBackupAndEnable();
  };
  await openBackup(ana);
  phone.losePageAt(/receberSincronizacao/);
  await bia.submit(roomId, 'guarde isto');
  await reads(ana, roomId, 'guarde isto');
  await ana.logout();

  const later = await openApp(await otherDevice(creds));
  await until(() => later.timeline(roomId).length);
  // The new device can't read the message yet, so it is the backup that makes it readable below.
  expect(later.timeline(roomId).map(({ body }) => body)).not.toContain('guarde isto');
  await openBackup(later);
  // Only Bia wrote in this room, with one room key.
  expect(await cryptoOf(later).restoreKeyBackup()).toMatchObject({ total: 1 });
  await reads(later, roomId, 'guarde isto');
});

it('holds the keys that come while a lost page stays away, and reads on when it is back', async () => {
  const { ana, bia, roomId } = await talk();
  const engine = phone.fileOf('.wasm');
  // Without its engine file no new page can start, so the loss lasts until the file is back.
  renameSync(engine, `${engine}.away`);
  phone.losePageAt(ROOM_KEY);
  await bia.submit(roomId, 'sem página');
  await until(() => ana.e2ee.state === 'sem-cifra' && ana.timeline(roomId).find((line) => line.undecryptable));
  // Else a conversation that is begun now would be in the clear for good.
  expect(ana.cryptoReady).toBe(true);

  renameSync(`${engine}.away`, engine);
  await until(() => {
    // Asks anew in each round, until the engine has left the state without encryption.
    ana.resume();
    return ana.e2ee.state !== 'sem-cifra';
  });
  await reads(ana, roomId, 'sem página');
  await ana.submit(roomId, 'voltei');
  await reads(bia, roomId, 'voltei');
});

it('says so when the page cannot start, and chats on', async () => {
  rmSync(phone.fileOf('.wasm'));
  const warn = vi.spyOn(console, 'warn');
  const ana = await openApp();
  expect(warn.mock.calls.join()).toContain(".wasm can't be read");
  expect(ana.e2ee.state).toBe('sem-cifra');
  const roomId = await channel(ana, []);
  await ana.submit(roomId, 'sem cifra');
  // The server's event ids begin with `$`, so this line has been accepted and is no local echo.
  await until(() => ana.timeline(roomId).find(({ body, id }) => body === 'sem cifra' && id.startsWith('$')));
});

it("adds nothing of this to the browser's scripts, and no engine to those that load first", () => {
  const read = (files: string | string[]) =>
    globSync(files)
      .map((file) => readFileSync(file, 'latin1'))
      .join();
  const among = (scripts: string, marks: string[]) => marks.filter((mark) => scripts.includes(mark));
  const phoneOnly = [INBOX, 'vorla.motor.', 'injectJavaScript', 'the MAC is wrong'];
  // Finding all the marks here proves that they survive a build; only then does their absence
  // below mean anything.
  expect(among(read(`${process.env.ANDROID_EXPORT}/**/*.hbc`), phoneOnly)).toEqual(phoneOnly);
  expect(among(read(`${PAGE}/**/*.js`), [...phoneOnly, 'OlmMachine'])).toEqual(['OlmMachine']);

  const first = [...read(`${PAGE}/index.html`).matchAll(/<script[^>]* src="([^"]+)"/g)].map(([, src]) => PAGE + src);
  // `HiddenPages` shows that the first scripts were really read, `OlmMachine` that the engine
  // isn't among them.
  expect(among(read(first), ['HiddenPages', 'OlmMachine'])).toEqual(['HiddenPages']);
});
