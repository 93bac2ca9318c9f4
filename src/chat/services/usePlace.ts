import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useVisitState } from '../../ui/useKept';
import type { Row } from '../timelineRows';

/**
 * Scroll restoration for a conversation: on coming back from a thread or a profile, it opens at the line that it was
 * left at, unless that was the newest. `inView` is for the list to fill.
 */
export function usePlace(rows: readonly Row[], lineId?: string): { first?: string; inView: RefObject<readonly Row[]> } {
  const [place] = useVisitState('place', { lineId });
  const [first] = useState(place.lineId);
  const inView = useRef<readonly Row[]>([]);
  const leave = useEffectEvent(() => {
    const [top] = inView.current;
    if (top) place.lineId = inView.current.at(-1)?.id === rows.at(-1)?.id ? undefined : top.id;
  });
  useEffect(() => () => leave(), []);
  return { first, inView };
}
