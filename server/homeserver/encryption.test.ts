/*
 * Runs matrix-js-sdk clients with encryption on against one shared test homeserver. The first test
 * passes messages between two people and then reads the stored event back in its raw form; the
 * second moves one person's keys to a new device through secret storage and the key backup.
 * Syncing, key sharing and backup uploads run in the background, so most steps poll through `soon`
 * before the next one relies on them.
 */
import { type ICreateClientOpts, type MatrixClient, MsgType, Preset } from 'matrix-js-sdk';
import { RustBackupManager } from 'matrix-js-sdk/lib/rust-crypto/backup';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { client } from '../client';
import { homeserver, otherDevice, type Person, person, type TestHomeserver } from '../testing';

let hs: TestHomeserver;
const clients: { stop(): void }[] = [];

beforeAll(async () => {
  // The backup loop waits a random time up to this limit before it uploads room keys; zero removes
  // that wait from the restore below.
  Object.assign(RustBackupManager, { maxBackupLoopStartDelayMillis: 0 });
  hs = await homeserver();
});
afterAll(async () => {
  for (const each of clients) each.stop();
  await hs.stop();
});

async function encrypted(who: Person, options: Partial<ICreateClientOpts> = {}): Promise<MatrixClient> {
  const matrix = await client(who, { ...options, encrypted: true });
  clients.push(matrix);
  return matrix;
}

/**
 * Encryption is part of the initial state, so no message can precede it.
 */
const secretRoom = (matrix: MatrixClient, ...invite: string[]) =>
  matrix.createRoom({
    preset: Preset.TrustedPrivateChat,
    invite,
    initial_state: [{ type: 'm.room.encryption', state_key: '', content: { algorithm: 'm.megolm.v1.aes-sha2' } }],
  });

const say = (matrix: MatrixClient, roomId: string, body: string) =>
  matrix.sendMessage(roomId, { msgtype: MsgType.Text, body });

/**
 * Undefined until the room has synced, and not the plain text until decryption is done, so callers
 * poll it.
 */
const lastText = (matrix: MatrixClient, roomId: string) =>
  matrix.getRoom(roomId)?.getLiveTimeline().getEvents().at(-1)?.getContent().body;

const soon = (check: () => unknown) => vi.waitFor(check, { timeout: 15_000, interval: 50 });

it('lets two people read each other in an encrypted room, and nobody else', async () => {
  const [anaAccount, biaAccount] = [await person(hs, 'ana'), await person(hs, 'bia')];
  const [ana, bia] = [await encrypted(anaAccount), await encrypted(biaAccount)];
  const { room_id: roomId } = await secretRoom(ana, biaAccount.userId);
  await soon(() => expect(bia.getRoom(roomId)).toBeTruthy());
  await bia.joinRoom(roomId);
  // Ana's client shares the message key with the members it knows, so her own sync must show Bia
  // first.
  await soon(() => expect(ana.getRoom(roomId)?.getMember(biaAccount.userId)?.membership).toBe('join'));

  const { event_id: eventId } = await say(ana, roomId, 'oi, Bia');
  await soon(() => expect(lastText(bia, roomId)).toBe('oi, Bia'));
  await say(bia, roomId, 'oi, Ana');
  await soon(() => expect(lastText(ana, roomId)).toBe('oi, Ana'));

  const stored = await bia.fetchRoomEvent(roomId, eventId);
  expect(stored.type).toBe('m.room.encrypted');
  expect(JSON.stringify(stored)).not.toContain('oi, Bia');
});

it('restores the key backup on a new device, which the owner signs, and takes no new identity without the password', async () => {
  const account = await person(hs, 'caio');
  // Set while secret storage is created, then read by both clients' callback, as if the owner had
  // typed it on the new device.
  let recoveryKey: Uint8Array<ArrayBuffer>;
  const cryptoCallbacks: ICreateClientOpts['cryptoCallbacks'] = {
    getSecretStorageKey: async ({ keys }) => [Object.keys(keys)[0]!, recoveryKey],
  };
  const first = await encrypted(account, { cryptoCallbacks });
  const crypto = first.getCrypto()!;
  await crypto.bootstrapCrossSigning({ authUploadDeviceSigningKeys: async (send) => void (await send(null)) });
  await crypto.bootstrapSecretStorage({
    createSecretStorageKey: async () => {
      const key = await crypto.createRecoveryKeyFromPassphrase();
      recoveryKey = key.privateKey as Uint8Array<ArrayBuffer>;
      return key;
    },
    setupNewKeyBackup: true,
  });
  const { room_id: roomId } = await secretRoom(first);
  // Until the client knows that the room is encrypted, it could send plain text, leaving no key to
  // back up.
  await soon(() => expect(first.getRoom(roomId)?.hasEncryptionStateEvent()).toBe(true));
  await say(first, roomId, 'guardado');

  const secondAccount = await otherDevice(account);
  const second = await encrypted(secondAccount, { cryptoCallbacks });
  const secondCrypto = second.getCrypto()!;
  await secondCrypto.loadSessionBackupPrivateKeyFromSecretStorage();
  // One message used one room key, hence 1 of 1; retried because the first device uploads it in
  // the background.
  await soon(async () => expect(await secondCrypto.restoreKeyBackup()).toMatchObject({ imported: 1, total: 1 }));
  await soon(() => expect(lastText(second, roomId)).toBe('guardado'));

  expect(await secondCrypto.userHasCrossSigningKeys(account.userId, true)).toBe(true);
  // Without an upload callback this takes the existing identity from secret storage and signs the
  // new device with it.
  await secondCrypto.bootstrapCrossSigning({});
  await soon(async () =>
    expect((await crypto.getDeviceVerificationStatus(account.userId, secondAccount.deviceId))?.signedByOwner).toBe(
      true,
    ),
  );
  // Unlike the first upload, which also sent null, this would replace an existing identity, so the
  // server answers 401.
  const reset = crypto.resetEncryption(async (send) => void (await send(null)));
  await expect(reset).rejects.toMatchObject({ httpStatus: 401 });
});
