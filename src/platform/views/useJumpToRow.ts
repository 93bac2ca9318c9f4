import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { FlatList, FlatListProps } from 'react-native';

/** The time that a list takes to measure its new rows. */
export const MEASURED_MS = 150;
const LIT_MS = 1800;
/** How often it tries again while no further row is measured. */
const TRIES = 20;

/**
 * Scrolls a virtualized list once to the row at `index`, as soon as there is one, and highlights it for a moment.
 * `viewPosition` is where in the view the row is put, from 0 to 1. `jump` scrolls to any row, however far it is.
 */
export function useJumpToRow<T>(list: RefObject<FlatList<T> | null>, index: number, viewPosition = 0.3) {
  const [lit, setLit] = useState(true);
  const hasJumped = useRef(false);
  const place = useRef(viewPosition);
  const way = useRef({ measured: 0, tries: 0 });
  const jump = (to: number, at = place.current) => {
    place.current = at;
    list.current?.scrollToIndex({ index: to, viewPosition: at });
  };
  const begin = useEffectEvent(() => {
    if (!hasJumped.current) jump(index);
    hasJumped.current = true;
  });
  const isKnown = index >= 0;
  useEffect(() => {
    if (!isKnown) return;
    const timers = [setTimeout(() => begin(), MEASURED_MS), setTimeout(() => setLit(false), LIT_MS)];
    return () => timers.forEach(clearTimeout);
  }, [isKnown]);

  /** A row that was never rendered has no known position: scroll to an estimate, and retry. */
  const onScrollToIndexFailed: FlatListProps<T>['onScrollToIndexFailed'] = (failed) => {
    const { index, averageItemLength, highestMeasuredFrameIndex: measured } = failed;
    list.current?.scrollToOffset({ offset: index * averageItemLength, animated: false });
    if (measured > way.current.measured) way.current = { measured, tries: 0 };
    if (way.current.tries++ < TRIES) setTimeout(() => jump(index), 100);
  };
  return { lit, jump, onScrollToIndexFailed };
}
