import { isRecord } from './json';

/**
 * Structural sharing: `next`, with every part that equals its counterpart in `previous` taken from there, so that it
 * keeps its identity. Records in a list are matched by `id`, wherever they stood.
 */
export function share<T>(previous: unknown, next: T): T {
  if (Object.is(previous, next)) return next;
  if (Array.isArray(previous) && Array.isArray(next)) return shareList(previous, next) as T;
  if (isPlain(previous) && isPlain(next)) {
    if (same(previous, next)) return previous as T;
    const fields = Object.fromEntries(Object.entries(next).map(([key, value]) => [key, share(previous[key], value)]));
    if (same(previous, fields)) return previous as T;
    return same(next, fields) ? next : (fields as T);
  }
  return next;
}

/**
 * Skips the common head and tail before it compares: long lists mostly lose items at their beginning and get new ones
 * at their end, or change in one place.
 */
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

/** Deep equality of two contents as JSON, where an undefined field is none. */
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
