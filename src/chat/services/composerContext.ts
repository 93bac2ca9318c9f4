import type { Dispatch, ReactNode, SetStateAction } from 'react';
import type { AppContext } from '../../app/context';
import type { SubmitResult } from '../../session/commands/commandTypes';
import type { ChatLine } from '../../session/records';
import type { MenuRecord } from '../menuItem';
import type { Outbox } from './outbox';

/** What a composer lends to its local commands and to the entries of "Mandar". */
export interface ComposerContext {
  app: AppContext;
  roomId: string;
  /** In a thread: the id of the line that it belongs to. */
  threadOf?: string;
  /** The line that the message replies to. */
  reply?: ChatLine | null;
  onClearReply?(): void;
  /** The text in the field. */
  text: string;
  setText: Dispatch<SetStateAction<string>>;
  outbox: Outbox;
  /** Submits a line to the session, and opens the room that it leads to. */
  submit(line: string, answered?: string): Promise<SubmitResult>;
  /** Draws a sheet, until it calls `onClose`. */
  open(sheet: (onClose: () => void) => ReactNode): void;
}

/**
 * Sees the typed text before the session does. Returns nothing for a line that is not its own; a string to refuse the
 * line, shown while the text stays; or a function to run once the field is cleared.
 */
export type LocalCommand = (c: ComposerContext) => string | (() => unknown) | false | null | undefined;

/** A row of "Mandar", several, or none where it is not offered. The menu has closed when `onPress` runs. */
export type SendEntry = (c: ComposerContext) => MenuRecord | MenuRecord[] | false | undefined;
