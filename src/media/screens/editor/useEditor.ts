import { useState } from 'react';
import { type Cell, cell } from '../../../base/cell';
import { keptWith } from '../../../base/keptWith';
import { STORY_COLORS } from '../../../social/stories';
import { useCell } from '../../../ui/useCell';
import { useKept } from '../../../ui/useKept';
import { ASPECTS, type Aspect } from '../../crop';
import {
  type Change,
  commitEdit,
  commitPending,
  type Editing,
  shownEdit,
  startEditing,
  updatePending,
} from '../../editing';
import { ADJUSTMENTS, type Adjustment } from '../../filters';
import { PEN_SIZES } from '../../layers';
import type { PhotoEdit } from '../../photoEdit';
import type { PickedMedia } from '../../services/pickMedia';

export type Tab = 'crop' | 'filter' | 'adjust' | 'text' | 'sticker' | 'draw';

/** How the tools are set; none of it is a step of the history. */
interface Tools {
  tab: Tab;
  aspect: Aspect;
  adjustment: Adjustment;
  pen: { color: string; w: number };
  /** The id of the selected layer. */
  selection?: string;
  comparing?: boolean;
  straightening?: boolean;
  /** Why the last action was refused, or failed. */
  error?: string;
}

const AT_FIRST: Tools = {
  tab: 'crop',
  aspect: ASPECTS[0],
  adjustment: ADJUSTMENTS[0],
  pen: { color: STORY_COLORS[1], w: PEN_SIZES[1].w },
};

/** A photo's unfinished edit. It outlives the screen, until the editor is closed. */
const unfinishedOf = keptWith((_: PickedMedia): { state?: Cell<Editing> } => ({}));

/** The state that the parts of the editor share. */
export function useEditor(source: PickedMedia, initial?: Partial<PhotoEdit> | null) {
  const unfinished = unfinishedOf(source);
  const [state] = useState(() => {
    unfinished.state ??= cell(startEditing(initial));
    return unfinished.state;
  });
  const [tools, setTools] = useKept(state, 'tools', AT_FIRST);
  const editing = useCell(state);
  const shown = shownEdit(editing);

  /** Changes the state and gives the new one, without waiting for the next render. */
  const act = (next: (editing: Editing) => Editing): Editing => {
    state.set(next(state.get()));
    return state.get();
  };
  const commit = (change: Change) => void act((now) => commitEdit(now, change));
  const update = (change: Change) => void act((now) => updatePending(now, change));

  return {
    ...tools,
    editing,
    shown,
    layer: shown.layers.find(({ id }) => id === tools.selection),
    set: (change: Partial<Tools>) => setTools((before) => ({ ...before, ...change })),
    /** The next opening begins anew. */
    end: () => {
      unfinished.state = undefined;
    },
    act,
    commit,
    update,
    /** Commits what a drag or typing has changed. */
    settle: () => void act(commitPending),
    /** For a slider: each move is a preview, and only the end is a step of the history. */
    sliding: (change: (value: number) => Change) => ({
      onChange: (value: number) => update(change(value)),
      onEnd: (value: number) => commit(change(value)),
    }),
  };
}

export type EditorState = ReturnType<typeof useEditor>;
