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

/** How long whoever made a change waits for the sync, which may be away. */
const PATIENCE_MS = 5000;

/** For how long a write that somebody began before a change may still arrive after it, and undo it. */
const CONTESTED_MS = MINUTE;

/** How often a record is asked for again that the server fails to give, within some seconds. */
const READS_MAX = 3;

/** Their fields belong to others: people's ids in the one, what the homeserver says of a member in the other. */
const UNVERSIONED = ['m.direct', 'm.room.member'];

type Change = (content: Json) => object;
/** Whether the sync has brought back what was written. */
type IsHere = () => boolean;

/** A record that the homeserver keeps. */
interface Stored {
  type: string;
  /** Names it among all. */
  key: string;
  /** Changes in the same line wait for each other. */
  line: string;
  ready(): Promise<void>;
  /** As the sync last brought it. */
  synced(): Json;
  /** As it is on the server. */
  read(): Promise<Json>;
  write(content: object): Promise<IsHere>;
}

/** A change that somebody may still overwrite who began to write before it. */
interface Made {
  number: number;
  change: Change;
  ts: number;
}

export const serverDataState = () => ({
  /** The latest change in each line, until the sync has brought it back or was waited for long enough. */
  changes: new Map<string, Promise<void>>(),
  /** The records that were written and the sync has not brought back. */
  unsynced: new Map<string, IsHere>(),
  /** The session's changes of the last minute, by record. */
  recent: new Map<string, { stored: Stored; changes: Made[] }>(),
  /** The records whose lost changes wait in line to be made again. */
  redoing: new Set<string>(),
  changeCount: 0,
  /** Tells this session from the account's others, in the same browser too. */
  writer: Math.random().toString(36).slice(2, 10),
});

/**
 * The records that the homeserver keeps for the account and in its rooms. It takes them only whole, while other people
 * and devices change them too: so a change is made to the record as the server has it, and made again when somebody has
 * overwritten it. `change` is called each time, and gives back an equal record to write nothing.
 */
export const serverData = members({
  accountData(type: string): Json {
    return withoutVersions(record(accountEvent(this, type)?.getContent()));
  },

  changeAccountData(type: string, change: (content: Json) => object): Promise<void> {
    const stored = accountRecord(this, type);
    return inTurn(this, stored, () => makeChange(this, stored, change));
  },

  /** Replaces a record that has no parts; no question goes before it. */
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

  /** Whether the user may change a channel's state is for the server to say. */
  changeState(roomId: string, type: string, change: (content: Json) => object, stateKey = ''): Promise<void> {
    const stored = stateRecord(this, roomId, type, stateKey);
    return inTurn(this, stored, () => makeChange(this, stored, change));
  },

  writeState(roomId: string, type: string, content: object): Promise<void> {
    const stored = stateRecord(this, roomId, type);
    return inTurn(this, stored, () => stored.write(content));
  },

  /** Makes those changes again that somebody has overwritten. */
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
    // A sync brings only the last of several writes.
    return () => accountEvent(session, type) !== before;
  },
});

/** All records of a room stand in one line: after two writes at once a sync may bring one back as it was before. */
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
 * Asks the server for a record, several times where it fails. Only its own word says that there is none, and not any
 * page with the status 404.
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

/** Changes a record as the server has it, after making those changes again that somebody has overwritten. */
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

/** The recent changes that a record was written without. */
function lostFrom({ recent, writer }: ChatSession, { key, type }: Stored, found: Json): Made[] {
  const changes = recent.get(key)?.changes ?? [];
  // It only ever grows.
  if (type === 'm.direct') return changes.filter(({ change }) => !sameJson(found, change(found)));
  return changes.filter(({ number }) => number > versionOf(found, writer));
}

/** A change that was overwritten may have become impossible, such as one pin more than fit. */
function attempt(change: Change, content: Json): Json {
  try {
    return change(content) as Json;
  } catch {
    return content;
  }
}

/** Writes a record after those before it in the same line. */
function inTurn(session: ChatSession, stored: Stored, write: () => Promise<IsHere>): Promise<void> {
  const { changes } = session;
  const done = Promise.resolve(changes.get(stored.line))
    .then(stored.ready)
    .then(write)
    .then((isHere) => within(PATIENCE_MS, broughtBack(session, stored.key, isHere)));
  changes.set(
    stored.line,
    done.catch(() => {}),
  );
  return done;
}

/** Waits until the sync has brought a change, or can only have brought somebody's later one in its place. */
const broughtBack = (session: ChatSession, key: string, isHere: IsHere): Promise<void> =>
  new Promise((resolve) => {
    const { client, unsynced } = session;
    let answers = 0;
    const look = (state?: SyncState) => {
      if (state === SyncState.Syncing) answers += 1;
      // The first answer may be one to a question from before the change.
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
