import type { PickedMedia } from '../../platform/pickAttachment';
import { sheetOnDemand } from '../../ui/onDemand';
import type { EditedPhoto, PhotoEdit } from '../photoEdit';

export interface EditorProps {
  source: PickedMedia;
  /** The edit to go on with. */
  initial?: Partial<PhotoEdit> | null;
  /** The longest side of the result, in pixels. */
  maxSide?: number;
  onCancel(): void;
  /** The result's file is the caller's from here on. The editor stays busy until the caller closes it. */
  onDone(result: EditedPhoto, edit: PhotoEdit): void;
}

const Editor = sheetOnDemand(() => import('./editor/Editor'));

/** The photo editor, over the whole screen. Its code comes when it first opens, and each opening starts from `initial`. */
export function FotoEditor({
  open,
  source,
  onCancel,
  ...props
}: Omit<EditorProps, 'source'> & { open: boolean; source?: PickedMedia | null }) {
  return open && source ? <Editor {...props} source={source} onClose={onCancel} /> : null;
}
