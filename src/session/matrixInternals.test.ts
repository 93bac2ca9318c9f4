/*
 * Runs each helper of matrixInternals once on a signed-in client, to catch members that an upgrade
 * of the Matrix library took away. What the helpers get is wrapped by `strict`, which throws on a
 * missing name where plain JavaScript would give undefined. One client serves all the uses, which
 * run in the order written.
 */
import type { IndexedDBStore, Room } from 'matrix-js-sdk';
import { expect, it, vi } from 'vitest';
import * as internals from './matrixInternals';
import { group, signIn } from './testing';

/** The same object, where reading or replacing a member that it lacks throws. */
const strict = <T extends object>(target: T): T => {
  // `in` also finds inherited members and those that hold undefined, so a field that is not set
  // yet passes and only an absent one throws.
  const present = (name: string | symbol) => {
    if (!(name in target)) throw new Error(`the Matrix library has no ${String(name)}`);
  };
  return new Proxy(target, {
    get(_, name) {
      present(name);
      const value = Reflect.get(target, name);
      // Bound to the bare object, a method runs without these checks, so the library's own reads
      // inside it don't count. Plain objects are wrapped in turn: `client.http.opts.baseUrl` is
      // checked at each step.
      if (typeof value === 'function') return value.bind(target);
      return typeof value === 'object' && value ? strict(value) : value;
    },
    set(_, name, value) {
      present(name);
      return Reflect.set(target, name, value);
    },
  });
};

it('finds all that it reaches of the Matrix library', async () => {
  const ana = await signIn('ana');
  const client = strict(ana.client);
  const room: Room = strict(ana.client.getRoom(await group(ana))!);
  const engine = strict(internals.engineOf(ana.client)!);
  const crypto = strict(ana.client.getCrypto()!);
  // Keyed by the module's exports, so a helper added there without a use here doesn't compile.
  const uses: Record<keyof typeof internals, () => unknown> = {
    engineOf: () => internals.engineOf(client),
    machineOf: () => internals.machineOf(crypto).backupRoomKeys,
    senderOf: () => internals.senderOf(crypto).makeOutgoingRequest,
    askForDevices: () => internals.askForDevices(engine),
    setSyncEngine: () => internals.setSyncEngine(client, engine),
    rescueMessages: () => internals.rescueMessages(engine, vi.fn(), vi.fn()),
    beforeEncryption: () => internals.beforeEncryption(client, async () => {}),
    hearDecryptions: () => internals.hearDecryptions(client),
    ignoreGroupCalls: () => internals.ignoreGroupCalls(client),
    keepNewestNames: () => internals.keepNewestNames(client),
    keepUnread: () => internals.keepUnread(client),
    decideRead: () => internals.decideRead(room, () => true),
    countUnread: () => internals.countUnread(room, () => true),
    lastReadIn: () => internals.lastReadIn(room, '$fio'),
    forgetRelations: () => internals.forgetRelations(room),
    forgetTransaction: () => internals.forgetTransaction(room, 'txn'),
    failAborted: () => internals.failAborted(client.store as IndexedDBStore),
    moveTo: () => internals.moveTo(client, ana.client.baseUrl),
    // Stays last, because it stops the client that the uses above share.
    stopForGood: () => internals.stopForGood(client),
  };
  for (const [name, use] of Object.entries(uses)) expect(use, name).not.toThrow();
});
