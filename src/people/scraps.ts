/*
 * Decides what a visitor may do on a wall of scraps (write, remove, report) and how a pending
 * count is shown. The functions keep no state: the screen passes in the typed text, the wall or
 * the scrap each time.
 */
import type { Scrap, ScrapWall } from '../api/people';
import { letters } from '../base/strings';
import { checkScrap, SCRAP_MAX } from './profile';

export const SCRAP_REPORT_REASONS = ['Assédio', 'Spam', 'Outro'] as const;

/** How the visitor's field stands: `left` counts what is typed, `error` judges what would be sent. */
export function scrapComposer(typed: string, wall?: ScrapWall | null) {
  const left = SCRAP_MAX - letters(typed);
  // Blanks at the end count in `left`, so `over` and `canSend` can both be true.
  const idle = { canSend: false, left, over: left < 0, error: '', hint: '' };
  // A wall that is null or undefined does not close the field.
  if (wall && !wall.can_leave) return { ...idle, hint: wall.reason || 'Você não pode deixar recado aqui.' };
  if (!typed.trim()) return idle;
  const scrap = checkScrap(typed);
  return scrap.ok ? { ...idle, canSend: true } : { ...idle, error: scrap.error };
}

export const canRemoveScrap = ({ owner, author }: Scrap, userId: string): boolean =>
  userId === owner || userId === author;

/**
 * The owner of the wall may report a scrap as well, unless they wrote it.
 */
export const canReportScrap = ({ author }: Scrap, userId: string): boolean => userId !== author;

export function pendingBadge(count: number): string {
  if (count > 9) return '9+';
  return count > 0 ? String(count) : '';
}
