import { share } from '../base/share';

type RoomTopic = 'timeline' | 'events' | 'state' | 'counts' | 'receipts' | 'typing' | 'data';

/**
 * What a memoized value depends on: one room's `timeline:`, `state:`…, that of any room (`timeline`), anything of one
 * room (its id), or something of the whole account. `events:` are changes of events that were loaded already
 * (decrypted, removed, sent), `counts:` the unread messages and the people, and `data:` is what the account keeps about
 * a room. `account:` takes a type of its other data.
 */
export type Topic =
  | RoomTopic
  | `${RoomTopic | 'account'}:${string}`
  | `!${string}`
  | 'account'
  | 'membership'
  | 'presence'
  | 'friends'
  | 'accounts';

export const FRAME_MS = 16;

interface Kept {
  value: unknown;
  at: number;
}

/**
 * An observable store with memoized values. Each change names the topics that it touches, which invalidates only the
 * values that depend on them; a value that comes out equal keeps its identity.
 */
export class Store {
  private listeners = new Set<() => void>();
  private readonly toFree: (() => void)[] = [];
  private version = 0;
  private scheduled = false;
  private kept = new Map<string, Kept>();
  /** A logical clock, which counts changes; `moved` holds its time of each topic's last one. */
  private clock = 0;
  private everything = 0;
  private moved = new Map<string, number>();
  private parts = new Map<string, string[]>();
  /** Dirty rooms: something of them has changed since the list of rooms was last made. */
  readonly changedRooms = new Set<string>();

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  readonly getVersion = (): number => this.version;

  /**
   * Announces a change; without topics, of everything. Listeners are called once for a turn's batch of changes, or for a
   * frame's while `isFilling`.
   */
  emit(...topics: Topic[]): void {
    this.clock += 1;
    if (!topics.length) this.everything = this.clock;
    for (const topic of topics) {
      for (const moved of this.partsOf(topic)) {
        this.moved.set(moved, this.clock);
        if (moved.startsWith('!')) this.changedRooms.add(moved);
      }
    }
    if (this.scheduled) return;
    this.scheduled = true;
    if (this.isFilling()) setTimeout(this.announce, FRAME_MS);
    else queueMicrotask(this.announce);
  }

  private readonly announce = (): void => {
    this.scheduled = false;
    this.version += 1;
    for (const listener of [...this.listeners]) listener();
  };

  /** Whether so much comes in that drawing each turn's changes would hold up the rest. */
  protected isFilling(): boolean {
    return false;
  }

  /** Memoizes `compute` until one of `topics` changes; without topics, until anything does. */
  memo<T>(key: string, compute: () => T, ...topics: Topic[]): T {
    const kept = this.kept.get(key);
    if (kept && this.stands(kept.at, topics)) return kept.value as T;
    const at = this.clock;
    const value = share(kept?.value, compute());
    this.kept.set(key, { value, at });
    return value;
  }

  /** A topic with what it belongs to: `timeline:!a` changes `timeline` and `!a` as well. */
  private partsOf(topic: string): string[] {
    const known = this.parts.get(topic);
    if (known) return known;
    const colon = topic.indexOf(':');
    const parts = colon < 0 ? [topic] : [topic, topic.slice(0, colon), topic.slice(colon + 1)];
    this.parts.set(topic, parts);
    return parts;
  }

  /** Whether a value that was computed at `at` is still fresh. */
  private stands(at: number, topics: Topic[]): boolean {
    if (!topics.length) return at === this.clock;
    return at >= this.everything && topics.every((topic) => at >= (this.moved.get(topic) ?? 0));
  }

  /** Registers a clean-up for the end of the session, for what would outlive it: files, listeners, sounds. */
  atEnd(free: () => void): void {
    this.toFree.push(free);
  }

  /** Drops every listener and memoized value, for good. */
  protected close(): void {
    for (const free of this.toFree.splice(0)) free();
    this.listeners.clear();
    this.kept.clear();
  }
}
