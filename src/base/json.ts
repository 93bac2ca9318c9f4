import { cut } from './strings';

/** Untrusted JSON: other clients may have written anything anywhere, so the functions below narrow each field. */
export type Json = Record<string, unknown>;

export const isRecord = (value: unknown): value is Json =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const record = (value: unknown): Json => (isRecord(value) ? value : {});

export const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const isText = (value: unknown): value is string => typeof value === 'string';

export const text = (value: unknown): string => (isText(value) ? value : '');

export const texts = (value: unknown): string[] => list(value).filter(isText);

/** A finite number, else `fallback`. */
export const number = (value: unknown, fallback = 0): number =>
  typeof value === 'number' && Number.isFinite(value) ? value : fallback;

/** A number that another client wrote as text, as a number; anything else as it is. */
export const unquoted = (value: unknown): unknown => (text(value).trim() ? Number(value) : value);

/** The value when it is one of `options`, else `fallback`. */
export const oneOf = <T extends string, F>(options: readonly T[], value: unknown, fallback: F): T | F =>
  options.includes(value as T) ? (value as T) : fallback;

/** A trimmed text of at most `max` UTF-16 units; empty for anything else. */
export const shortText = (value: unknown, max: number): string => cut(text(value).trim(), max);

/**
 * A name, a title or a reason. Others may have written 60,000 letters there, which would fill the screen and take a
 * browser seconds.
 */
export const label = (value: unknown): string => shortText(value, 1000);

/** `JSON.parse` that returns undefined for malformed JSON instead of throwing. */
export const parseJson = (json: string): unknown => {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
};

/** A string, number or boolean as a string; empty for anything else. */
export const asText = (value: unknown): string =>
  typeof value === 'number' || typeof value === 'boolean' ? String(value) : text(value);

/** Looks an untrusted key up in a table. Own properties only: "constructor" would find something inherited. */
export const own = <T>(table: Readonly<Record<string, T>>, key: string): T | undefined =>
  Object.hasOwn(table, key) ? table[key] : undefined;

/** Three-way merge: applies to `now` what changed from `before` to `after`, by field. A list counts as one value. */
export function withChanges<T extends object>(now: T, before: T, after: T): T {
  const [current, was, is] = [now, before, after] as Json[];
  const change = (key: string): unknown => {
    const [kept, old, next] = [current![key], was![key], is![key]];
    if (isRecord(kept) && isRecord(old) && isRecord(next)) return withChanges(kept, old, next);
    return JSON.stringify(old) === JSON.stringify(next) ? kept : next;
  };
  const keys = Object.keys({ ...before, ...after });
  return { ...now, ...Object.fromEntries(keys.map((key) => [key, change(key)])) };
}
