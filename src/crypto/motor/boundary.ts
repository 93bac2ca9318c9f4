/** Serializes a value for the phone's engine, and reads it back. */
export interface Crossing<T> {
  write(value: T): unknown;
  read(value: unknown): T;
}

/** Texts, booleans and 64-bit integers pass as they are. */
export const plain = <T extends string | boolean | bigint>(): Crossing<T> => ({
  write: (value) => value,
  read: (value) => value as T,
});

export const optional = <T>({ write, read }: Crossing<T>): Crossing<T | undefined> => ({
  write: (value) => (value === undefined ? null : write(value)),
  read: (value) => (value == null ? undefined : read(value)),
});

export const listOf = <T>({ write, read }: Crossing<T>): Crossing<T[]> => ({
  write: (values) => values.map(write),
  read: (values) => (values as unknown[]).map(read),
});

/** An enumeration counts from 1 on the other side. */
export const tag = <N extends number>(values: Record<string, N>): Crossing<N> => ({
  write: (value) => value + 1,
  read: (value) => {
    const found = Object.values(values).find((known) => known + 1 === value);
    if (found === undefined) throw new Error(`unexpected enumeration case ${value}`);
    return found;
  },
});

/** A record passes as the list of its fields, in this order. */
export const recordOf = <T extends object>(fields: { [K in keyof T]-?: Crossing<T[K]> }): Crossing<T> => {
  const entries = Object.entries(fields) as [string, Crossing<unknown>][];
  return {
    write: (value) => entries.map(([name, { write }]) => write(value[name as keyof T])),
    read: (values) =>
      Object.fromEntries(entries.map(([name, { read }], at) => [name, read((values as unknown[])[at])])) as T,
  };
};

export type Crossed<C> = C extends Crossing<infer T> ? T : never;
