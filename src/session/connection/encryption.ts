import { ClientEvent, type IToDeviceEvent, type MatrixClient } from 'matrix-js-sdk';
import type { CryptoBackend } from 'matrix-js-sdk/lib/common-crypto/CryptoBackend';
import { ignore } from '../../base/ignore';
import { engineWatchers } from '../../crypto/motor/erro';

/** Doubles with every start that fails. */
const RETRY_MS = 5000;
/** Anybody can send a device such messages, so no sender gets all the room. A room key takes some 2,100 characters. */
const HELD = { all: 1000, ofSender: 50, characters: 6000 };

/** Keeps messages for a device's engine from one run of the app to the next. They are still encrypted. */
export interface KeyShelf {
  read(store: string): Promise<IToDeviceEvent[]>;
  write(store: string, messages: IToDeviceEvent[]): Promise<void>;
}

interface Surroundings {
  client: MatrixClient;
  /** The name of the device's crypto store. */
  store: string;
  shelf?: KeyShelf;
  install(): Promise<void> | undefined;
  /** Hears how each start ended, and when a running engine is lost. */
  ended(running: boolean): void;
}

/** What the Matrix library keeps to itself. */
interface Internals {
  syncApi?: { syncOpts: { cryptoCallbacks?: CryptoBackend } };
}
type Backend = CryptoBackend & { markAllTrackedUsersAsDirty?(): Promise<void> };

/** The last user of each device's crypto store: who comes next waits until it has let go. */
const locks = new Map<string, Promise<unknown>>();

/**
 * Starts a session's encryption, and keeps trying while that fails or after the engine was lost. The homeserver hands
 * each room key over only once, so those that come meanwhile are held for the engine.
 */
export class Encryption {
  private readonly around: Surroundings;
  private readonly lock = Promise.withResolvers<void>();
  private attempt = Promise.resolve();
  private held: IToDeviceEvent[] = [];
  private failures = 0;
  private retry?: ReturnType<typeof setTimeout>;
  private running = false;
  private stopped = false;

  constructor(around: Surroundings) {
    this.around = around;
  }

  /** Resolves after the first try, whatever came of it. */
  start(): Promise<void> {
    const { client, store, shelf } = this.around;
    const before = locks.get(store);
    locks.set(store, Promise.all([before, this.lock.promise]));
    client.on(ClientEvent.ReceivedToDeviceMessage, ({ message }) => this.hold(message));
    engineWatchers.add(this.lost);
    this.attempt = Promise.resolve(before).then(async () => {
      this.held = (await shelf?.read(store).catch(() => [])) ?? [];
      await this.open();
    });
    return this.attempt;
  }

  /** Tries now what waits to be tried again. */
  resume(): void {
    if (!this.retry || this.stopped) return;
    clearTimeout(this.retry);
    this.retry = undefined;
    this.attempt = this.attempt.then(() => this.open());
  }

  stop(): void {
    this.stopped = true;
    engineWatchers.delete(this.lost);
    clearTimeout(this.retry);
    this.attempt.then(() => this.lock.resolve());
  }

  private async open(): Promise<void> {
    if (this.stopped) return;
    const { client, ended } = this.around;
    try {
      const engine = (client.getCrypto() as Backend | undefined) ?? (await this.create());
      if (!this.stopped) await this.catchUp(engine);
    } catch (error) {
      this.tryLater(error);
    }
    if (!this.stopped) return ended(this.running);
    // The library looks at the key backup right away, and must be done with that before the store closes.
    await client
      .getCrypto()
      ?.checkKeyBackupAndEnable()
      .catch(() => {});
    client.stopClient();
  }

  private async create(): Promise<Backend> {
    const { client, store, install } = this.around;
    await install();
    await client.initRustCrypto({ cryptoDatabasePrefix: store });
    const engine = client.getCrypto() as Backend;
    // The library drops the messages of a sync under which the engine is lost.
    const take = engine.processSyncChanges.bind(engine);
    engine.processSyncChanges = (changes) =>
      take(changes).catch((error) => {
        for (const message of changes.toDeviceEvents) this.hold(message);
        throw error;
      });
    return engine;
  }

  private readonly lost = (error: unknown): void => {
    if (!this.running) return;
    this.tryLater(error);
    this.around.ended(false);
  };

  private tryLater(error: unknown): void {
    this.giveSync(undefined);
    if (this.retry || this.stopped) return;
    if (!this.failures) console.warn('criptografia indisponível neste aparelho', error);
    this.retry = setTimeout(() => this.resume(), RETRY_MS * 2 ** Math.min(this.failures, 7));
    this.failures += 1;
  }

  /** A sync without an engine waits for none, and passes its messages on as they came. */
  private giveSync(engine: Backend | undefined): void {
    const { syncApi } = this.around.client as unknown as Internals;
    if (syncApi) syncApi.syncOpts.cryptoCallbacks = engine;
    this.running = !!engine;
  }

  /** Tells the engine what the sync brought while it was away, in this run or an earlier one. */
  private async catchUp(engine: Backend): Promise<void> {
    const { client, store, shelf } = this.around;
    await engine.markAllTrackedUsersAsDirty?.();
    this.giveSync(engine);
    const held = [...this.held];
    if (held.length) {
      // In this form of a sync, no count of the device's one-time keys means no change.
      await engine.processSyncChanges({ toDeviceEvents: held, useMsc4186: true });
      this.held = this.held.slice(held.length);
      ignore(shelf?.write(store, this.held));
    }
    for (const room of client.getRooms()) {
      const settings = room.currentState.getStateEvents('m.room.encryption', '');
      if (settings) await engine.onCryptoEvent(room, settings);
      const timelines = room.getUnfilteredTimelineSet().getTimelines();
      for (const event of timelines.flatMap((one) => one.getEvents())) {
        ignore(event.isDecryptionFailure() ? event.attemptDecryption(engine) : client.decryptEventIfNeeded(event));
      }
    }
    if (client.clientRunning) engine.onSyncCompleted({});
  }

  private hold(message: IToDeviceEvent): void {
    if (this.running || message.type !== 'm.room.encrypted' || this.held.length >= HELD.all) return;
    const ofSender = this.held.filter(({ sender }) => sender === message.sender).length;
    if (ofSender >= HELD.ofSender || JSON.stringify(message).length > HELD.characters) return;
    if (this.held.includes(message)) return;
    this.held.push(message);
    ignore(this.around.shelf?.write(this.around.store, this.held));
  }
}
