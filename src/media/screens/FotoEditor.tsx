import { useEffect, useState } from 'react';
import { sheetOnDemand } from '../../ui/onDemand';
import type { EditedPhoto, PhotoEdit } from '../photoEdit';
import type { PickedMedia } from '../services/pickMedia';

export interface EditorProps {
  source: PickedMedia;
  /** The edit to go on with. */
  initial?: Partial<PhotoEdit> | null;
  /** The longest side of the result, in pixels. */
  maxSide?: number;
  onCancel(): void;
  /** Hands the result's file over to the caller. The editor stays busy until the caller closes it. */
  onDone(result: EditedPhoto, edit: PhotoEdit): void;
}

const Editor = sheetOnDemand(() => import('./editor/Editor'));

/**
 * The full-screen photo editor, lazy-loaded when it first opens. Each opening starts from `initial`; what was not
 * finished when the screen was left goes on.
 */
export function FotoEditor({
  open,
  source,
  onCancel,
  ...props
}: Omit<EditorProps, 'source'> & { open: boolean; source?: PickedMedia | null }) {
  // Effects run from the inside out: an editor that came back in one render with its screen would lie behind it, and
  // going back would close the screen.
  const [hasScreen, setHasScreen] = useState(false);
  useEffect(() => setHasScreen(true), []);
  return hasScreen && open && source ? <Editor {...props} source={source} onClose={onCancel} /> : null;
}
