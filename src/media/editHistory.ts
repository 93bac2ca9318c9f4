/*
 * Keeps an undo and redo history as immutable values: every step returns a new history, and undo
 * or redo with an empty stack returns the same object.
 */
import { defaultPhotoEdit, type PhotoEdit } from './photoEdit';

export interface EditHistory {
  /** The undo stack, the oldest first. */
  past: PhotoEdit[];
  present: PhotoEdit;
  /** The redo stack, the next one first. */
  future: PhotoEdit[];
}

export const newHistory = (present = defaultPhotoEdit()): EditHistory => ({ past: [], present, future: [] });

export function pushEdit(history: EditHistory, present: PhotoEdit, limit = 60): EditHistory {
  const past = [...history.past, history.present];
  // With 40 steps and a limit of 60, the bare difference of -20 would keep only the last 20;
  // `Math.max` makes it 0.
  return { past: past.slice(Math.max(0, past.length - limit)), present, future: [] };
}

export function undoEdit(history: EditHistory): EditHistory {
  const { past, present, future } = history;
  return past.length ? { past: past.slice(0, -1), present: past.at(-1)!, future: [present, ...future] } : history;
}

export function redoEdit(history: EditHistory): EditHistory {
  const { past, present, future } = history;
  return future.length ? { past: [...past, present], present: future[0]!, future: future.slice(1) } : history;
}
