type Numbered<T extends readonly string[]> = {
  readonly [I in keyof T & `${number}` as T[I] & string]: I extends `${infer N extends number}` ? N : never;
};

/** An enumeration like TypeScript's own `enum`: numbers the names from 0 on, in their order. */
export const enumeration = <const T extends readonly string[]>(...names: T): Numbered<T> =>
  Object.fromEntries(names.map((name, number) => [name, number])) as Numbered<T>;

export type OneOf<E> = E[keyof E];
