// biome-ignore-all lint/complexity/useLiteralKeys: TypeScript opens private members in brackets, and checks their names
import type { OlmMachine } from '@matrix-org/matrix-sdk-crypto-wasm';
import {
  ClientEvent,
  type IndexedDBStore,
  type IToDeviceEvent,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  type MemoryStore,
  type NotificationCountType,
  type Room,
  type RoomMember,
  type RoomState,
  RoomStateEvent,
} from 'matrix-js-sdk';
import type { CryptoBackend } from 'matrix-js-sdk/lib/common-crypto/CryptoBackend';
import type { CryptoApi } from 'matrix-js-sdk/lib/crypto-api';
import type { OutgoingRequestProcessor } from 'matrix-js-sdk/lib/rust-crypto/OutgoingRequestProcessor';
import type { RustCrypto } from 'matrix-js-sdk/lib/rust-crypto/rust-crypto';
import type { LocalIndexedDBStoreBackend } from 'matrix-js-sdk/lib/store/indexeddb-local-backend';
import type { SyncApi, SyncApiOptions } from 'matrix-js-sdk/lib/sync';

// All that the app reaches of the Matrix library beyond its public interface: private members, and methods that are
// wrapped for want of a hook. The compiler and this file's test name those that an upgrade has removed.

/** The encryption engine, with what the library's sync and its client ask of it. */
export const engineOf = (client: MatrixClient) => client.getCrypto() as CryptoBackend | undefined;

/** The machine that the engine runs on. */
export const machineOf = (crypto: CryptoApi): OlmMachine => (crypto as RustCrypto)['olmMachine'];

/** Sends the machine's requests to the homeserver, and gives it the answers. */
export const senderOf = (crypto: CryptoApi): OutgoingRequestProcessor =>
  (crypto as RustCrypto)['outgoingRequestProcessor'];

/** Resolves once the engine has asked for the devices that the last sync told of, and sent all else that waited. */
export const askForDevices = (engine: CryptoBackend): Promise<void> =>
  (engine as RustCrypto)['outgoingRequestsManager'].doProcessOutgoingRequests();

/** Gives the sync its engine, or none: without one it doesn't wait, and passes to-device messages on as they came. */
export function setSyncEngine(client: MatrixClient, engine: CryptoBackend | undefined): void {
  const sync = client['syncApi'] as SyncApi | undefined;
  if (sync) (sync['syncOpts'] as SyncApiOptions).cryptoCallbacks = engine;
  // It is undefined until the sync starts, which then takes the client's engine by itself.
  else if (!('syncApi' in client)) throw new Error('the Matrix client has no syncApi');
}

/**
 * Rescues the to-device messages of a sync that the engine fails to process, which the library drops, and runs `next`
 * after each sync that it has processed. Gives the engine's own function.
 */
export function rescueMessages(
  engine: CryptoBackend,
  rescue: (message: IToDeviceEvent) => void,
  next: () => Promise<void>,
): CryptoBackend['processSyncChanges'] {
  const take = engine.processSyncChanges.bind(engine);
  engine.processSyncChanges = async (changes) => {
    const received = await take(changes).catch((error) => {
      changes.toDeviceEvents.forEach(rescue);
      throw error;
    });
    await next();
    return received;
  };
  return take;
}

/** Runs `ready` between the local echo of each event and its encryption. When it fails, so does the event. */
export function beforeEncryption(client: MatrixClient, ready: (event: MatrixEvent) => Promise<void>): void {
  const encrypt = client['encryptEventIfNeeded'].bind(client);
  client['encryptEventIfNeeded'] = async (event: MatrixEvent) => {
    await ready(event);
    await encrypt(event, client.getRoom(event.getRoomId()));
  };
}

/**
 * Works around the library's event mapper: from the first event of a response that the client knows already, be it only
 * the bundled edit of an older one, it re-emits no `Decrypted` for the rest of that response.
 */
export function hearDecryptions(client: MatrixClient): void {
  const mapperFor = client.getEventMapper.bind(client);
  client.getEventMapper = (options) => {
    const toEvent = mapperFor(options);
    return (json) => {
      const event = toEvent(json);
      const isHeard = !event.isEncrypted() || event.listenerCount(MatrixEventEvent.Decrypted) > 0;
      if (!isHeard) client.reEmitter.reEmit(event, [MatrixEventEvent.Decrypted]);
      return event;
    };
  };
}

/**
 * Keeps the library from following group calls of its own kind, which this app doesn't have. One that is announced for
 * more than 24.8 days overflows the library's timer, which then fires without end.
 */
export function ignoreGroupCalls(client: MatrixClient): void {
  client.matrixRTC.start = () => {};
}

/**
 * Calls people by the newest name of those that their rooms tell. The library takes the one that it reads last, be it from
 * a room that they have left, and after a gap in the sync it no longer follows a room's members.
 */
export function keepNewestNames(client: MatrixClient): void {
  const store = client.store as MemoryStore;
  const takeName = store['onRoomMember'];
  const namedAt = new Map<string, number>();
  const takeNewest = (event: MatrixEvent | null, state: RoomState, member: RoomMember) => {
    const at = member.membership === 'join' ? (member.events.member?.getTs() ?? 0) : 0;
    if (at < (namedAt.get(member.userId) ?? 0)) return;
    namedAt.set(member.userId, at);
    takeName(event, state, member);
  };
  store['onRoomMember'] = takeNewest;
  client.on(RoomStateEvent.Members, takeNewest);
}

/** The library takes a room for read where the user's own event came last, be it only a new nick. This keeps it unread. */
export function keepUnread(client: MatrixClient): void {
  client.off(ClientEvent.Sync, client['fixupRoomNotifications']);
}

/** Decides whether somebody has read an event. The library asks when it counts what is unread in encrypted rooms. */
export function decideRead(room: Room, hasRead: Room['hasUserReadEvent']): void {
  room.hasUserReadEvent = hasRead;
}

/** Counts an event as unread only if `isNew`: the library does so at each attempt to decrypt it. */
export function countUnread(
  room: Room,
  isNew: (type: NotificationCountType | undefined, event: MatrixEvent) => boolean,
): void {
  const countBefore = room.getUnreadCountForEventContext.bind(room);
  room.getUnreadCountForEventContext = (type, event) => countBefore(type, event) - (isNew(type, event) ? 0 : 1);
}

/** The last event that the user has read in a thread: other clients give each thread a receipt of its own. */
export const lastReadIn = (room: Room, threadId: string): string | undefined =>
  room['roomReceipts'].threadedReceipts.get(threadId, room.myUserId)?.eventId;

/** Forgets a room's reactions and edits, and the messages that they belong to, which the library keeps for ever. */
export function forgetRelations(room: Room): void {
  room.relations['relations'].clear();
}

/** Lets a transaction id be used again, which the library refuses also after its event was cancelled. */
export function forgetTransaction(room: Room, txnId: string): void {
  room['txnToEvent'].delete(txnId);
}

/** Fails what a store has no room for. The library hears of errors only, and its sync would wait for ever. */
export function failAborted({ backend }: IndexedDBStore): void {
  (backend as LocalIndexedDBStoreBackend)['db']!.addEventListener('abort', (event: Event) =>
    (event.target as IDBTransaction).onerror?.(event),
  );
}

/** Sends all further requests to another address of the homeserver. */
export function moveTo(client: MatrixClient, address: string): void {
  client.baseUrl = address;
  client.http.opts.baseUrl = address;
}

/**
 * Stops a client also after a race in the library: stopped while it waits for the server, it starts its sync all the
 * same, and `stopClient` does nothing while `clientRunning` is false.
 */
export function stopForGood(client: MatrixClient): void {
  client.clientRunning = true;
  client.stopClient();
}
