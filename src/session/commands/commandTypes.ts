import type { ParsedInput } from '../../text/commandTable';
import type { ChatSession } from '../ChatSession';

/** What the composer does after a typed line; nothing when it is empty. */
export interface SubmitResult {
  /** Why nothing was done; the typed text stays. */
  error?: string;
  openRoom?: string;
  /** The pattern of a search for channels; may be empty. */
  list?: string;
  /** "#canal", to watch as network staff. */
  watch?: string;
  aliases?: 'view' | 'generator';
}

type Kind = ParsedInput['kind'];
type InputOf<Input, K> = Input extends { kind: infer Kinds } ? (K extends Kinds ? Input : never) : never;
// biome-ignore lint/suspicious/noConfusingVoidType: most commands end in a call that gives nothing.
type Answer = SubmitResult | void;

/** What the session does for each kind of typed line; `answered` is the id of the message that it was typed under. */
export type Commands = {
  [K in Kind]: (
    session: ChatSession,
    roomId: string,
    input: InputOf<ParsedInput, K>,
    answered?: string,
  ) => Answer | Promise<Answer>;
};
