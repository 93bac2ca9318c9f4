/*
 * Runs chat sessions against real test servers to see whose word counts about a channel: the
 * network's, an operator's or an ordinary member's. State is written either as the network,
 * through `net.product`, or as a user, and then read back from the session's room or from the
 * refusal. The servers and Ana's session are shared, while each test makes a channel of its own.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { channelState, setChannelState } from '../../../server/product/channels/channelRooms';
import {
  ask,
  channel as networkChannel,
  type Person,
  person,
  productApi,
  servers,
  type TestServers,
} from '../../../server/testing';
import type { ChatSession } from '../ChatSession';
import { CHANNEL_EVENT, GLOBAL_EVENT } from '../eventTypes';
import { channel, signIn, until } from '../testing';
import { founderName } from './names';

let net: TestServers;
let creds: Person;
let ana: ChatSession;

beforeAll(async () => {
  net = await servers();
  creds = await person(net);
  await productApi(net, creds).declareAge('1990-05-17');
  // `ana` is the session of the same account as `creds`, so she sees the channels that
  // `networkChannel` makes for `creds`.
  ana = await signIn(creds);
});
afterAll(() => {
  ana.stop();
  return net.stop();
});

const SYSTEM = { system: true, founder_system: true };
/**
 * The block ends an hour from now, so that it is still in force when the test compares it.
 */
const STAFF = { block: { reason: 'spam', until: Date.now() + 3_600_000 }, locked: { no_colors: true } };
/**
 * Ana is passed as the creator, yet a channel with `founder_system` must name the network before
 * any person.
 */
const founder = (roomId: string) => founderName(ana.client.getRoom(roomId)!, ana.userId, 'Vorla');

it('believes what the network says of a channel, also after an operator has copied it', async () => {
  const { roomId } = await networkChannel(net, creds);
  await setChannelState(net.product, roomId, CHANNEL_EVENT, SYSTEM);
  await setChannelState(net.product, roomId, GLOBAL_EVENT, STAFF);
  await until(() => ana.room(roomId)?.block);
  await ana.setMinAge(roomId, 16);
  await expect.poll(() => ana.room(roomId)).toMatchObject({ ...STAFF, system: true, minAge: 16 });
  expect(founder(roomId)).toBe('Vorla (sistema)');
  await expect(ana.writeState(roomId, GLOBAL_EVENT, {})).rejects.toMatchObject({ httpStatus: 403 });

  // A block expires without an event.
  await setChannelState(net.product, roomId, GLOBAL_EVENT, { block: { reason: 'flood', until: Date.now() + 900 } });
  // Nothing arrives when the 900 ms are over, so each try emits 'timeline' itself to have the room
  // looked at afresh.
  await until(() => {
    ana.emit('timeline');
    return !ana.room(roomId)!.block;
  });
});

it("believes a block from the network only, and leaves it to the homeserver who may write the channel's record", async () => {
  const zed = await signIn('zed');
  const roomId = await channel(zed, []);
  await zed.writeState(roomId, GLOBAL_EVENT, STAFF);
  await zed.writeState(roomId, CHANNEL_EVENT, SYSTEM);
  await zed.setMinAge(roomId, 16);
  // The age is written last: once it shows, both earlier records have arrived too, and the missing
  // block means that it was ignored, not that it is late.
  await expect.poll(() => zed.room(roomId)).toMatchObject({ minAge: 16, system: true, block: undefined });
  expect(zed.room(roomId)!.locked).toEqual({});
  expect(founderName(zed.client.getRoom(roomId)!, zed.userId, 'Vorla')).toBe('Vorla (sistema)');
});

it.skipIf(process.env.HOMESERVER)("lets no operator make a channel the network's, or delete its record", async () => {
  const { roomId } = await networkChannel(net, creds);
  await expect(ana.writeState(roomId, CHANNEL_EVENT, SYSTEM)).rejects.toThrow('só a equipe da rede muda isso');
  // The record is a state event with an empty key; its event id is what a removal needs.
  const record = ana.client.getRoom(roomId)!.currentState.getStateEvents(CHANNEL_EVENT, '')!;
  await expect(ana.removeMessage(roomId, record.getId()!)).rejects.toThrow('não pode ser apagado');
});

it('lets no operator become the founder by calling a channel unregistered', async () => {
  const { roomId } = await networkChannel(net, creds, { registered: true });
  const zed = await person(net);
  await productApi(net, zed).declareAge('1990-05-17');
  await ask(zed, 'POST', `/join/${roomId}`, {});
  const levels = await channelState(net.product, roomId, 'm.room.power_levels');
  // Level 50 is Matrix's default for writing state. The other users are copied, since the new
  // content replaces the old as a whole.
  const users = { ...(levels.users as object), [zed.userId]: 50 };
  await setChannelState(net.product, roomId, 'm.room.power_levels', { ...levels, users });
  await ask(zed, 'PUT', `/rooms/${roomId}/state/${CHANNEL_EVENT}/`, { registered: false });
  // The channel was registered from the start, so the conflict shows that the operator's
  // `registered: false` isn't taken at its word.
  await expect(productApi(net, zed).registerChannel(roomId)).rejects.toMatchObject({ status: 409 });
});
