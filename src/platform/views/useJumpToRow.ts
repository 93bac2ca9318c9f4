import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { FlatList, FlatListProps } from 'react-native';

/** The time that a list takes to measure its new rows. */
export const MEASURED_MS = 150;
const LIT_MS = 1800;
/** How often it tries again while no further row is measured. */
const TRIES = 20;

/**
 * Scrolls a virtualized list once to the row at `index`, as soon as there is one, and highlights it for a moment.
 * `viewPosition` is where in the view the row is put, from 0 to 1. It gives up when that row is gone. `showLast` scrolls
 * to the last row instead. The list needs what `tracking` holds.
 */
export function useJumpToRow<T>(list: RefObject<FlatList<T> | null>, index: number, viewPosition = 0.3) {
  const [lit, setLit] = useState(true);
  const hasJumped = useRef(false);
  const goal = useRef<'row' | 'last'>(undefined);
  // On the way there, rows may come or go before it.
  const row = useRef(index);
  row.current = index;
  const way = useRef({ measured: 0, tries: 0 });

  const scroll = () => {
    // -1 also when the list has unmounted meanwhile.
    const last = (list.current?.props.data?.length ?? 0) - 1;
    const isToRow = goal.current === 'row';
    const index = isToRow ? Math.min(row.current, last) : last;
    if (goal.current && index >= 0) list.current!.scrollToIndex({ index, viewPosition: isToRow ? viewPosition : 1 });
  };
  const jump = (to: 'row' | 'last') => {
    goal.current = to;
    scroll();
  };
  const begin = useEffectEvent(() => {
    if (!hasJumped.current) jump('row');
    hasJumped.current = true;
  });
  const isKnown = index >= 0;
  useEffect(() => {
    if (!isKnown) return;
    const timers = [setTimeout(() => begin(), MEASURED_MS), setTimeout(() => setLit(false), LIT_MS)];
    return () => timers.forEach(clearTimeout);
  }, [isKnown]);

  const stop = () => {
    goal.current = undefined;
  };
  const tracking = {
    /** A row that was never rendered has no known position: scroll to an estimate, and retry. */
    onScrollToIndexFailed({ index, averageItemLength, highestMeasuredFrameIndex: measured }) {
      list.current?.scrollToOffset({ offset: index * averageItemLength, animated: false });
      if (measured > way.current.measured) way.current = { measured, tries: 0 };
      if (way.current.tries++ < TRIES) setTimeout(scroll, 100);
    },
    // The user would rather read elsewhere. The row under a finger may unmount, and then reports no moves; but a finger
    // that was there before the jump has only moves to report.
    onTouchStart: stop,
    onTouchMove: stop,
    onWheel: ({ deltaY }: { deltaY: number }) => deltaY < 0 && stop(),
  } satisfies Partial<FlatListProps<T>> & { onWheel: unknown };
  return { lit, showLast: () => jump('last'), tracking };
}
