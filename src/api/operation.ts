import { record } from '../base/json';

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** What one operation of a REST API sends, and how its response is read. */
export interface Request<T = unknown> {
  method: Method;
  /** From the API's origin on, with its query. */
  path: string;
  body?: unknown;
  headers?: Record<string, string>;
  read: (reply: never, status: number) => T;
  /** Goes out without the account's token. */
  anonymous?: boolean;
  /** Nothing is sent: it resolves as if the response were empty. */
  idle?: boolean;
  /**
   * Whether a server that stays silent is given up, by default for all but a POST: whoever sends that again after its
   * answer was lost could make a change twice.
   */
  timeout?: boolean;
  /** For pollers of the call service: while that is switched off, it resolves as if the response were empty. */
  polled?: boolean;
}

type Read<T> = Request<T>['read'];

const asItCame = (reply: never) => reply;

/** `read` maps the parsed response to the result; without it the response is the result. */
export const request = <T = unknown>(
  method: Method,
  path: string,
  body?: unknown,
  read: Read<T> = asItCame,
): Request<T> => ({ method, path, body, read });

export const get = <T = unknown>(path: string, read?: Read<T>) => request('GET', path, undefined, read);
export const del = <T = unknown>(path: string, read?: Read<T>) => request('DELETE', path, undefined, read);
export const post = <T = unknown>(path: string, body?: unknown, read?: Read<T>) => request('POST', path, body, read);
export const put = <T = unknown>(path: string, body?: unknown, read?: Read<T>) => request('PUT', path, body, read);

/** A GET about these ids; without any, nothing is sent. */
export const getFor = <T = unknown>(ids: readonly string[], path: string, read?: Read<T>): Request<T> => ({
  ...get(path, read),
  idle: ids.length === 0,
});

export const poll = <T = unknown>(path: string, read?: Read<T>): Request<T> => ({ ...get(path, read), polled: true });

/** Reads one field of the response; `fallback` replaces an absent or null one. */
export const field =
  <T>(name: string, fallback: T) =>
  (reply: unknown): T =>
    (record(reply)[name] as T | null | undefined) ?? fallback;

export const list =
  <T>(name: string) =>
  (reply: unknown): T[] =>
    field<T[]>(name, [])(reply);

export const nothing = (): void => {};

/** A template tag for paths and queries that escapes every value; the commas between a list's items stay plain. */
export const path = (texts: TemplateStringsArray, ...values: (string | number | readonly string[])[]): string =>
  String.raw({ raw: texts }, ...values.map((value) => [value].flat().map(encodeURIComponent).join(',')));

type Values = Record<string, string | number | undefined>;

const given = (values: Values): [string, string][] =>
  Object.entries(values).flatMap(([key, value]) => (value ? [[key, String(value)]] : []));

/** The keys that have a value as a query, "?" included; an empty text when none has. */
export const query = (values: Values): string => {
  const pairs = given(values).map(([key, value]) => `${key}=${encodeURIComponent(value)}`);
  return pairs.length ? `?${pairs.join('&')}` : '';
};

/** The same as `query` in form encoding, which writes a blank as "+". */
export const form = (values: Values): string => {
  const pairs = given(values);
  return pairs.length ? `?${new URLSearchParams(pairs)}` : '';
};
