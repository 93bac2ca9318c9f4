import type { RowContext } from '../rowContext';
import type { Row } from '../timelineRows';

/** What each layout of a row receives. */
export interface RowProps {
  c: RowContext;
  row: Row;
}
