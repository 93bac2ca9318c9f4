import { ClientEvent, calculateRetryBackoff, type MatrixError, Method, SyncState } from 'matrix-js-sdk';
import { MINUTE } from '../base/calendar';
import { isRecord, type Json, record } from '../base/json';
import { pause, within } from '../base/promises';
import type { ChatSession } from './ChatSession';
import { operApiToWrite } from './channel/oper';
import { members } from './members';
import { requireAccount, requireState } from './rooms/arrival';
import { stateName } from './rooms/roomState';
import { sameJson } from './store';
import { versionOf, withoutVersions, withVersion } from './versions';

/** Timeout for the echo of a change, since the sync may stall. */
const PATIENCE_MS = 5000;

/** How long a race between two writes can last: one that began before a change may arrive after it, and undo it. */
const CONTESTED_MS = MINUTE;

/** Retries of a read that fails; together they take some seconds. */
const READS_MAX = 3;

/** Records without a version vector: the keys of `m.direct` are user ids, and a member's fields the homeserver's. */
const UNVERSIONED = ['m.direct', 'm.room.member'];

type Change = (content: Json) => object;
/** Whether the sync has brought the echo of a write. */
type IsHere = () => boolean;

/** A record that the homeserver keeps. */
interface Stored {
  type: string;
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

/** A change that a concurrent write may still undo. */
interface Made {
  number: number;
  change: Change;
  ts: number;
}

export const serverDataState = () => ({
  /** The last change of each queue. It resolves with its echo in the sync, or after the timeout. */
  changes: new Map<string, Promise<void>>(),
  /** Records whose last write has no echo in the sync yet. */
  unsynced: new Map<string, IsHere>(),
  /** The session's changes of the last minute, by record: those that may still get lost in a race. */
  recent: new Map<string, { stored: Stored; changes: Made[] }>(),
  /** Records whose lost changes are queued to be made again. */
  redoing: new Set<string>(),
  changeCount: 0,
  /** Names this session in version vectors; another tab of the same browser has another name. */
  writer: Math.random().toString(36).slice(2, 10),
});

/**
 * The records that the homeserver keeps for the account (account data) and in its rooms (state events). It takes them
 * only whole and knows no compare-and-swap, while other people and devices write them too. So a change is a
 * read-modify-write of the server's version, and is made again when a concurrent write has undone it. `change` is
 * called each time, and gives back an equal record to write nothing.
 */
export const serverData = members({
  accountData(type: string): Json {
    return withoutVersions(record(accountEvent(this, type)?.getContent()));
  },

  changeAccountData(type: string, change: (content: Json) => object): Promise<void> {
    const stored = accountRecord(this, type);
    return inTurn(this, stored, () => makeChange(this, stored, change));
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
    return inTurn(this, stored, () => makeChange(this, stored, change));
  },

  writeState(roomId: string, type: string, content: object): Promise<void> {
    const stored = stateRecord(this, roomId, type);
    return inTurn(this, stored, () => stored.write(content));
  },

  /** Makes those changes again that a concurrent write has undone. */
  redoLostChanges(): void {
    for (const [key, recent] of this.recent) {
      const { stored } = recent;
      recent.changes = recent.changes.filter(({ ts }) => Date.now() - ts < CONTESTED_MS);
      if (!recent.changes.length) this.recent.delete(key);
      const isWaiting = this.redoing.has(key) || this.unsynced.has(key);
      if (isWaiting || !lostFrom(this, stored, stored.synced()).length) continue;
      this.redoing.add(key);
      const redo = () => {
        this.redoing.delete(key);
        return makeChange(this, stored);
      };
      inTurn(this, stored, redo).catch(({ errcode }: MatrixError) => {
        this.redoing.delete(key);
        if (errcode === 'M_FORBIDDEN') this.recent.delete(key);
      });
    }
  },
});

const accountEvent = ({ client }: ChatSession, type: string) => client.getAccountData(type as never);

const accountRecord = (session: ChatSession, type: string): Stored => ({
  type,
  key: type,
  line: type,
  ready: () => requireAccount(session),
  synced: () => record(accountEvent(session, type)?.getContent()),
  read() {
    const path = `/user/${encodeURIComponent(session.userId)}/account_data/${encodeURIComponent(type)}`;
    return readNow(() => session.client.http.authedRequest(Method.Get, path));
  },
  async write(content) {
    const before = accountEvent(session, type);
    await session.client.setAccountDataRaw(type as never, content as never);
    // Compared by identity, not by content: of several writes a sync brings only the last.
    return () => accountEvent(session, type) !== before;
  },
});

/** All records of a room share one queue: after two concurrent writes a sync may bring one back as it was before. */
const stateRecord = (session: ChatSession, roomId: string, type: string, stateKey = ''): Stored => {
  const { client } = session;
  const event = () => client.getRoom(roomId)?.currentState.getStateEvents(type, stateKey);
  const synced = () => record(event()?.getContent());
  return {
    type,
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

/** One read-modify-write of a record, which first makes those changes again that a concurrent write has undone. */
async function makeChange(session: ChatSession, stored: Stored, change?: Change): Promise<IsHere> {
  const { recent, writer } = session;
  const found = await stored.read();
  const now = withoutVersions(found);
  const lost = lostFrom(session, stored, found);
  const others = (recent.get(stored.key)?.changes ?? []).filter((made) => !lost.includes(made));
  const redone = lost.reduce((content, made) => attempt(made.change, content), now);
  const next = change ? change(redone) : redone;
  if (sameJson(now, next)) {
    recent.set(stored.key, { stored, changes: others });
    return () => sameJson(withoutVersions(stored.synced()), now);
  }
  session.changeCount += 1;
  const [number, ts] = [session.changeCount, Date.now()];
  const isVersioned = !UNVERSIONED.includes(stored.type);
  const isHere = await stored.write(isVersioned ? withVersion(next, found, writer, number) : next);
  const made = [...lost, ...(change ? [{ number, change }] : [])].map((one) => ({ ...one, ts }));
  recent.set(stored.key, { stored, changes: [...others, ...made] });
  return isHere;
}

/** The session's recent changes that a record lacks, because whoever wrote it didn't know of them. */
function lostFrom({ recent, writer }: ChatSession, { key, type }: Stored, found: Json): Made[] {
  const changes = recent.get(key)?.changes ?? [];
  // This record has no version vector, but only ever grows: a change is missing if it would still change something.
  if (type === 'm.direct') return changes.filter(({ change }) => !sameJson(found, change(found)));
  return changes.filter(({ number }) => number > versionOf(found, writer));
}

/** Skips a change that has become impossible meanwhile, such as one pin more than fit. */
function attempt(change: Change, content: Json): Json {
  try {
    return change(content) as Json;
  } catch {
    return content;
  }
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
const echoed = (session: ChatSession, key: string, isHere: IsHere): Promise<void> =>
  new Promise((resolve) => {
    const { client, unsynced } = session;
    let answers = 0;
    const look = (state?: SyncState) => {
      if (state === SyncState.Syncing) answers += 1;
      // The first response may belong to a request from before the write.
      if (!isHere() && answers < 2) return;
      if (unsynced.get(key) === isHere) unsynced.delete(key);
      client.off(ClientEvent.Sync, look);
      resolve();
      session.redoLostChanges();
    };
    unsynced.set(key, isHere);
    client.on(ClientEvent.Sync, look);
    look();
  });
