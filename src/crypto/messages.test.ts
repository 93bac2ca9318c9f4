/*
 * Lets the sessions of two people talk through a test server and checks which encrypted lines each
 * device can read. Between the lines something changes: a reload, a departure, a stalled sync, a
 * new device or a key backup. Messages and their keys arrive separately and later, so the tests
 * poll with `reads`, `until` or `expect.poll` instead of looking once. Signing in again with the
 * same credentials continues a device, while `otherDevice` gives the same person another one.
 */
import { expect, it } from 'vitest';
import { otherDevice, person } from '../../server/testing';
import type { ChatSession } from '../session/ChatSession';
import {
  friendsTalk,
  group,
  intercept,
  numbered,
  said,
  say,
  signIn,
  signInAll,
  stallSync,
  testServer,
  until,
} from '../session/testing';
import { librarySession, reads } from './testing';

/**
 * Gives credentials, not a session, so that a test can sign in with them twice or add a device to
 * the same account.
 */
const newPerson = (name: string) => person(testServer(), name);

it('two people read each other, corrections and reactions included, and the server reads nothing', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await friendsTalk(ana, bia);
  await ana.submit(roomId, 'oi, Bia');
  const { id } = await reads(bia, roomId, 'oi, Bia');
  await bia.react(roomId, id, '🎉');
  await until(() => ana.timeline(roomId).find((line) => line.reactions?.length));
  await ana.editMessage(roomId, id, 'olá, Bia');
  expect(await reads(bia, roomId, 'olá, Bia')).toMatchObject({ id, edited: true });

  const stored = await ana.client.fetchRoomEvent(roomId, id);
  expect(stored.type).toBe('m.room.encrypted');
  // Both versions, 'oi, Bia' and 'olá, Bia', end in this text, so one check covers the original
  // and the correction.
  expect(JSON.stringify(stored)).not.toContain(', Bia');
});

it('a person reads on after a reload, as the same device', async () => {
  const creds = await newPerson('ana');
  const [before, bia] = [await signIn(creds), await signIn('bia')];
  const roomId = await friendsTalk(before, bia);
  await bia.submit(roomId, 'antes');
  await reads(before, roomId, 'antes');
  const keys = await before.client.getCrypto()?.getOwnDeviceKeys();

  before.stop();
  const after = await signIn(creds);
  await reads(after, roomId, 'antes');
  // Equal keys show that the second session opened the stored account and did not make a new one.
  expect(await after.client.getCrypto()?.getOwnDeviceKeys()).toEqual(keys);
});

it('a person reads what stands before a line that was corrected much later', async () => {
  const creds = await newPerson('ana');
  const [before, bia] = [await signIn(creds), await signIn('bia')];
  const roomId = await friendsTalk(before, bia);
  await bia.submit(roomId, 'primeira');
  const corrected = await say(bia, roomId, 'segumda');
  // These 40 lines stand between the misspelt line and its correction, so a reload meets the
  // correction long before the line that it changes.
  for (const word of numbered('ruído', 40)) await say(bia, roomId, word);
  await bia.editMessage(roomId, corrected, 'segunda');
  await reads(before, roomId, 'segunda');

  before.stop();
  const after = await signIn(creds);
  await until(() => after.timeline(roomId).length);
  while (after.canPaginate(roomId)) await after.loadOlder(roomId);
  // The corrected line must keep its old place, second of 42, and not move to where the correction
  // was sent.
  await expect
    .poll(() => said(after, roomId), { timeout: 20_000 })
    .toEqual(['primeira', 'segunda', ...numbered('ruído', 40)]);
});

it('a person who left and comes back reads nothing that was said meanwhile', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await group(ana, bia);
  await ana.enableEncryption(roomId);
  await ana.submit(roomId, 'antes');
  await reads(bia, roomId, 'antes');
  await bia.client.leave(roomId);
  // Ana has to see the departure before she writes; otherwise her client would still share the key
  // with Bia.
  await until(() => ana.room(roomId)!.joined === 1);
  await ana.submit(roomId, 'sem a Bia');
  await bia.client.joinRoom(roomId);
  await until(() => ana.room(roomId)!.joined === 2);
  await ana.submit(roomId, 'de volta');
  await reads(bia, roomId, 'de volta');
  // The last line is 'de volta', so `at(-2)` is the one that Ana wrote while Bia was out.
  await expect.poll(() => bia.timeline(roomId).at(-2)!.body, { timeout: 10_000 }).toMatch('a chave não chegou');
});

it('two people read the first lines that they wrote at the same moment', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await friendsTalk(ana, bia);
  // With her sync stalled, Ana writes without having seen Bia's line, so each side starts its own
  // encrypted session with the other.
  const resume = await stallSync(ana);
  await bia.submit(roomId, 'oi, Ana');
  await ana.submit(roomId, 'oi, Bia');
  await reads(bia, roomId, 'oi, Bia');
  await bia.submit(roomId, 'tudo bem?');
  // Bia's second line must have reached the server before Ana's sync resumes, so that both lines
  // wait for her.
  await until(() => bia.timeline(roomId).some(({ body, pending }) => body === 'tudo bem?' && !pending));
  resume();
  await reads(ana, roomId, 'tudo bem?');
  await reads(ana, roomId, 'oi, Ana');
});

it('a device that a friend added while the app was closed reads what is sent afterwards', async () => {
  const [ana, bia] = [await newPerson('ana'), await newPerson('bia')];
  const [before, friend] = [await signIn(ana), await signIn(bia)];
  const roomId = await friendsTalk(before, friend);
  await before.submit(roomId, 'um');
  await reads(friend, roomId, 'um');

  before.stop();
  const added = await signIn(await otherDevice(bia));
  const after = await signIn(ana);
  // What this device stored about Bia dates from before her new device, so it must learn of that
  // device before it shares the key.
  await after.submit(roomId, 'dois');
  await reads(added, roomId, 'dois');
});

it('a new device reads what comes while the server is silent about the keys of an older page', async () => {
  const [ana, bia] = [await newPerson('ana'), await newPerson('bia')];
  const [first, friend] = [await signIn(ana), await signIn(bia)];
  const roomId = await friendsTalk(first, friend);
  for (const word of numbered('antiga', 45)) await say(friend, roomId, word);
  friend.stop();

  const creds = await otherDevice(ana);
  // A promise that never settles: the request neither fails nor ends, so no error can free
  // whatever waits for it.
  const silence = new Promise<Response>(() => {});
  // Set by credentials before the sign-in, so that the new session's very first request for the
  // backup already hangs.
  intercept({ creds }, (address, send) => (address.includes('/room_keys/version') ? silence : send()));
  const added = await signIn(creds);
  await until(() => added.timeline(roomId).length);
  const after = await signIn(bia);
  // Deliberately not awaited yet: the new line has to open while this page is still loading. The
  // page itself must finish too, which the last line checks.
  const older = added.loadOlder(roomId);
  await after.submit(roomId, 'nova');
  await reads(added, roomId, 'nova');
  await older;
});

it("shares a key backup and talks with clients on the Matrix library's own crypto package", async () => {
  const [ana, bia] = [await newPerson('ana'), await signIn('bia')];
  const library = await librarySession(ana);
  const first = await signIn(await otherDevice(ana));
  const roomId = await friendsTalk(first, bia);
  await bia.submit(roomId, 'para a biblioteca');
  await reads(library, roomId, 'para a biblioteca');
  await library.submit(roomId, 'da biblioteca');
  await reads(bia, roomId, 'da biblioteca');

  const { key, version } = await library.backUp();
  // With the library's session gone, it can't pass its keys to the device that Ana adds later.
  await library.stop();
  const openBackup = async ({ client }: ChatSession) => {
    // The key goes in first, so that the check after it finds a backup that this device can read.
    await client.getCrypto()!.storeSessionBackupPrivateKey(key, version);
    await client.getCrypto()!.checkKeyBackupAndEnable();
  };
  await openBackup(first);
  await first.submit(roomId, 'antes de sair');
  await reads(bia, roomId, 'antes de sair');
  // Ana has no other session running now, so the key of 'antes de sair' must be in the backup by
  // the time the logout is done.
  await first.logout();

  const later = await signIn(await otherDevice(ana));
  await until(() => later.timeline(roomId).length);
  // Still unreadable before the backup is opened, which shows that the lines below owe their keys
  // to it.
  expect(later.timeline(roomId).map(({ body }) => body)).not.toContain('da biblioteca');
  await openBackup(later);
  for (const body of ['para a biblioteca', 'da biblioteca', 'antes de sair']) await reads(later, roomId, body);
}, 60_000);
