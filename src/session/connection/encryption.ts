import { ClientEvent, type IToDeviceEvent, type MatrixClient } from 'matrix-js-sdk';
import type { CryptoBackend } from 'matrix-js-sdk/lib/common-crypto/CryptoBackend';
import { ignore } from '../../base/ignore';
import { engineWatchers } from '../../crypto/motor/erro';
import { engineOf, rescueMessages, setSyncEngine } from '../matrixInternals';

/** Exponential backoff: doubles with every start that fails. */
const RETRY_MS = 5000;
/**
 * Limits of the buffer for to-device messages. Anybody can send some to a device, so no sender gets all the room. A
 * room key takes some 2,100 characters.
 */
const HELD = { all: 1000, ofSender: 50, characters: 6000 };

/** Persists to-device messages, still encrypted, until the device's engine runs, be it in a later run of the app. */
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
  /** Called after each start with its outcome, and when a running engine crashes. */
  ended(running: boolean): void;
}

/** A mutex for each device's crypto store: a session waits until the ones before it have let go. */
const locks = new Map<string, Promise<unknown>>();

/**
 * Starts a session's encryption, and retries when that fails or the engine crashes. The homeserver hands each room key
 * over only once, as a to-device message, so those that come meanwhile are buffered for the engine.
 */
export class Encryption {
  private readonly around: Surroundings;
  private readonly lock = Promise.withResolvers<void>();
  private attempt = Promise.resolve();
  private held: IToDeviceEvent[] = [];
  /** The engine's own function, which rescues nothing. */
  private give!: CryptoBackend['processSyncChanges'];
  private failures = 0;
  private retry?: ReturnType<typeof setTimeout>;
  private running = false;
  private stopped = false;

  constructor(around: Surroundings) {
    this.around = around;
  }

  /** Resolves after the first attempt, whatever came of it. */
  start(): Promise<void> {
    const { client, store, shelf } = this.around;
    const before = locks.get(store);
    locks.set(store, Promise.all([before, this.lock.promise]));
    client.on(ClientEvent.ReceivedToDeviceMessage, ({ message }) => this.running || this.hold(message));
    engineWatchers.add(this.lost);
    this.attempt = Promise.resolve(before).then(async () => {
      this.held = (await shelf?.read(store).catch(() => [])) ?? [];
      await this.open();
    });
    return this.attempt;
  }

  /** Retries at once, if a retry is waiting for its backoff. */
  resume(): void {
    if (!this.retry || this.stopped) return;
    clearTimeout(this.retry);
    this.retry = undefined;
    this.attempt = this.attempt.then(() => this.open());
  }

  /** Resolves once the stopped session has let go of the device's crypto store. */
  get released(): Promise<void> {
    return this.lock.promise;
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
      const engine = engineOf(client) ?? (await this.create());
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

  private async create(): Promise<CryptoBackend> {
    const { client, store, install } = this.around;
    await install();
    await client.initRustCrypto({ cryptoDatabasePrefix: store });
    const engine = engineOf(client)!;
    const hold = (message: IToDeviceEvent) => this.hold(message);
    this.give = rescueMessages(engine, hold, () => this.replay());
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

  private giveSync(engine: CryptoBackend | undefined): void {
    setSyncEngine(this.around.client, engine);
    this.running = !!engine;
  }

  /**
   * Replays to the engine what it has not processed, in this run or an earlier one, since it was away or the device was
   * full. What fails again is held until a sync goes well.
   */
  private async replay(): Promise<void> {
    const { store, shelf } = this.around;
    const held = [...this.held];
    if (!held.length) return;
    // Here a missing count of the device's one-time keys means "unchanged"; in a plain sync it would mean none.
    const processed = await this.give({ toDeviceEvents: held, useMsc4186: true }).catch(() => null);
    if (!processed) return;
    this.held = this.held.filter((message) => !held.includes(message));
    ignore(shelf?.write(store, this.held));
  }

  private async catchUp(engine: CryptoBackend): Promise<void> {
    const { client } = this.around;
    await engine.markAllTrackedUsersAsDirty();
    this.giveSync(engine);
    await this.replay();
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
    if (this.stopped || message.type !== 'm.room.encrypted' || this.held.length >= HELD.all) return;
    const ofSender = this.held.filter(({ sender }) => sender === message.sender).length;
    if (ofSender >= HELD.ofSender || JSON.stringify(message).length > HELD.characters) return;
    this.held.push(message);
    ignore(this.around.shelf?.write(this.around.store, this.held));
  }
}
