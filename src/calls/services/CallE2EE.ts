// Dormant: encrypts a call's or live's media (see mediaKeys.ts). No screen turns encryption on.

import type { BaseKeyProvider, Participant, Room, RoomOptions } from 'livekit-client';
import { ignore } from '../../base/ignore';
import {
  type CallE2eeDeps,
  type CallE2eeState,
  e2eeDecision,
  KEY_WAIT_MS,
  KEYRING_SIZE,
  viewerState,
} from '../mediaKeys';
import { CallKeyManager, type KeySink } from './CallKeyManager';
import { livekitCarregado, lk } from './livekit';

/**
 * A peer's status follows from the keys received, a viewer's from whether the remote tracks are
 * encrypted.
 */
type Role = 'peer' | 'viewer';

/** One key for each participant, without ratcheting. Failed decryptions never invalidate a key. */
export function criarCallKeyProvider(): BaseKeyProvider & KeySink {
  // The base class exists only once the library is loaded, so the subclass is made here and
  // loading must come before any `CallE2EE` is constructed.
  const { BaseKeyProvider, createKeyMaterialFromBuffer } = lk();
  return new (class extends BaseKeyProvider {
    async setKey(identity: string, key: Uint8Array, index: number) {
      // The copy matters: `key` may be a view into a larger buffer, and its own `buffer` would
      // then hold more than the key's bytes.
      this.onSetEncryptionKey(await createKeyMaterialFromBuffer(new Uint8Array(key).buffer), identity, index);
    }
  })({ sharedKey: false, ratchetWindowSize: 0, keyringSize: KEYRING_SIZE, failureTolerance: -1 });
}

export function canEncryptCalls(deps?: CallE2eeDeps): deps is CallE2eeDeps {
  try {
    // The order counts, since `lk()` is asked only after the library is known to be loaded.
    // Anything thrown on the way means no.
    return !!deps?.transport.ready() && livekitCarregado() && lk().isE2EESupported();
  } catch {
    return false;
  }
}

/** End-to-end encryption of one media room. Falls back to plain media while somebody has sent no key in time. */
export class CallE2EE {
  state: CallE2eeState = { status: 'waiting', missing: [] };
  private readonly deps: CallE2eeDeps;
  private readonly callId: string;
  private readonly onChange: (state: CallE2eeState) => void;
  private readonly now: () => number;
  private readonly provider = criarCallKeyProvider();
  /**
   * When each person present was first seen, in the time of `now`. It decides how long their key
   * may still be awaited.
   */
  private readonly firstSeen = new Map<string, number>();
  private readonly timers = new Set<ReturnType<typeof setTimeout>>();
  private role: Role;
  private room?: Room;
  private keys?: CallKeyManager;
  /**
   * Undefined until the first evaluation, so that one always passes its decision to the room.
   */
  private isEncrypting?: boolean;
  private isStopped = false;

  constructor(
    deps: CallE2eeDeps,
    callId: string,
    onChange: (state: CallE2eeState) => void,
    role: Role = 'peer',
    now = Date.now,
  ) {
    this.deps = deps;
    this.callId = callId;
    this.onChange = onChange;
    this.role = role;
    this.now = now;
  }

  roomOptions(): Pick<RoomOptions, 'e2ee'> {
    return { e2ee: { keyProvider: this.provider, worker: this.deps.worker() } };
  }

  async bind(room: Room, role = this.role): Promise<void> {
    if (this.isStopped) return;
    const evaluate = () => this.evaluate();
    const keys = new CallKeyManager(this.deps.transport, this.callId, room.localParticipant.identity, this.provider, {
      onCapable: evaluate,
    });
    this.role = role;
    // Set before the wait, so that `stop` can reach the manager while it is still starting.
    this.keys = keys;
    await keys.start();
    if (this.isStopped) return;
    // Until `room` is set, `evaluate` and `welcome` do nothing. From here to the end there is no
    // await, so nobody can arrive unnoticed between the listeners and the loop.
    this.room = room;
    const { RoomEvent } = lk();
    room
      .on(RoomEvent.ParticipantConnected, (person) => {
        this.welcome(person);
        evaluate();
      })
      .on(RoomEvent.ParticipantDisconnected, ({ identity }) => {
        // Forgetting the person first keeps somebody who left from holding up the decision, and
        // gives a full wait to whoever returns.
        this.firstSeen.delete(identity);
        ignore(keys.leave(identity));
        evaluate();
      })
      .on(RoomEvent.TrackSubscribed, evaluate)
      .on(RoomEvent.TrackPublished, evaluate);
    // Those already in the room cause no connected event for these listeners.
    for (const person of room.remoteParticipants.values()) this.welcome(person);
    evaluate();
  }

  stop(): void {
    this.isStopped = true;
    for (const timer of this.timers) clearTimeout(timer);
    this.keys?.stop();
    // The room's listeners stay attached, but without a room `evaluate` and `welcome` return at
    // once.
    this.room = undefined;
  }

  private welcome({ identity }: Participant): void {
    if (!this.room || !this.keys) return;
    // A repeated welcome keeps the first time, so it can't prolong the wait.
    if (!this.firstSeen.has(identity)) this.firstSeen.set(identity, this.now());
    // No event marks the end of the wait, so a timer evaluates again 50 ms after it.
    const timer = setTimeout(() => {
      this.timers.delete(timer);
      this.evaluate();
    }, KEY_WAIT_MS + 50);
    this.timers.add(timer);
    ignore(this.keys.join(identity));
  }

  private evaluate(): void {
    const { room, keys } = this;
    if (!room || !keys) return;
    const seen = Array.from(this.firstSeen, ([id, since]) => ({ id, since }));
    const { encrypt, state: decided } = e2eeDecision(seen, (id) => keys.isCapable(id), this.now());
    const state = this.role === 'viewer' ? viewerState(room.remoteParticipants.values()) : decided;
    // Compares by content, because the state is built anew each time. Listeners hear only of real
    // changes.
    if (JSON.stringify(state) !== JSON.stringify(this.state)) {
      this.state = state;
      this.onChange(state);
    }
    // The status can go from waiting to on without a change here, so the room is switched only
    // when the decision itself differs.
    if (encrypt === this.isEncrypting) return;
    this.isEncrypting = encrypt;
    ignore(room.setE2EEEnabled(encrypt));
  }
}
