import { ClientEvent, calculateRetryBackoff, type MatrixError, Method, SyncState } from 'matrix-js-sdk';
import { isRecord, type Json, record } from '../base/json';
import { pause, within } from '../base/promises';
import { sameJson } from '../base/share';
import type { ChatSession } from './ChatSession';
import { operApiToWrite } from './channel/oper';
import { members } from './members';
import { requireAccount, requireState } from './rooms/arrival';
import { stateContent, stateName, withoutVersions } from './rooms/roomState';

/** Timeout for the echo of a change, since the sync may stall. */
const PATIENCE_MS = 5000;

/** Retries of a read that fails; together they take some seconds. */
const READS_MAX = 3;

type Change = (content: Json) => object;
/** Whether the sync has brought the echo of a write. */
type IsHere = () => boolean;

/** A record that the homeserver keeps. */
interface Stored {
  /** Unique among all records. */
  key: string;
  /** The name of the queue in which it is written; writes of the same queue wait for each other. */
  line: string;
  ready(): Promise<void>;
  /** As the sync last brought it. */
  synced(): Json;
  /** As it is on the server. */
  read(): Promise<Json>;
  write(content: object): Promise<IsHere>;
}

export const serverDataState = () => ({
  /** The last change of each queue. It resolves with its echo in the sync, or after the timeout. */
  changes: new Map<string, Promise<void>>(),
  /** Records whose last write has no echo in the sync yet. */
  unsynced: new Map<string, IsHere>(),
});

/**
 * The records that the homeserver keeps for the account (account data) and in its rooms (state events). It takes them
 * only whole and knows no compare-and-swap, while other people and devices write them too. So a change is a
 * read-modify-write of the server's version; what somebody else writes between the read and the write is overwritten.
 * `change` gives back an equal record to write nothing.
 */
export const serverData = members({
  accountData(type: string): Json {
    return withoutVersions(record(accountEvent(this, type)?.getContent()));
  },

  changeAccountData(type: string, change: (content: Json) => object): Promise<void> {
    const stored = accountRecord(this, type);
    return inTurn(this, stored, () => makeChange(stored, change));
  },

  /** Replaces a record without reading it first: for records that hold a single value, where the last write may win. */
  writeAccountData(type: string, content: object): Promise<void> {
    const stored = accountRecord(this, type);
    return inTurn(this, stored, () => stored.write(content));
  },

  /** What the account keeps for itself about one room. */
  roomData(roomId: string, type: string): Json {
    return record(this.client.getRoom(roomId)?.getAccountData(type)?.getContent());
  },

  async setRoomData(roomId: string, type: string, content: object): Promise<void> {
    await this.client.setRoomAccountData(roomId, type as never, content as never);
  },

  /** Checks no permission: the server refuses what the user may not change. */
  changeState(roomId: string, type: string, change: (content: Json) => object, stateKey = ''): Promise<void> {
    const stored = stateRecord(this, roomId, type, stateKey);
    return inTurn(this, stored, () => makeChange(stored, change));
  },

  writeState(roomId: string, type: string, content: object): Promise<void> {
    const stored = stateRecord(this, roomId, type);
    return inTurn(this, stored, () => stored.write(content));
  },
});

const accountEvent = ({ client }: ChatSession, type: string) => client.getAccountData(type as never);

const accountRecord = (session: ChatSession, type: string): Stored => ({
  key: type,
  line: type,
  ready: () => requireAccount(session),
  synced: () => session.accountData(type),
  read: () => readAccountData(session, `account_data/${encodeURIComponent(type)}`),
  async write(content) {
    const before = accountEvent(session, type);
    await session.client.setAccountDataRaw(type as never, content as never);
    // Compared by identity, not by content: of several writes a sync brings only the last.
    return () => accountEvent(session, type) !== before;
  },
});

const readAccountData = ({ client, userId }: ChatSession, path: string): Promise<Json> =>
  readNow(() => client.http.authedRequest(Method.Get, `/user/${encodeURIComponent(userId)}/${path}`));

/** Like `roomData`, as it is on the server: the sync may have yet to bring that. */
export const readRoomData = (session: ChatSession, roomId: string, type: string): Promise<Json> =>
  readAccountData(session, `rooms/${encodeURIComponent(roomId)}/account_data/${encodeURIComponent(type)}`);

/** All records of a room share one queue: after two concurrent writes a sync may bring one back as it was before. */
const stateRecord = (session: ChatSession, roomId: string, type: string, stateKey = ''): Stored => {
  const { client } = session;
  const event = () => client.getRoom(roomId)?.currentState.getStateEvents(type, stateKey);
  const synced = () => stateContent(client.getRoom(roomId), type, stateKey);
  return {
    key: stateName(roomId, type, stateKey),
    line: roomId,
    ready: () => requireState(session, roomId),
    synced,
    read: () => readNow(() => client.getStateEvent(roomId, type, stateKey)),
    async write(content) {
      const staff = !stateKey && operApiToWrite(session, roomId, type);
      if (staff) {
        await staff.operState(roomId, type, content);
        return () => sameJson(synced(), content);
      }
      const { event_id } = await client.sendStateEvent(roomId, type as never, content as never, stateKey);
      return () => event()?.getId() === event_id || !!client.getRoom(roomId)?.findEventById(event_id);
    },
  };
};

/**
 * Reads a record from the server, with retries and backoff. Only the code M_NOT_FOUND means that there is none: a bare
 * 404 may be any proxy's page.
 */
async function readNow(ask: () => Promise<unknown>, attempt = 0): Promise<Json> {
  try {
    const content = await ask();
    if (isRecord(content)) return content;
    throw new Error('o servidor respondeu algo ilegível; tente de novo');
  } catch (error) {
    if ((error as MatrixError).errcode === 'M_NOT_FOUND') return {};
    const wait = attempt < READS_MAX ? calculateRetryBackoff(error, attempt, false) : -1;
    if (wait < 0) throw error;
    await pause(wait);
    return readNow(ask, attempt + 1);
  }
}

/** One read-modify-write of a record. */
async function makeChange({ read, synced, write }: Stored, change: Change): Promise<IsHere> {
  const now = withoutVersions(await read());
  const next = change(now);
  return sameJson(now, next) ? () => sameJson(synced(), now) : write(next);
}

/** Queues a write, and waits for its echo in the sync. */
function inTurn(session: ChatSession, stored: Stored, write: () => Promise<IsHere>): Promise<void> {
  const { changes } = session;
  const done = Promise.resolve(changes.get(stored.line))
    .then(stored.ready)
    .then(write)
    .then((isHere) => within(PATIENCE_MS, echoed(session, stored.key, isHere)));
  changes.set(
    stored.line,
    done.catch(() => {}),
  );
  return done;
}

/** Waits until the sync has brought the echo of a write, or can only have brought somebody's later one in its place. */
const echoed = ({ client, unsynced }: ChatSession, key: string, isHere: IsHere): Promise<void> =>
  new Promise((resolve) => {
    let answers = 0;
    const look = (state?: SyncState) => {
      if (state === SyncState.Syncing) answers += 1;
      // The first response may belong to a request from before the write.
      if (!isHere() && answers < 2) return;
      if (unsynced.get(key) === isHere) unsynced.delete(key);
      client.off(ClientEvent.Sync, look);
      resolve();
    };
    unsynced.set(key, isHere);
    client.on(ClientEvent.Sync, look);
    look();
  });
