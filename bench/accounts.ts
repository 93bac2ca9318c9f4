import { ClientEvent, type MatrixClient, SyncState } from 'matrix-js-sdk';
import { sendEvent } from '../server/homeserver/events';
import { Homeserver } from '../server/homeserver/homeserver';
import { createAccount, openDevice } from '../server/homeserver/identity';
import { changeMembership, createRoom } from '../server/homeserver/rooms';

const ROOMS = 300;
/** In each room: as many as its part of the first sync brings. */
export const MESSAGES = 40;

/** A homeserver on which ana is in many rooms with bia, and has their messages to read. */
export function busyHomeserver() {
  const hs = new Homeserver();
  const [ana, bia] = ['ana', 'bia'].map((name) => {
    const account = createAccount(hs, name);
    const { id: deviceId, accessToken } = openDevice(hs, account);
    return { account, creds: { userId: account.userId, accessToken, deviceId } };
  }) as [Person, Person];
  const say = (roomId: string, words: string) => {
    const content = { msgtype: 'm.text', body: words };
    sendEvent(hs, { account: bia.account, roomId, type: 'm.room.message', content });
  };
  const rooms = Array.from({ length: ROOMS }, (_, n) => {
    const room = createRoom(hs, ana.account, { name: `Sala ${n}`, preset: 'public_chat' });
    changeMembership(hs, room, bia.account.userId, bia.account.userId, 'join');
    for (let i = 0; i < MESSAGES; i += 1) say(room.id, `mensagem ${i}`);
    return room.id;
  });
  return { hs, ana, bia, rooms, say };
}

interface Person {
  account: ReturnType<typeof createAccount>;
  creds: { userId: string; accessToken: string; deviceId: string };
}

/** Waits for the next sync of the client that ends in the state `wanted`. */
export const synced = (client: MatrixClient, wanted = SyncState.Syncing): Promise<void> =>
  new Promise((resolve) => {
    const listen = (state: SyncState) => {
      if (state !== wanted) return;
      client.off(ClientEvent.Sync, listen);
      resolve();
    };
    client.on(ClientEvent.Sync, listen);
  });
