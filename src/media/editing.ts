import { type EditHistory, newHistory, pushEdit, redoEdit, undoEdit } from './editHistory';
import { defaultPhotoEdit, type PhotoEdit } from './photoEdit';

/** The state of the editor: one photo's history, and the change that is under way. */
export interface Editing {
  history: EditHistory;
  /** What a drag, a slider or typing is changing: it shows already, but is no step of the history yet. */
  pending?: PhotoEdit;
  /** The pending edit is typed text, which is committed before anything else changes. */
  typing?: boolean;
}

export type Change = (edit: PhotoEdit) => PhotoEdit;

export const startEditing = (initial?: Partial<PhotoEdit> | null): Editing => ({
  history: newHistory({ ...defaultPhotoEdit(), ...initial }),
});

export const shownEdit = ({ history, pending }: Editing): PhotoEdit => pending ?? history.present;

/** Adds a step to the history, unless it changes nothing. */
const withStep = (history: EditHistory, next: PhotoEdit): EditHistory =>
  JSON.stringify(next) === JSON.stringify(history.present) ? history : pushEdit(history, next);

/** Makes the pending edit a step of the history. */
export const commitPending = (editing: Editing): Editing =>
  editing.pending ? { history: withStep(editing.history, editing.pending) } : editing;

export const endTyping = (editing: Editing): Editing => (editing.typing ? commitPending(editing) : editing);

export function updatePending(editing: Editing, change: Change, typing = false): Editing {
  const before = typing ? editing : endTyping(editing);
  return { history: before.history, pending: change(shownEdit(before)), typing };
}

/** Changes the edit in one step; what a drag has left pending is dropped. */
export function commitEdit(editing: Editing, change: Change): Editing {
  const { history } = endTyping(editing);
  return { history: withStep(history, change(history.present)) };
}

export const undo = (editing: Editing): Editing => ({ history: undoEdit(endTyping(editing).history) });

export const redo = (editing: Editing): Editing => ({ history: redoEdit(endTyping(editing).history) });
