import { useRef } from 'react';
import type { FlatList, FlatListProps } from 'react-native';
import { focusInList } from './keepFocus';
import { useVisitState } from './useKept';

type Followed = Pick<FlatListProps<unknown>, 'onScroll' | 'onContentSizeChange' | 'onScrollBeginDrag' | 'onEndReached'>;

/** Tolerance in pixels: this near, the list has arrived. */
const NEAR = 2;

/**
 * Scroll restoration for a screen's list: on coming back to the screen, it scrolls to where it was left, as far as its
 * rows have loaded. `of` tells lists apart that take each other's place. `onPlace` learns the offset as the user
 * scrolls, and the list's height.
 */
export function useScrollPlace<Row>(of = '', onPlace?: (offset: number, height: number) => void) {
  const [place] = useVisitState(`scroll ${of}`, { offset: 0 });
  const ref = useRef<FlatList<Row>>(null);
  const way = useRef({ to: place.offset, at: 0 });
  const followed: Followed = {
    onScroll({ nativeEvent: { contentOffset, contentSize, layoutMeasurement } }) {
      // In a browser, the debounced last event of a scroll may come after the list is gone, and then says 0.
      if (!layoutMeasurement.height) return;
      const { to, at } = way.current;
      const { y } = contentOffset;
      place.offset = y;
      // A list that gets shorter while it loads is moved up, to its new end.
      const isAtEnd = y + layoutMeasurement.height >= contentSize.height - NEAR;
      const hasArrived = !!to && y >= to - NEAR;
      // The restoration ends when the list has arrived, or the user scrolls back up.
      way.current = { to: hasArrived || (y < at && !isAtEnd) ? 0 : to, at: y };
      if (hasArrived) {
        // In a browser the focus may have scrolled it further.
        ref.current?.scrollToOffset({ offset: to, animated: false });
        focusInList();
      }
      if (!way.current.to) onPlace?.(y, layoutMeasurement.height);
    },
    onScrollBeginDrag() {
      way.current.to = 0;
    },
    // A list that shows whole has nothing to scroll, and so no scroll event says that it is at its top.
    onEndReached() {
      if (!way.current.at) onPlace?.(0, 0);
    },
    onContentSizeChange() {
      if (way.current.to) ref.current?.scrollToOffset({ offset: way.current.to, animated: false });
    },
  };
  return { ref, ...followed };
}
