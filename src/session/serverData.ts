import { ClientEvent, SyncState } from 'matrix-js-sdk';
import { type Json, record } from '../base/json';
import { within } from '../base/promises';
import type { ChatSession } from './ChatSession';
import { operApiToWrite } from './channel/oper';
import { members } from './members';
import { requireAccount, requireState } from './rooms/arrival';
import { stateContent, stateName } from './rooms/roomState';
import { sameJson } from './store';

/** How long whoever made a change waits for the sync, which may be away. */
const PATIENCE_MS = 5000;

export const serverDataState = () => ({
  /** The latest change of each record, until the sync has brought it back or was waited for long enough. */
  changes: new Map<string, Promise<void>>(),
  /** What was written and the sync has not brought back: the next change starts from it. */
  unsynced: new Map<string, Json>(),
});

/**
 * The records that the homeserver keeps for the account and in its rooms. Changes of one record wait for each other, so
 * that none undoes another. `change` gives back the same object to write nothing.
 */
export const serverData = members({
  accountData(type: string): Json {
    return record(this.client.getAccountData(type as never)?.getContent());
  },

  changeAccountData(type: string, change: (content: Json) => object): Promise<void> {
    return inTurn(this, type, async () => {
      await requireAccount(this);
      const content = this.unsynced.get(type) ?? this.accountData(type);
      const next = change(content);
      if (next === content) return;
      await this.client.setAccountDataRaw(type as never, next as never);
      return { key: type, next, isHere: () => sameJson(this.accountData(type), next) };
    });
  },

  /** What the account keeps for itself about one room. */
  roomData(roomId: string, type: string): Json {
    return record(this.client.getRoom(roomId)?.getAccountData(type)?.getContent());
  },

  async setRoomData(roomId: string, type: string, content: object): Promise<void> {
    await this.client.setRoomAccountData(roomId, type as never, content as never);
  },

  /**
   * The one way in which a channel's state is written; whether the user may is for the server to say. All changes of a
   * channel wait for each other: after two at once a sync may bring one of the records back as it was before.
   */
  changeState(roomId: string, type: string, change: (content: Json) => object, stateKey = ''): Promise<void> {
    return inTurn(this, roomId, async () => {
      await requireState(this, roomId);
      const room = this.client.getRoom(roomId)!;
      const key = stateName(roomId, type, stateKey);
      const content = this.unsynced.get(key) ?? stateContent(room, type, stateKey);
      const next = change(content);
      if (next === content) return;
      const staff = !stateKey && operApiToWrite(this, roomId, type);
      if (staff) {
        await staff.operState(roomId, type, next);
        return { key, next, isHere: () => sameJson(stateContent(room, type), next) };
      }
      const { event_id } = await this.client.sendStateEvent(roomId, type as never, next as never, stateKey);
      return { key, next, isHere: () => room.currentState.getStateEvents(type, stateKey)?.getId() === event_id };
    });
  },

  writeState(roomId: string, type: string, content: object): Promise<void> {
    return this.changeState(roomId, type, () => content);
  },
});

interface Written {
  /** Names the record. */
  key: string;
  next: object;
  /** Whether the sync has brought it back. */
  isHere(): boolean;
}

/** Makes a change after those before it in the same line. */
function inTurn(session: ChatSession, line: string, write: () => Promise<Written | undefined>): Promise<void> {
  const done = Promise.resolve(session.changes.get(line))
    .then(write)
    .then((written) => written && within(PATIENCE_MS, broughtBack(session, written)));
  session.changes.set(
    line,
    done.catch(() => {}),
  );
  return done;
}

/** Waits until the sync has brought a change, or can only have brought somebody's later one in its place. */
const broughtBack = ({ client, unsynced }: ChatSession, { key, next, isHere }: Written): Promise<void> =>
  new Promise((resolve) => {
    let answers = 0;
    const look = (state?: SyncState) => {
      if (state === SyncState.Syncing) answers += 1;
      // The first answer may be one to a question from before the change.
      if (!isHere() && answers < 2) return;
      if (unsynced.get(key) === next) unsynced.delete(key);
      client.off(ClientEvent.Sync, look);
      resolve();
    };
    unsynced.set(key, next as Json);
    client.on(ClientEvent.Sync, look);
    look();
  });
