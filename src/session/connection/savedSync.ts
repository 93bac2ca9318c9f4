import {
  type Filter,
  IndexedDBStore,
  KnownMembership,
  MatrixError,
  MemoryStore,
  Method,
  SetPresence,
} from 'matrix-js-sdk';
import { record } from '../../base/json';
import type { ChatSession } from '../ChatSession';
import { failAborted } from '../matrixInternals';

/** The Matrix library puts it before the name of each store. */
const PREFIX = 'matrix-js-sdk:';

/**
 * Keeps an account's last sync in the browser's IndexedDB, so that the next start goes on from there. It is only a
 * cache: one that can't be read or written is dropped.
 */
class SavedSync extends IndexedDBStore {
  private readonly name: string;
  private readonly account: string;

  constructor(account: string, filter: Filter) {
    // What was synced by another filter is another store.
    const dbName = `${account} ${JSON.stringify(filter.getDefinition())}`;
    super({ indexedDB, localStorage: globalThis.localStorage, dbName });
    this.name = PREFIX + dbName;
    this.account = PREFIX + account;
    // Who is in a room is asked for anew, since a gap in the sync may hide who left. (These three are no methods.)
    this.getOutOfBandMembers = async () => null;
    this.setOutOfBandMembers = async () => {};
    this.clearOutOfBandMembers = async () => {};
    // What waits to go to devices, such as the keys of a call, must not depend on a cache that may be dropped.
    const { saveToDeviceBatches, getOldestToDeviceBatch, removeToDeviceBatch } = MemoryStore.prototype;
    Object.assign(this, { saveToDeviceBatches, getOldestToDeviceBatch, removeToDeviceBatch });
  }

  override async startup(): Promise<void> {
    try {
      for (const { name = '' } of (await indexedDB.databases?.()) ?? [])
        if (name.startsWith(this.account) && name !== this.name) indexedDB.deleteDatabase(name);
      await super.startup();
      failAborted(this);
    } catch {
      await this.deleteAllData();
    }
    // The library would count from now on how long people have been away.
    for (const user of this.getUsers()) user.lastActiveAgo = 0;
  }

  // Messages that were not sent stay in memory: in localStorage they would outlive the account.
  override async getPendingEvents(): Promise<[]> {
    return [];
  }

  override async setPendingEvents(): Promise<void> {}
}

/** Undefined where there is no IndexedDB, as on a phone. */
export const savedSync = (account: string, filter: Filter): SavedSync | undefined =>
  globalThis.indexedDB && new SavedSync(account, filter);

/** Whether the homeserver doesn't know the token with which the last run's sync ended. */
export const isUnknownSync = (error?: Error): boolean =>
  error instanceof MatrixError && error.httpStatus === 400 && !!error.errcode;

export async function dropSavedSync({ client, startAnew }: ChatSession): Promise<void> {
  await client.store.deleteAllData();
  startAnew?.();
}

/**
 * Lets the next start begin from nothing, while the running app goes on with what it has. To be called after somebody was
 * blocked or unblocked: the homeserver leaves blocked people's messages and deletions out of each sync, and doesn't send
 * them later.
 */
export async function outdateSavedSync({ client: { store } }: ChatSession): Promise<void> {
  if (!(store instanceof SavedSync)) return;
  store.save = async () => {};
  await store.backend.clearDatabase();
}

/**
 * Drops what the browser had saved if it was damaged, or if the homeserver has left out that the user came into a room:
 * then the homeserver knows rooms that the session lacks.
 */
export async function checkSavedSync(session: ChatSession): Promise<void> {
  const { client } = session;
  const isIn = (id: string) => client.getRoom(id)?.getMyMembership() === KnownMembership.Join;
  const rooms = client.getRooms().map(({ roomId }) => roomId);
  // Race: the user may leave one of these before the answer has come.
  const before = new Set(rooms.filter(isIn));
  const { joined_rooms: joined } = await client.getJoinedRooms();
  const isMissing = (id: string) => !isIn(id) && !before.has(id);
  if (!joined.some(isMissing)) return;
  // What the user has joined just now comes with the next sync, however long that takes.
  const query = { since: client.store.getSyncToken() ?? '', timeout: '0', set_presence: SetPresence.Offline };
  const next = record(await client.http.authedRequest(Method.Get, '/sync', query));
  const coming = record(record(next.rooms).join);
  if (joined.some((id) => isMissing(id) && !(id in coming))) await dropSavedSync(session);
}
