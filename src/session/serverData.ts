import { ClientEvent, SyncState } from 'matrix-js-sdk';
import { type Json, record } from '../base/json';
import { within } from '../base/promises';
import type { ChatSession } from './ChatSession';
import { members } from './members';
import { stateContent } from './rooms/roomState';
import { sameJson } from './store';

/** How long whoever made a change waits for the sync, which may be away. */
const PATIENCE_MS = 5000;

export const serverDataState = () => ({
  /** The latest change of each record, until the sync has brought it back. */
  changes: new Map<string, Promise<void>>(),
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
      const content = this.accountData(type);
      const next = change(content);
      if (next === content) return;
      await this.client.setAccountDataRaw(type as never, next as never);
      return () => sameJson(this.accountData(type), next);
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
  changeState(roomId: string, type: string, change: (content: Json) => object): Promise<void> {
    return inTurn(this, roomId, async () => {
      const room = this.client.getRoom(roomId);
      const content = stateContent(room, type);
      const next = change(content);
      if (next === content) return;
      const { event_id } = await this.client.sendStateEvent(roomId, type as never, next as never, '');
      return () => !room || room.currentState.getStateEvents(type, '')?.getId() === event_id;
    });
  },

  writeState(roomId: string, type: string, content: object): Promise<void> {
    return this.changeState(roomId, type, () => content);
  },
});

type IsHere = () => boolean;

/** Makes a change after those before it. `write` gives what tells whether the sync has brought it back. */
async function inTurn(session: ChatSession, key: string, write: () => Promise<IsHere | undefined>): Promise<void> {
  const before = session.changes.get(key);
  const written = Promise.resolve(before).then(write);
  const here = written.then((isHere) => isHere && broughtBack(session, isHere));
  session.changes.set(
    key,
    here.catch(() => {}),
  );
  await written;
  await within(PATIENCE_MS, here);
}

/** Waits until the sync has brought a change, or can only have brought somebody's later one in its place. */
const broughtBack = ({ client }: ChatSession, isHere: IsHere): Promise<void> =>
  new Promise((resolve) => {
    let answers = 0;
    const look = (state?: SyncState) => {
      if (state === SyncState.Syncing) answers += 1;
      // The first answer may be one to a question from before the change.
      if (!isHere() && answers < 2) return;
      client.off(ClientEvent.Sync, look);
      resolve();
    };
    client.on(ClientEvent.Sync, look);
    look();
  });
