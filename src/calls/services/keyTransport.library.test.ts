/*
 * Runs the key transport against a homeserver with three real clients: two devices of ana and one
 * of bia. Each client collects what its `onKey` handler is given, so the final comparison shows
 * both who received the encrypted key and that nothing else got through. The steps depend on each
 * other: devices must be known and the room joined before anything is sent.
 */
import { expect, it, onTestFinished } from 'vitest';
import { client } from '../../../server/client';
import { homeserver, otherDevice, person } from '../../../server/testing';
import { CALL_KEY_EVENT } from '../mediaKeys';
import { matrixKeyTransport } from './keyTransport';

it('brings a key to all devices but the sending one, and takes none that came in the clear', async () => {
  const hs = await homeserver();
  onTestFinished(() => hs.stop());
  const [ana, bia] = await Promise.all([person(hs, 'ana'), person(hs, 'bia')]);
  const open = async (who: typeof ana) => {
    const matrix = await client(who, { encrypted: true });
    onTestFinished(() => matrix.stop());
    const transport = matrixKeyTransport(() => matrix);
    const got: unknown[] = [];
    transport.onKey((sender, content) => got.push([sender, content]));
    return { matrix, transport, got };
  };
  const [phone, tablet, other] = await Promise.all([open(ana), otherDevice(ana).then(open), open(bia)]);
  const soon = { timeout: 15_000 };
  const known = async ({ matrix }: typeof phone) => {
    const { device_keys } = await matrix.downloadKeysForUsers([ana.userId, bia.userId]);
    return Object.values(device_keys).flatMap(Object.keys);
  };
  // Three are ana's two devices and bia's one. The transport addresses the devices it finds
  // listed, so a key sent sooner could miss one.
  await expect.poll(() => known(phone), soon).toHaveLength(3);
  const encryption = { type: 'm.room.encryption', state_key: '', content: { algorithm: 'm.megolm.v1.aes-sha2' } };
  const { room_id: roomId } = await phone.matrix.createRoom({ invite: [bia.userId], initial_state: [encryption] });
  await other.matrix.joinRoom(roomId);
  await expect.poll(() => phone.matrix.getRoom(roomId)?.getJoinedMemberCount(), soon).toBe(2);
  await phone.matrix.sendTextMessage(roomId, 'oi');

  // Index 0 goes out unencrypted. Had bia's listener let it through, `other.got` would hold two
  // entries below.
  await phone.matrix.sendToDevice(CALL_KEY_EVENT, new Map([[bia.userId, new Map([['*', { index: 0 }]])]]));
  await phone.transport.send([ana.userId, bia.userId], { index: 1 });
  const key = [ana.userId, { index: 1 }];
  // The sending phone stays empty although its user is among the recipients; the tablet of the
  // same user gets the key.
  await expect.poll(() => [phone.got, tablet.got, other.got], soon).toEqual([[], [key], [key]]);
  await expect(matrixKeyTransport(() => undefined).send([bia.userId], {})).rejects.toThrow('indisponível');
});
