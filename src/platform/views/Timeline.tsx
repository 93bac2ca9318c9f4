import { type ReactElement, type RefObject, useEffect, useMemo, useRef } from 'react';
import { FlatList, type FlatListProps } from 'react-native';
import { useJumpToRow } from './useJumpToRow';

export interface TimelineProps<T extends { id: string }> {
  /** What a screen reader calls the list. */
  label: string;
  /** The oldest first. */
  items: readonly T[];
  /** Should keep its identity between renders, as should the items: rows are memoized by both. */
  draw(item: T): ReactElement;
  /** What an item says. Of long ones a browser draws fewer at first. */
  textOf(item: T): string;
  above?: ReactElement;
  below?: ReactElement;
  /** Called when the reader scrolls near the oldest item: the moment to load the next page. */
  onOldest?(): void;
  /** Each new value scrolls to the newest item. */
  follow?: string;
  /** The id of an item to scroll to, once. */
  goal?: string;
  /** Gets the items in view, the oldest first, at the latest when the list unmounts. */
  inView?: RefObject<readonly T[]>;
  /** A list that is too short to scroll starts at the top, not at the bottom. */
  fromTop?: boolean;
}

/** An item is in view when all of it is, or enough to read a line of it. */
const IN_VIEW = { viewAreaCoveragePercentThreshold: 5 };

/**
 * The virtualized list of a conversation. It opens at the newest item and follows new ones; for whoever has scrolled
 * up, scroll anchoring keeps the rows in place, whatever loads above or arrives below.
 */
export function Timeline<T extends { id: string }>(props: TimelineProps<T>) {
  const { label, items, draw, above, below, onOldest, follow, goal, inView, fromTop } = props;
  const list = useRef<FlatList<T>>(null);
  const newestFirst = useMemo(() => [...items].reverse(), [items]);
  useEffect(() => {
    if (follow) list.current?.scrollToOffset({ offset: 0, animated: false });
  }, [follow]);
  const { tracking } = useJumpToRow(list, goal ? newestFirst.findIndex(({ id }) => id === goal) : -1, 0.7);
  const onViewableItemsChanged = useMemo<FlatListProps<T>['onViewableItemsChanged']>(
    () =>
      inView &&
      (({ viewableItems }) => {
        inView.current = viewableItems.map(({ item }) => item).reverse();
      }),
    [inView],
  );
  return (
    <FlatList
      {...tracking}
      ref={list}
      inverted
      // Otherwise its basis is its content, and the composer below has to shrink as well.
      style={{ flex: 1 }}
      aria-label={label}
      data={newestFirst}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => draw(item)}
      ListHeaderComponent={below}
      ListFooterComponent={above}
      onEndReached={onOldest}
      onEndReachedThreshold={0.4}
      viewabilityConfig={IN_VIEW}
      onViewableItemsChanged={onViewableItemsChanged}
      // Child 0 is the list's header, which shows below the newest item.
      maintainVisibleContentPosition={{ minIndexForVisible: 1, autoscrollToTopThreshold: 40 }}
      initialNumToRender={20}
      maxToRenderPerBatch={20}
      windowSize={9}
      removeClippedSubviews
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={fromTop && { flexGrow: 1, justifyContent: 'flex-end' }}
    />
  );
}
