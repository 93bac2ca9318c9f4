// Dormant: exchanges the keys of an encrypted call (see mediaKeys.ts). No screen turns encryption on.

import { ignore } from '../../base/ignore';
import {
  KEY_BYTES,
  KEYRING_SIZE,
  type KeyTransport,
  type MediaKey,
  parseKeyPayload,
  toBase64,
  USE_KEY_DELAY_MS,
} from '../mediaKeys';

/**
 * Takes the user's own keys as well as everybody else's; `identity` tells whose key it is.
 */
export interface KeySink {
  setKey(identity: string, key: Uint8Array, index: number): Promise<void>;
}

interface Options {
  random?(bytes: number): Uint8Array;
  /** Returns a function that cancels the run. */
  schedule?(run: () => void, delayMs: number): () => void;
  useKeyDelayMs?: number;
  onSendError?(error: unknown): void;
  /** Called when a participant's first key has come. */
  onCapable?(identity: string): void;
}

const DEFAULTS: Required<Options> = {
  random: (bytes) => crypto.getRandomValues(new Uint8Array(bytes)),
  schedule(run, delayMs) {
    const timer = setTimeout(run, delayMs);
    return () => clearTimeout(timer);
  },
  useKeyDelayMs: USE_KEY_DELAY_MS,
  onSendError() {},
  onCapable() {},
};

/** The media keys of one call. Everybody gets the user's own key, which is rotated whenever somebody leaves. */
export class CallKeyManager {
  private readonly transport: KeyTransport;
  private readonly callId: string;
  private readonly me: string;
  private readonly sink: KeySink;
  private readonly options: Required<Options>;
  private readonly peers = new Set<string>();
  /** Participants whose key has come. */
  private readonly capable = new Set<string>();
  private current?: MediaKey;
  /** The next key: sent, but not in use yet. */
  private pending?: MediaKey & { cancel?(): void };
  private stopListening?: () => void;

  constructor(transport: KeyTransport, callId: string, me: string, sink: KeySink, options?: Options) {
    this.transport = transport;
    this.callId = callId;
    this.me = me;
    this.sink = sink;
    this.options = { ...DEFAULTS, ...options };
  }

  /**
   * Stays at the old index while a rotated key is waiting, and is 0 before `start`.
   */
  get currentIndex(): number {
    return this.current?.index ?? 0;
  }

  isCapable(identity: string): boolean {
    return this.capable.has(identity);
  }

  peerList(): string[] {
    return [...this.peers];
  }

  start(): Promise<void> {
    // `stopListening` doubles as the running flag: `receive` drops whatever comes while it is
    // unset.
    this.stopListening ??= this.transport.onKey((sender, content) => ignore(this.receive(sender, content)));
    return this.use({ key: this.options.random(KEY_BYTES), index: 0 });
  }

  async join(identity: string): Promise<void> {
    if (identity === this.me || this.peers.has(identity)) return;
    this.peers.add(identity);
    // A newcomer needs the pending key too: `rotate` sent it only to those present then, and the
    // switch to it may be moments away.
    for (const key of [this.current, this.pending]) if (key) await this.send([identity], key);
  }

  async leave(identity: string): Promise<void> {
    // Leaving twice, or without having joined, causes no rotation.
    if (!this.peers.delete(identity)) return;
    this.capable.delete(identity);
    await this.rotate();
  }

  async receive(sender: string, content: unknown): Promise<void> {
    const theirs = this.stopListening && sender !== this.me && parseKeyPayload(this.callId, content);
    if (!theirs) return;
    // Read before the `add` below, which would make it false for everybody.
    const isFirst = !this.capable.has(sender);
    this.capable.add(sender);
    await this.sink.setKey(sender, theirs.key, theirs.index);
    if (isFirst) this.options.onCapable(sender);
  }

  stop(): void {
    this.stopListening?.();
    this.stopListening = undefined;
    this.dropPending();
    this.peers.clear();
    this.capable.clear();
  }

  private async rotate(): Promise<void> {
    // Counts on from the pending key if there is one. With 3 in use and 4 pending, another
    // departure gives 5, so index 4 never stands for two different keys at the peers. After
    // `KEYRING_SIZE - 1` comes 0.
    const index = ((this.pending?.index ?? this.currentIndex) + 1) % KEYRING_SIZE;
    const next: typeof this.pending = { key: this.options.random(KEY_BYTES), index };
    this.dropPending();
    // With nobody left to receive the key, there is no reason to delay its use.
    if (!this.peers.size) return this.use(next);
    // Set before the send, so that a `join` or another `rotate` during the wait already sees this
    // key.
    this.pending = next;
    await this.send(this.peerList(), next);
    // During the send, `stop` or a newer rotation may have dropped this key; a timer started now
    // would bring it into use anyway.
    if (this.pending === next)
      next.cancel = this.options.schedule(() => ignore(this.use(next)), this.options.useKeyDelayMs);
  }

  private use(own: MediaKey): Promise<void> {
    // Also clears the entry of `own` itself when the timer brought it here.
    this.dropPending();
    this.current = own;
    return this.sink.setKey(this.me, own.key, own.index);
  }

  private dropPending(): void {
    this.pending?.cancel?.();
    this.pending = undefined;
  }

  private send(to: string[], { key, index }: MediaKey): Promise<void> {
    // A failed send is reported but still resolves, so `rotate` goes on to schedule the new key
    // and the one who left is shut out regardless.
    return this.transport.send(to, { call: this.callId, key: toBase64(key), index }).catch(this.options.onSendError);
  }
}
