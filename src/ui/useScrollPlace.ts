import { useRef } from 'react';
import type { FlatList, FlatListProps } from 'react-native';
import { useVisitState } from './useKept';

type Followed = Pick<FlatListProps<unknown>, 'onScroll' | 'onContentSizeChange' | 'onScrollBeginDrag'>;

/** Within this distance the list is where it was. */
const NEAR = 2;

/**
 * For a screen's list: on coming back to the screen it goes to where it was left, as far as its rows have come. `of`
 * tells lists apart that take each other's place.
 */
export function useScrollPlace<Row>(of = '') {
  const [place] = useVisitState(`scroll ${of}`, { offset: 0 });
  const ref = useRef<FlatList<Row>>(null);
  const way = useRef({ to: place.offset, at: 0 });
  const followed: Followed = {
    onScroll({ nativeEvent: { contentOffset } }) {
      const { to, at } = way.current;
      place.offset = contentOffset.y;
      // Arrived, or the user goes back up.
      way.current = { to: contentOffset.y >= to - NEAR || contentOffset.y < at ? 0 : to, at: contentOffset.y };
    },
    onScrollBeginDrag() {
      way.current.to = 0;
    },
    onContentSizeChange() {
      if (way.current.to) ref.current?.scrollToOffset({ offset: way.current.to, animated: false });
    },
  };
  return { ref, ...followed };
}
