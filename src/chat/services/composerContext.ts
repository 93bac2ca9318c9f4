import type { Dispatch, ReactNode, SetStateAction } from 'react';
import type { AppContext } from '../../app/context';
import type { ChatLine } from '../../session/records';
import type { MenuRecord } from '../menuItem';
import type { Outbox } from './outbox';

/** What a composer lends to its local commands and to the entries of "Mandar". */
export interface ComposerContext {
  app: AppContext;
  roomId: string;
  /** The line whose thread is written in. */
  threadOf?: string;
  /** The line that is being answered. */
  reply?: ChatLine | null;
  setReply?: Dispatch<SetStateAction<ChatLine | null>>;
  /** What stands in the field. */
  text: string;
  setText: Dispatch<SetStateAction<string>>;
  outbox: Outbox;
  /** Draws a sheet, until it calls `onClose`. */
  open(sheet: (onClose: () => void) => ReactNode): void;
}

/**
 * Looks at the typed text before the session does. It gives nothing for a line that is not its own; a refusal, which
 * shows while the text stays; what to do once the line is cleared; or how to open a sheet that begins with the text and
 * clears the line itself once it is done.
 */
export type LocalCommand = (c: ComposerContext) => string | (() => unknown) | { open(): void } | false | undefined;

/** A row of "Mandar", several, or none where it is not offered. The menu has closed when `onPress` runs. */
export type SendEntry = (c: ComposerContext) => MenuRecord | MenuRecord[] | false | undefined;
