import { isRecord } from '../base/json';

type RoomTopic = 'timeline' | 'events' | 'state' | 'counts' | 'receipts' | 'typing' | 'data';

/**
 * What a kept value was made from: one room's `timeline:`, `state:`…, that of any room (`timeline`), anything of one
 * room (its id), or something of the whole account. `events:` are those that were there before, `counts:` the unread
 * messages and the people, and `data:` is what the account keeps about a room. `account:` takes a type of its other data.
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

/**
 * `next`, with every part of it that equals its counterpart in `previous` taken from there. Records in a list find
 * theirs by their `id`, wherever it stood.
 */
export function share<T>(previous: unknown, next: T): T {
  if (Object.is(previous, next)) return next;
  if (Array.isArray(previous) && Array.isArray(next)) return shareList(previous, next) as T;
  if (isPlain(previous) && isPlain(next)) {
    const fields = Object.fromEntries(Object.entries(next).map(([key, value]) => [key, share(previous[key], value)]));
    if (same(previous, fields)) return previous as T;
    return same(next, fields) ? next : (fields as T);
  }
  return next;
}

/** Long lists mostly lose items at their beginning and get new ones at their end, or change in one place. */
function shareList(previous: unknown[], next: unknown[]): unknown[] {
  const lost = Math.max(0, previous.indexOf(next[0]));
  let start = 0;
  while (start < next.length && previous[lost + start] === next[start]) start += 1;
  let [end, before] = [next.length, previous.length];
  while (end > start && before > lost + start && previous[before - 1] === next[end - 1]) {
    end -= 1;
    before -= 1;
  }
  let byId: Map<unknown, unknown> | undefined;
  const counterpart = (item: unknown, i: number) => {
    if (idOf(item) === undefined) return previous[i];
    const others = () => [...previous.slice(0, lost), ...previous.slice(lost + start, before)];
    byId ??= new Map(others().map((one) => [idOf(one), one]));
    return byId.get(idOf(item));
  };
  const changed = next.slice(start, end).map((item, i) => share(counterpart(item, start + i), item));
  const items = [...next.slice(0, start), ...changed, ...next.slice(end)];
  return sameList(previous, items) ? previous : items;
}

/** Whether two contents say the same once they are written: a field that is undefined is none. */
export function sameJson(a: unknown, b: unknown): boolean {
  const written = asWritten(a);
  return share(written, asWritten(b)) === written;
}

const asWritten = (value: unknown): unknown => JSON.parse(JSON.stringify(value) ?? 'null');

const idOf = (item: unknown): unknown => (isRecord(item) ? item.id : undefined);

const isPlain = (value: unknown): value is Record<string, unknown> =>
  isRecord(value) && Object.getPrototypeOf(value) === Object.prototype;

const sameList = (a: unknown[], b: unknown[]): boolean =>
  a.length === b.length && a.every((item, i) => Object.is(item, b[i]));

function same(a: object, b: object): boolean {
  const keys = Object.keys(b);
  return (
    keys.length === Object.keys(a).length &&
    keys.every((key) => Object.hasOwn(a, key) && Object.is(a[key as never], b[key as never]))
  );
}

interface Kept {
  value: unknown;
  at: number;
}

/**
 * What screens observe. Each change says what it touches, so that only values made from that are made again; a
 * value that comes out equal keeps its identity.
 */
export class Store {
  private listeners = new Set<() => void>();
  private readonly toFree: (() => void)[] = [];
  private version = 0;
  private scheduled = false;
  private kept = new Map<string, Kept>();
  /** Counts changes; `moved` holds the count at which a topic changed last. */
  private clock = 0;
  private everything = 0;
  private moved = new Map<string, number>();
  private parts = new Map<string, string[]>();
  /** Rooms of which something has changed, until whoever lists the rooms takes them out. */
  readonly changedRooms = new Set<string>();

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  readonly getVersion = (): number => this.version;

  /** Announces a change; without topics, of everything. Listeners are called once for all changes of a turn. */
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
    queueMicrotask(() => {
      this.scheduled = false;
      this.version += 1;
      for (const listener of [...this.listeners]) listener();
    });
  }

  /** The value of `compute`, kept until one of `topics` changes; without topics, until anything does. */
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

  /** Whether what was made at `at` still holds. */
  private stands(at: number, topics: Topic[]): boolean {
    if (!topics.length) return at === this.clock;
    return at >= this.everything && topics.every((topic) => at >= (this.moved.get(topic) ?? 0));
  }

  /** Runs `free` at the end: for the account's files, which would outlive whatever held them. */
  atEnd(free: () => void): void {
    this.toFree.push(free);
  }

  /** Drops every listener and kept value, for good. */
  protected close(): void {
    for (const free of this.toFree.splice(0)) free();
    this.listeners.clear();
    this.kept.clear();
  }
}
