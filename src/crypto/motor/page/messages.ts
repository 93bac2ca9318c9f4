import type { Operation } from '../operations';

/** The global function of the page that takes a question. */
export const INBOX = 'vorlaCifra';

/** The app gives every engine that it opens a number, and names it in each question. */
export interface Question {
  id: number;
  motor: number;
  name: Operation | 'abrir';
  values: unknown[];
}

export interface Answer {
  id: number;
  result?: unknown;
  /** An `ErroDaCifra`, as it passes the boundary. */
  erro?: unknown;
}

/** The answer that nobody asked for: the page has loaded, with the engine's version, or has failed to. */
export const STARTED = 0;

/** JSON has no big integers. */
export const encode = (message: Question | Answer): string =>
  JSON.stringify(message, (_, value) => (typeof value === 'bigint' ? { bigint: String(value) } : value));

export const decode = <Message extends Question | Answer>(text: string): Message =>
  JSON.parse(text, (_, value) => (value?.bigint ? BigInt(value.bigint) : value));
