import type { AppContext } from '../app/context';
import type { ChatLine } from '../session/records';
import type { ThemeTokens } from '../themes/themeTokens';
import type { MessageOptions } from './messageOptions';
import type { Row } from './timelineRows';

/**
 * What a conversation gives to all its rows and to the sheet of a message. Memoized, so that rows don't render again:
 * what changes for a single row reaches it as props of its own.
 */
export interface RowContext {
  app: AppContext;
  roomId: string;
  t: ThemeTokens;
  /** The user's id: lines of this sender are drawn as own ones. Empty draws every line as somebody else's. */
  me: string;
  encrypted: boolean;
  opts: MessageOptions;
  openSheet(line: ChatLine): void;
  openThread(lineId: string): void;
  /** Shows a picture; from it one gets to the others of its album. */
  openImage(line: ChatLine, album?: readonly ChatLine[]): void;
  openPerson?(id: string, name: string): void;
  doubleTap?(line: ChatLine): void;
  /** Replies to this line show no quote. */
  quoteHidden?: string;
}

/** What each layout of a row receives. */
export interface RowProps {
  c: RowContext;
  row: Row;
}
