import type { Json } from '../../src/base/json';
import { Clock } from '../clock';
import type { Answer, Question } from '../question';

/** An event as it is stored; `position` is its place in the server's one stream of changes, as in sync tokens. */
export interface StoredEvent {
  event_id: string;
  room_id: string;
  type: string;
  sender: string;
  content: Json;
  origin_server_ts: number;
  state_key?: string;
  redacts?: string;
  position: number;
  /** The device and transaction id that sent it, by which the sender's client matches its local echo. */
  sentBy?: { deviceId: string; txnId: string };
  /** Of a state event: its predecessor, which it replaced. */
  replaced?: StoredEvent;
  redactedBy?: StoredEvent;
}

/** Display name and avatar as in a membership event; empty for somebody who has no account here. */
export const profileOf = ({ displayname, avatarUrl }: Partial<Account> = {}): Json => ({
  ...(displayname && { displayname }),
  ...(avatarUrl && { avatar_url: avatarUrl }),
});

export interface Device {
  id: string;
  displayName: string;
  accessToken: string;
  lastSeen: number;
  /** To-device messages that its next syncs deliver. */
  inbox: { position: number; event: Json }[];
  keys?: Json;
  oneTimeKeys: Map<string, Json>;
  fallbackKeys: Map<string, { key: Json; used: boolean }>;
}

export interface AccountDatum {
  content: Json;
  position: number;
}

export interface Account {
  userId: string;
  password: string;
  displayname?: string;
  avatarUrl?: string;
  devices: Map<string, Device>;
  accountData: Map<string, AccountDatum>;
  /** Room id to type to content. */
  roomAccountData: Map<string, Map<string, AccountDatum>>;
}

/** How far somebody has read, in the room or in one thread of it. */
interface Receipt {
  type: string;
  userId: string;
  eventId: string;
  threadId?: string;
  ts: number;
  position: number;
}

export interface Presence {
  presence: string;
  statusMsg?: string;
  lastActive: number;
  position: number;
}

export interface Room {
  id: string;
  version: string;
  /** All events in order, state events included. */
  timeline: StoredEvent[];
  /** Current state by `type` + "\n" + state key. */
  state: Map<string, StoredEvent>;
  /** The membership events of the state by user id. */
  members: Map<string, StoredEvent>;
  /** Position of the room's newest change that a sync reports: an event, a receipt or a typing notice. */
  changed: number;
  /** Whether the public directory shows it. */
  listed: boolean;
  receipts: Map<string, Receipt>;
  /** User id to the time at which the typing notice expires. */
  typing: Map<string, number>;
  typingChanged: number;
}

/**
 * More changes than can have happened between the last saving and a crash. Each quick restart moves the positions so many
 * milliseconds ahead of the time.
 */
const LOST_CHANGES = 10_000;

/** The homeserver's whole state, and the one counter that orders its changes. */
export class Homeserver {
  readonly accounts = new Map<string, Account>();
  readonly rooms = new Map<string, Room>();
  readonly events = new Map<string, StoredEvent>();
  /** Event id to the events that relate to it, oldest first. */
  readonly relations = new Map<string, StoredEvent[]>();
  /** User id to room id to the user's membership event there; forgotten rooms are left out. */
  readonly memberships = new Map<string, Map<string, StoredEvent>>();
  /** The same for forgotten rooms, of which the user's other devices may still have to hear that they were left. */
  readonly forgotten = new Map<string, Map<string, StoredEvent>>();
  readonly presence = new Map<string, Presence>();
  /** Deduplicates retries: account, device, room and transaction id to the event that was sent. */
  readonly transactions = new Map<string, StoredEvent>();
  /** The sync filters that an account stored; a filter's id is its index. */
  readonly filters = new Map<string, Json[]>();
  /** Room alias ("#name:server") to room id. */
  readonly aliases = new Map<string, string>();
  /** Access token to the account and device that it signs in. */
  readonly tokens = new Map<string, { account: Account; device: Device }>();
  readonly name = 'localhost';
  /** When set, registration asks for it. */
  registrationToken?: string;
  /** The app's origin, when it is not this server's own. */
  appOrigin?: string;
  position = 0;
  readonly clock: Clock;
  /** Hook by which the product API refuses events; called by `askProduct`. */
  ask?: (question: Question) => Answer;
  private waiting = new Set<() => void>();

  /** `earlier` is the `data()` of another run. */
  constructor(clock = new Clock(), earlier?: object) {
    this.clock = clock;
    Object.assign(this, earlier);
    if (!earlier) return;
    // Open apps may hold sync tokens from after the last save, or from newer data in whose place a backup was put. They
    // would miss new events that reuse those positions, so each start goes on from the time.
    this.position = Math.max(this.position + LOST_CHANGES, clock.now());
    // One-time keys may have been used since the save. Apps upload new ones; until then there is their fallback key.
    for (const { devices } of this.accounts.values())
      for (const { oneTimeKeys } of devices.values()) oneTimeKeys.clear();
  }

  /** All that is saved. */
  data(): object {
    const { clock, ask, waiting, ...data } = this;
    return data;
  }

  /** Returns the next stream position and wakes the syncs that wait for a change (long polling). */
  advance(): number {
    this.position += 1;
    for (const wake of this.waiting) queueMicrotask(wake);
    this.waiting.clear();
    return this.position;
  }

  /** Resolves at the next change, after the timeout `limitMs`, or when the waiting client has disconnected. */
  change(limitMs: number, gone: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      const done = () => {
        clearTimeout(timer);
        gone.removeEventListener('abort', done);
        this.waiting.delete(done);
        resolve();
      };
      const timer = setTimeout(done, limitMs);
      gone.addEventListener('abort', done);
      this.waiting.add(done);
    });
  }
}

/** An error response in the Matrix standard's format. */
export class MatrixError extends Error {
  readonly status: number;
  readonly body: Json;

  constructor(status: number, errcode: string, error: string, extra: Json = {}) {
    super(error);
    this.status = status;
    this.body = { errcode, error, ...extra };
  }
}
